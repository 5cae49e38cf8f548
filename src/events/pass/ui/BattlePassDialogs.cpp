#include "events/pass/ui/BattlePassDialogs.h"

#include "app/localization/PVLoc.h"
#include "app/localization/TimeFormat.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Slider.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "events/ui/EventViews.h"
#include "game/actions/GameEvent.h"
#include "game/data/EntityFactory.h"
#include "game/views/sound/SoundManager.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"
#include "ui/features/UiEntityView.h"
#include "ui/tooltips/TooltipSwitcher.h"

namespace App {
namespace {

BattlePassManager& Pass() { return *AppManager::battlePass; }

UI::KeeperInfo InfoOf(Game::EntityType keeper, SceneObject* source = nullptr) {
    const Game::EntityDescription& kind = *Game::EntityFactory::Current().GetEntityDescription(keeper);
    return {source, kind.stamina, kind.mistRemoveForce, PVLoc::EntityName(keeper.ToString())};
}

void ShowTip(const Component& tooltip) { Ref(tooltip.Object().Get<UI::CommonTooltipView>())->ShowTip(); }

struct ShownReward {
    Game::EntityType type;
    int amount = 0;
    EventStageInfo step;  // which brings it, unless it comes at once
};

}  // namespace

Routine RunBattlePassDialogs(LiveEvent* event, EventDialogType type) {
    using enum EventDialogType;
    if (type == Pause || type == LocationInfo) co_return;
    if (type == Announcement) {
        co_await ShowEventDialog(event, "BattlePassAnnouncementDialog");
        co_return;
    }
    const bool finishing = event->IsIn(EventStateId::Finishing);
    if (type == End && !Pass().IsClaimableRewardExist(event->GetId())) {
        co_await ShowEventDialog(event, "BattlePassEndDialog");
    } else {
        if (type == End || type == EndWarning) co_await ShowEventDialog(event, "BattlePassEndWarningDialog");
        else if (type == Start || !event->WasDialogShown(Start))
            co_await ShowEventDialog(event, "BattlePassStartDialog");
        co_await ShowEventDialog(event, "BattlePassProgressDialog");
    }
    if (finishing) event->canFinish = true;
}

static const EventDialogSample samples[] = {
    {"BattlePassAnnouncementDialog", "festival"}, {"BattlePassStartDialog", "festival"},
    {"BattlePassProgressDialog", "festival"},     {"BattlePassPremiumDialog", "festival"},
    {"BattlePassEndWarningDialog", "festival"},   {"BattlePassEndDialog", "festival"},
};

// ---- The ladder ----

COMPONENT(EventStagesListScroller)
COMPONENT(BattlePassProgressDialog)

void BattlePassProgressDialog::Prepare() {
    EventDialog::Prepare();
    listScroller->SetData(Stages());
    ScrollToStage(Pass().GetCurrentStage(EventId()), false);
    progressLineActive->SetSize(0, ProgressLineWidth());

    OnClick(activateButton, [this] { OfferTicket(); });
    OnClick(keyRewardButton, [this] { ScrollToStage(Pass().GetKeyReward(EventId())->stage, true); });
    whileShown += data.event->machine.StateEnterEvent.Subscribe([this](int) { UpdateView(); });
    for (auto* change : {&Pass().StageChangeEvent, &Pass().RewardClaimEvent, &Pass().PremiumBoughtEvent})
        whileShown += change->Subscribe([this](auto&) { UpdateView(); });
}

void BattlePassProgressDialog::UpdateView() {
    UpdateDialog();
    listScroller->SetData(Stages(), UI::ListUpdateMethod::Additive);
    Tween::KillAll(*progressLineActive);
    Tween::Field(*progressLineActive, progressLineActive->sizeDelta.x, ProgressLineWidth(), 0.4f);
}

// The grand gift stands beside the last stage, where the next one would be.
void BattlePassProgressDialog::ScrollToStage(int stage, bool animate) {
    listScroller->ScrollTo(stage == Pass().GetMaxStage(EventId()) ? stage + 1 : stage, animate);
}

std::vector<EventStageInfo> BattlePassProgressDialog::Stages() const {
    std::vector<EventStageInfo> stages;
    for (int stage = 0; stage <= Pass().GetMaxStage(EventId()); ++stage) stages.push_back({data.event.Get(), stage});
    return stages;
}

// It ends under the skip button, or at the lantern where there is none.
float BattlePassProgressDialog::ProgressLineWidth() const {
    const int stage = Pass().GetCurrentStage(EventId());
    const bool skippable = !data.event->IsIn(EventStateId::Pause) && Pass().CanSkip(EventId(), stage);
    return listScroller->GetPosition(stage).x + (skippable ? 250 : 100);
}

void BattlePassProgressDialog::OfferTicket() {
    AppManager::dialogManager->ShowDialog<EventDialog>(data, UI::Above, {"BattlePassPremiumDialog", EventId()});
}

void BattlePassProgressDialog::ShowKeeperInfo(Game::EntityType keeper, SceneObject& source) const {
    ShowTip(*keeperInfoTooltip);
    keeperInfoTooltip->SetData(InfoOf(keeper, &source));
}

void BattlePassProgressDialog::ShowPremiumTooltip(SceneObject& source) const {
    ShowTip(*buyPremiumTooltip);
    buyPremiumTooltip->SetData({&source});
}

class EventProgressExperienceBarView : public UI::UiViewWithData<LiveEvent> {
public:
    Ref<Slider> progressSlider;
    Ref<EventStageIconView> nextStageIcon;
    Ref<Label> experienceText;
    FIELDS(EventProgressExperienceBarView, progressSlider, nextStageIcon, experienceText)

private:
    void OnSetData(LiveEvent& event) override {
        const std::string& id = event.GetId();
        const int stage = Pass().GetCurrentStage(id);
        const bool isLast = stage == Pass().GetMaxStage(id);
        const auto [gained, span] = Pass().GetStageRelativeExperience(id);
        progressSlider->SetNormalizedValue(Pass().GetStageNormalizedProgress(id));
        nextStageIcon->SetStage(isLast ? stage : stage + 1, isLast);
        experienceText->SetText(isLast ? "" : fmt::format("{}/{}", gained, span));
    }
};

// The festival's clock also tells the minutes.
class EventProgressTimerView : public EventTimerView {
    std::string ConvertTimer(std::int64_t time) const override { return TimeFormat::DHM(time); }
};

class EventKeyRewardView : public UI::UiViewWithData<LiveEvent> {
public:
    Ref<SceneObject> keyRewardIllustration;
    Ref<EventStageIconView> keyRewardStage;
    Ref<UI::UiEntityView> keyRewardEntityView;
    Ref<SceneObject> infoButton;  // for keepers only
    Ref<SceneObject> noTicket;
    Ref<UI::KeeperInfoTooltip> keyRewardTooltip;
    FIELDS(EventKeyRewardView, keyRewardIllustration, keyRewardStage, keyRewardEntityView, infoButton, noTicket,
           keyRewardTooltip)

private:
    void OnSetData(LiveEvent& event) override {
        const BattlePassStageConfig* row = Pass().GetKeyReward(event.GetId());
        keyRewardIllustration->SetActive(row);
        if (!row) return;
        keyRewardStage->SetStage(row->stage, Pass().GetCurrentStage(event.GetId()) >= row->stage);
        noTicket->SetActive(!Pass().IsEventPremium(event.GetId()));
        const Game::EntityType reward = row->Preview(true);
        keyRewardEntityView->SetEntity(reward);
        infoButton->SetActive(Game::EntityFactory::Current().IsKeeper(reward));
        if (infoButton->IsActive()) keyRewardTooltip->SetData(InfoOf(reward));
    }
};

class EventBuyPremiumButtonView : public UI::UiViewWithData<LiveEvent> {
public:
    Ref<SceneObject> activateButtonObject, activatedState;
    FIELDS(EventBuyPremiumButtonView, activateButtonObject, activatedState)

private:
    void OnSetData(LiveEvent& event) override {
        activatedState->SetActive(Pass().IsEventPremium(event.GetId()));
        activateButtonObject->SetActive(!activatedState->IsActive());
    }
};

// Tells what the deeds are worth that bring the most.
class EventPointsText : public UI::UiViewWithData<LiveEvent>, public IEventTextUser {
public:
    std::string baseLocKey;
    FIELDS(EventPointsText, baseLocKey)

    std::vector<std::string> BaseKeys() const override { return {baseLocKey}; }

private:
    void OnSetData(LiveEvent& event) override {
        const auto gain = [&event](const char* action) {
            return static_cast<int>(AppManager::eventExperience->GetGain(event.GetId(), action));
        };
        Ref(Object().Get<Label>())
            ->SetText(Orvalib::Loc::Str(EventTextKey(event.GetId(), baseLocKey),
                                        gain(Game::GameEvent::time_chest_state), gain(Game::GameEvent::mist_removed),
                                        gain(Game::GameEvent::quest_complete_any)));
    }
};

COMPONENT(EventPointsText)
COMPONENT(EventProgressExperienceBarView)
COMPONENT(EventProgressTimerView)
COMPONENT(EventKeyRewardView)
COMPONENT(EventBuyPremiumButtonView)

// ---- The ticket ----

class BattlePassPremiumDialog : public EventDialog {
public:
    Ref<Button> buyButton;
    Ref<Label> price;
    Ref<SceneObject> commonRewardsHolder, additionalRewardsHolder;
    Ref<SceneObject> extra;  // it goes away when the ticket brings nothing at once
    FIELDS(BattlePassPremiumDialog, Inherited<EventDialog>(*this), buyButton, price, commonRewardsHolder,
           additionalRewardsHolder, extra)

private:
    void OnSetData() override {
        std::vector<ShownReward> showcase, additional;
        for (const auto [stage, type] : Pass().GetPremiumShowcaseEntities(EventId()))
            showcase.push_back({type, 0, {data.event.Get(), stage}});
        UI::FillList(*commonRewardsHolder, showcase);

        const std::string& productId = Pass().GetPremiumProductId(EventId());
        marketProduct = AppManager::purchaseManager->TryGetProduct(productId);
        buyButton->interactable = marketProduct;
        if (!marketProduct) return LogError("Product with {} wasn't found", productId);
        price->SetText(marketProduct->GetPrice().GetLocalizedString());
        for (const auto [type, amount] : marketProduct->entities) additional.push_back({type, amount});
        extra->SetActive(!additional.empty());
        UI::FillList(*additionalRewardsHolder, additional);
    }

    void Prepare() override {
        EventDialog::Prepare();
        PurchaseManager& purchases = *AppManager::purchaseManager;
        OnClick(buyButton, [this, &purchases] {
            // Only the store is sure to answer: an offer of gems may be declined without any event.
            if (marketProduct->GetPrice().IsRealMoney()) buyButton->interactable = false;
            purchases.BuyProduct(*marketProduct);
        });
        whileShown += Pass().PremiumBoughtEvent.Subscribe([this](const std::string& id) {
            if (id != EventId()) return;
            Game::SoundManager::playSfx(Game::Sfx::ui_lvl_complete);
            Hide();
        });
        whileShown += purchases.PurchaseFailEvent.Subscribe([this](auto&) { buyButton->interactable = marketProduct; });
    }

    MarketProduct* marketProduct = nullptr;
};

COMPONENT(BattlePassPremiumDialog)
BINDER(BattlePassPointsHint, [](SceneObject& hint, const LiveEvent& event) {
    hint.SetActive(Pass().GetCurrentStage(event.GetId()) < Pass().GetMaxStage(event.GetId()));
})
COMPOSITE(RewardViewBase, ShownReward)
BINDER(CommonRewardView, [](UI::UiEntityInfoView& view, const ShownReward& reward) { view.SetEntity(reward.type); })
BINDER(PremiumRewardStageView, [](EventStageIconView& icon, const ShownReward& reward) {
    icon.SetStage(reward.step.stage, Pass().GetCurrentStage(reward.step.event->GetId()) >= reward.step.stage);
})
BINDER(AdditionalRewardView,
       [](Label& label, const ShownReward& reward) { label.SetText(fmt::format("X{}", reward.amount)); })

}  // namespace App
