#include "services/mail/ui/LetterViews.h"

#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/data/StableSort.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "game/data/EntityFactory.h"
#include "services/mail/MailManager.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"
#include "ui/elements/Palette.h"
#include "ui/features/NotificationView.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"

using namespace Orvalib;
using namespace UI;

namespace App {
namespace {

PKey SelectionKey() { return PKey::Create("MailListScroller", PKey::Type::Game); }

void ShowPicture(Image& image, Symbol palette, const std::string& key) {
    image.sprite = Palette::Get(palette).GetSprite(key);
    image.SetEnabled(!image.sprite.IsEmpty());
}

// Showing a letter marks it as read. If it left the list for that, the next would be shown in its place, and so on.
void KeepNewest(std::vector<LetterInfo>& letters, int most, const std::string& chosen) {
    StableSortBy(letters, [](const LetterInfo& letter) { return -letter.createTime.UnixTicks(); });
    for (auto place = std::ssize(letters) - 1; place >= 0 && std::ssize(letters) > most; --place)
        if (letters[place].isRead && letters[place].id != chosen) letters.erase(letters.begin() + place);
    if (std::ssize(letters) > most) letters.resize(most);
}

class LetterPlateStateView : public UiContextableViewWithData<LetterInfo, MailListScroller> {
public:
    Ref<Button> button;
    Ref<Animator> animator;
    FIELDS(LetterPlateStateView, button, animator)

    void SetSelected(bool value) { animator->SetBool("IsSelected", value); }

private:
    void OnSetData(LetterInfo& letter) override { animator->SetBool("IsRead", letter.isRead); }
    void Subscribe() override {
        whileEnabled += button->ClickEvent.Subscribe([this] { context->OnPlateClick(Data()->id); });
    }
};

class LetterPresentsView : public UiViewWithData<LetterInfo> {
public:
    Ref<SceneObject> container;
    int maxCount = 5;
    FIELDS(LetterPresentsView, container, maxCount)

private:
    void OnSetData(LetterInfo& letter) override {
        const std::vector<MailPresent> presents = AppManager::mail->mailBox.GetPresents(letter.id);
        container->SetActive(!presents.empty());
        if (!presents.empty()) FillList(*container, presents | std::views::take(maxCount));
    }
};

// One slot. A product shows the thing that stands for it in the market, or the money that it brings. What only a later
// version of the game knows is a surprise.
class LetterPresentView : public UiCompositeView<MailPresent> {
public:
    Ref<UiEntityView> entityView;
    Ref<CurrencyIcon> currencyView;
    Ref<Label> countLabel;
    Ref<SceneObject> surprise;
    FIELDS(LetterPresentView, entityView, currencyView, countLabel, surprise)

private:
    void OnSetData(MailPresent& present) override {
        MailPresent::Description what = present.description;
        const MarketProduct* product = AppManager::purchaseManager->TryGetProduct(what.productId);
        const Game::EntityType thing = product ? product->PreviewEntityType() : what.entityType;
        const bool isKnownThing = Game::EntityFactory::Current().ValidateType(thing);
        if (product && !isKnownThing && !product->resources.IsEmpty()) {
            const auto [currency, amount] = *product->resources.begin();
            what.currencyType = currency;
            what.count = amount;
        }
        surprise->SetActive(!isKnownThing && what.currencyType.empty());
        entityView->SetEntity(isKnownThing ? thing : Game::EntityType());
        currencyView->SetCurrency(what.currencyType);
        countLabel->SetText(what.count > 1 ? fmt::format("x{}", what.count) : "");
    }
};

// Stands for the letter's button at one place of its list.
class LetterActionView : public UiViewWithData<LetterInfo> {
public:
    Ref<Button> button;
    Ref<Label> buttonLabel;
    int index = 0;
    Ref<SceneObject> alreadyTaken;
    FIELDS(LetterActionView, button, buttonLabel, index, Optional(alreadyTaken))

private:
    void OnSetData(LetterInfo& letter) override {
        const MailButtonAction* action = AppManager::mail->mailBox.TryGetButtonAction(letter.id, index);
        button->Object().SetActive(action && !letter.isActionDisabled);
        if (alreadyTaken) alreadyTaken->SetActive(action && letter.isActionDisabled);
        if (action) buttonLabel->SetText(Localize(action->title));
    }
    void Subscribe() override {
        whileEnabled +=
            button->ClickEvent.Subscribe([this] { AppManager::mail->HandleLetterButtonAction(Data()->id, index); });
    }
};

}  // namespace

COMPONENT(MailListScroller)
COMPONENT(LetterBodyView)
COMPONENT(LetterPlateStateView)
COMPONENT(LetterPresentsView)
COMPONENT(LetterPresentView)
COMPONENT(LetterActionView)
COMPOSITE(LetterPlateView, LetterInfo, MailListScroller)
COMPOSITE(LetterTemplateView, LetterInfo)

BINDER(LetterTitleView, [](Label& label, const LetterInfo& letter) { label.SetText(Localize(letter.title)); })
BINDER(LetterTextView, [](Label& label, const LetterInfo& letter) { label.SetText(Localize(letter.text)); })
BINDER(LetterCreateTimeView,
       [](Label& label, const LetterInfo& letter) { label.SetText(letter.createTime.Format(Loc::Str("dateFormat"))); })
BINDER(LetterIconView,
       [](Image& image, const LetterInfo& letter) { ShowPicture(image, "LetterIconPalette", letter.icon); })
BINDER(LetterImageView,
       [](Image& image, const LetterInfo& letter) { ShowPicture(image, "LetterImagePalette", letter.contentImage); })
BINDER(LetterNotificationView,
       [](NotificationView& badge, const LetterInfo& letter) { badge.SetAlert(!letter.isRead); })

// ---- The list ----

void MailListScroller::SetData(std::vector<LetterInfo> infos) {
    PersistenceManager::TryLoad(state, SelectionKey());
    KeepNewest(infos, mostPlates, state.lastSelectedId);
    plates = FillList(*container, infos, *this);
    for (const auto& plate : plates) plate->Object().name = "letter_" + plate->Data()->id;
    emptyState->SetActive(plates.empty());
    SelectLetter(state.lastSelectedId);
}

void MailListScroller::SelectLetter(std::string letterId) {
    if (plates.empty()) return;
    const auto isChosen = [&](const auto& plate) { return plate->Data()->id == letterId; };
    if (std::ranges::none_of(plates, isChosen)) letterId = plates.front()->Data()->id;
    for (const auto& plate : plates) plate->Object().Get<LetterPlateStateView>()->SetSelected(isChosen(plate));
    if (std::exchange(state.lastSelectedId, letterId) != letterId)
        PersistenceManager::Save(state, SelectionKey(), true);
}

void MailListScroller::OnPlateClick(const std::string& letterId) {
    if (letterId == state.lastSelectedId) return;
    SelectLetter(letterId);
    UserSelectEvent.Raise();
}

// ---- The sheet ----

bool LetterBodyView::ShowLetter(const LetterInfo& info) {
    const LetterInfo* before = letterView ? letterView->Data() : nullptr;
    const bool isAnother = !before || before->id != info.id;
    if (!before || before->templateId != info.templateId) {
        Clear();
        const TemplateName* name = palette.Find(info.templateId);
        if (!name) {
            LogError("Can not create letter body for letter {:.100}, template {:.100}", info.id, info.templateId);
            return false;
        }
        letterView = Template::Get(*name).Instantiate(*container).Get<UiCompositeView<LetterInfo>>();
    }
    emptyState->SetActive(false);
    letterView->SetData(info);
    if (isAnother) {
        letterView->Object().FirstInTree<ScrollView>()->SetNormalizedPosition({0, 1});
        letterView->Object().Get<ClipPlayer>()->Play();
    }
    return true;
}

void LetterBodyView::Clear() {
    if (letterView) letterView->Object().Destroy();
    letterView = {};
    emptyState->SetActive(true);
}

}  // namespace App
