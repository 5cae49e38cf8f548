// The parts that a product card's template may carry. Each shows one thing about the product, or has one button.

#include "app/localization/TimeFormat.h"
#include "economy/market/Tools.h"
#include "economy/market/ui/ProductCardView.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Button.h"
#include "framework/utils/TimeTools.h"
#include "game/data/EntityFactory.h"
#include "ui/elements/Binder.h"
#include "ui/features/Labels.h"
#include "ui/features/Pictures.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"
#include "ui/tooltips/GemQuestion.h"

using Orvalib::Loc;
using Orvalib::LocalizationKey;

namespace App {
namespace {

// A building site is shown as what it will be, with a sign.
Game::EntityType PictureOf(const MarketProduct& product) {
    const Game::EntityType type = product.PreviewEntityType();
    const Game::EntityDescription* description = Game::EntityFactory::Current().GetEntityDescription(type);
    if (!description || description->constructableJob < 1 || !description->constructableTo) return type;
    const Game::EntityTypeList results = description->constructableTo->GetAllPossibleProducts();
    return results.empty() ? type : results.front();
}

}  // namespace

// ---- What it is ----

COMPOSITE(MarketProductView, MarketProduct)

BINDER(ProductCardProductNameView, [](Label& label, const MarketProduct& product) { label.SetText(product.Name()); })
BINDER(ProductCardIconByIndexView,
       [](UI::IconByIndexView& icon, const MarketProduct& product) { icon.SetIndex(product.cardIconIndex); })
BINDER(MarketProductEntityInfoView,
       [](UI::UiEntityInfoView& view, const MarketProduct& product) { view.SetEntity(PictureOf(product)); })
BINDER(ProductCardBuildingSiteView, [](SceneObject& object, const MarketProduct& product) {
    for (const auto& sign : object.Children()) sign->SetActive(PictureOf(product) != product.PreviewEntityType());
})
BINDER(MarketProductAttributesView, [](SceneObject& object, const MarketProduct& product) {
    for (const auto& best : object.Children()) best->SetActive(product.best);
})
BINDER(MarketProductPriceView, [](UI::PriceView& view, const MarketProduct& product) {
    view.SetPrice(product.ForFree() ? Price(product.price.currency, 0) : product.price);
})
BINDER(MarketProductQuantityView, [](Label& label, const MarketProduct& product) {
    const int* count = product.entities.Find(product.PreviewEntityType());
    label.SetText(count && *count > 1 ? fmt::format("x{}", *count) : "");
})
BINDER(MarketProductGemCountView, [](Label& label, const MarketProduct& product) {
    label.SetText(fmt::format("+{}", product.AmountOf(CurrencyType::Gem)));
})
BINDER(ProductCardGemsRewardsView, [](SceneObject& list, const MarketProduct& product) {
    FillBonuses(list, product.entities);
    if (auto* animator = list.Get<Animator>()) animator->SetBool("HasBonuses", !product.entities.IsEmpty());
})

// ---- Buttons ----

BINDER(ProductCardBuyButtonView, [](UI::GemQuestion& price, MarketProduct& product, ProductsTabContext& tab) {
    return price.BuyEvent.Subscribe([&] { tab.PurchaseEvent.Raise(product); });
})
BINDER(ProductCardOpenButtonView, [](Button& button, MarketProduct& product, ProductsTabContext& tab) {
    return button.ClickEvent.Subscribe([&] { tab.OpenEvent.Raise(product); });
})
BINDER(ProductCardPictureButtonView, [](Button& picture, const MarketProduct& product, ProductsTabContext& tab) {
    return picture.ClickEvent.Subscribe([&] { tab.ExplainEvent.Raise(product, picture.Object()); });
})
BINDER(ProductCardShowQuestsButtonView, [](Button& button, const MarketProduct&, ProductsTabContext& tab) {
    button.interactable = tab.isQuestsHudEnabled;
    return button.ClickEvent.Subscribe([&] { tab.ShowQuestsEvent.Raise(); });
})

// In place of the open button: an unlocked product opens as soon as its card is shown.
class ProductCardAutoOpenView : public UI::UiContextableViewWithData<MarketProduct, ProductsTabContext> {
    void OnSetData(MarketProduct& product) override {
        if (Tools::WaitsToBeOpened(product)) StartRoutine(Open());
    }
    Routine Open() {
        co_await EndOfFrame();
        if (context && Data() && Tools::WaitsToBeOpened(*Data())) context->OpenEvent.Raise(*Data());
    }
};
COMPONENT(ProductCardAutoOpenView)

// ---- Locks: by quests, and by a tutorial ----

// The thing is grey under either lock.
class ProductCardLockGrayScale : public UI::UiElementFeature {
public:
    void SetByTutorialLock(bool value) { Show(value, questLock); }
    void SetByQuestLock(bool value) { Show(tutorialLock, value); }

private:
    void Show(bool byTutorial, bool byQuests) {
        tutorialLock = byTutorial;
        questLock = byQuests;
        Ref(Feature<UI::UiEntityInfoView>())
            ->SetLocked(tutorialLock || questLock, UI::UiEntityInfoView::StyleType::Gray);
    }

    bool tutorialLock = false, questLock = false;
};
COMPONENT(ProductCardLockGrayScale)

// The card's animator has a state for each step of the lock. A card shows its state at once, and moves on only when
// the product is opened before the player's eyes.
class ProductCardQuestLockStateView : public UI::UiViewWithData<MarketProduct> {
    void Subscribe() override { Refresh(); }
    void OnSetData(MarketProduct& product) override {
        Animator& animator = *Ref(Object().Get<Animator>());
        const bool enough = Tools::EnoughQuests(product), opened = Tools::AlreadyOpened(product);
        const bool isBeingOpened = animator.GetBool("EnoughQuests") && opened;
        animator.SetBool("EnoughQuests", enough);
        animator.SetBool("AlreadyOpened", opened);
        if (!isBeingOpened) animator.Play(!enough ? "Locked" : opened ? "Opened" : "Unlocked");
    }
};
COMPONENT(ProductCardQuestLockStateView)

BINDER(ProductCardQuestLockGrayScaleView, [](ProductCardLockGrayScale& grey, const MarketProduct& product) {
    grey.SetByQuestLock(!Tools::EnoughQuests(product) || !Tools::AlreadyOpened(product));
})
BINDER(ProductCardQuestCountRequiredView, [](UI::UiProgressBarView& bar, const MarketProduct& product) {
    bar.SetProgress(Tools::CompletedQuests(), product.minQuestsToOpen, "{0} / {1}");
})
BINDER(ProductsCardLabelView, [](SceneObject& object, const MarketProduct& product) {
    for (const auto& label : object.Children()) label->SetActive(!Tools::AlreadyOpened(product));
})

BINDER(ProductCardLockButtonView, [](Button& button, const bool& locked) { button.interactable = !locked; })
BINDER(ProductCardTutorialLockStateView,
       [](Animator& animator, const bool& locked) { animator.SetBool("TutorialLock", locked); })
BINDER(ProductCardTutorialLockGrayScaleView,
       [](ProductCardLockGrayScale& grey, const bool& locked) { grey.SetByTutorialLock(locked); })

// ---- A limited stock ----

std::int64_t TimeToRefill(const MarketProduct& product) {
    return product.refillable.NextRefillTimeRemaining() * Orvalib::TimeTools::SECOND;
}

// Looks at the stock now and then, for it fills up by the clock.
class BaseProductCardRefillableView : public UI::UiViewWithData<MarketProduct> {
public:
    float updateTime = 1;
    FIELDS(BaseProductCardRefillableView, updateTime)

private:
    void Subscribe() override { StartRoutine(Watch()); }
    Routine Watch() {
        while (true) {
            co_await Seconds(updateTime);
            Refresh();
        }
    }
};

class ProductCardRefillableCountView : public BaseProductCardRefillableView {
public:
    Ref<Label> count;
    LocalizationKey localizationKeyWithOne, localizationKeyWithTwo, localizationKeyWithNumbers;
    FIELDS(ProductCardRefillableCountView, Inherited<BaseProductCardRefillableView>(*this), count,
           localizationKeyWithOne, localizationKeyWithTwo, localizationKeyWithNumbers)

private:
    void OnSetData(MarketProduct& product) override {
        const int left = product.IsRefillable() ? product.GetQuantity() : 0;
        const auto& key = left == 1   ? localizationKeyWithOne
                          : left == 2 ? localizationKeyWithTwo
                                      : localizationKeyWithNumbers;
        count->Object().SetActive(left > 0);
        if (left <= 0) return;
        count->SetText(
            Loc::Str("product_card_more_in", Loc::Str(key, left), TimeFormat::GreatestUnit(TimeToRefill(product))));
    }
};
COMPONENT(ProductCardRefillableCountView)

// While the product is sold out, the timer takes the place of the buy button.
class ProductCardRefillableTimerView : public BaseProductCardRefillableView {
public:
    Ref<SceneObject> timer, buyButton;
    Ref<Label> label;
    FIELDS(ProductCardRefillableTimerView, Inherited<BaseProductCardRefillableView>(*this), timer, buyButton, label)

private:
    void OnSetData(MarketProduct& product) override {
        const bool soldOut = !product.IsRefillableInStock();
        timer->SetActive(soldOut);
        buyButton->SetActive(!soldOut);
        if (!soldOut) return;
        label->SetText(Loc::Str("product_card_back_in", TimeFormat::RefillableProductTimer(TimeToRefill(product))));
    }
};
COMPONENT(ProductCardRefillableTimerView)

}  // namespace App
