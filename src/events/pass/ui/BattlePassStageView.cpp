#include "events/pass/ui/BattlePassStageView.h"

#include "engine/animation/ClipPlayer.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/ui/BattlePassDialogs.h"
#include "events/ui/EventViews.h"
#include "framework/localization/LocSync.h"
#include "game/data/EntityFactory.h"
#include "game/views/sound/SoundManager.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"
#include "ui/tooltips/GemQuestion.h"

namespace App {
namespace {

BattlePassManager& Pass() { return *AppManager::battlePass; }
BattlePassProgressDialog& Ladder() { return *Ref(AppManager::dialogManager->FindDialog<BattlePassProgressDialog>()); }

}  // namespace

void EventStageIconView::SetStage(int stage, bool active) {
    const bool lightsUp = std::exchange(shownStage, stage) == stage && active && !activeState->IsActive();
    (active ? stageNumberActiveText : stageNumberInactiveText)->SetText(std::to_string(stage));
    activeState->SetActive(active);
    inactiveState->SetActive(!active);
    if (!lightsUp) return;
    Ref(activeState->Get<ClipPlayer>())->Play();
    Game::SoundManager::playSfx(Game::Sfx::ui_lvl_points_end, true);
}

// One gift of one stage. Without a ticket a premium one looks not reached, and bears a lock.
class EventStageCardView : public UI::UiViewWithData<EventStageInfo> {
public:
    bool isPremium = false;
    Ref<SceneObject> content, empty, ready, claimed, noTicket, keyRewardShine;
    Ref<UI::UiEntityView> staticEntityView, animatedEntityView;  // the second hops out when the gift is taken
    Ref<Label> count;
    Ref<Button> claimButton, infoButton, showTooltipButton, buyPremiumButton;
    FIELDS(EventStageCardView, isPremium, content, empty, ready, claimed, noTicket, keyRewardShine, staticEntityView,
           animatedEntityView, count, claimButton, infoButton, showTooltipButton, Optional(buyPremiumButton))

private:
    void Subscribe() override {
        whileEnabled += claimButton->ClickEvent.Subscribe([this] { Claim(); });
        whileEnabled +=
            infoButton->ClickEvent.Subscribe([this] { Ladder().ShowKeeperInfo(reward, staticEntityView->Object()); });
        whileEnabled += showTooltipButton->ClickEvent.Subscribe([this] { Ladder().ShowPremiumTooltip(Object()); });
        if (buyPremiumButton) whileEnabled += buyPremiumButton->ClickEvent.Subscribe([] { Ladder().OfferTicket(); });
    }
    void Unsubscribe() override { animatedEntityView->Clear(); }

    void OnSetData(EventStageInfo& info) override {
        const std::string& id = info.event->GetId();
        const BattlePassStageConfig& row = Pass().Stages(id).at(info.stage);
        reward = row.Preview(isPremium);
        content->SetActive(static_cast<bool>(reward));
        empty->SetActive(!reward);
        if (!reward) return;

        const bool canClaim = Pass().CanClaim(id, info.stage, isPremium);
        const bool lacksTicket = isPremium && !Pass().IsEventPremium(id);
        ShowGift(row.Reward(isPremium), *staticEntityView, *count);
        ready->SetActive(canClaim);
        claimButton->Object().SetActive(canClaim);
        const bool isClaimed = Pass().GetRewardState(id, info.stage, isPremium) == RewardState::Claimed;
        claimed->SetActive(isClaimed);
        count->Object().SetActive(!isClaimed);
        noTicket->SetActive(lacksTicket);
        if (buyPremiumButton) buyPremiumButton->Object().SetActive(lacksTicket);
        keyRewardShine->SetActive(canClaim || row.isKeyReward || info.stage == Pass().GetMaxStage(id));
        infoButton->Object().SetActive(Game::EntityFactory::Current().IsKeeper(reward));
        SetPulsing(Pass().FirstReadyGift(id) == std::pair(info.stage, isPremium));
    }

    void SetPulsing(bool pulses) const {
        ClipPlayer& pulse = *Ref(content->Get<ClipPlayer>());
        pulse.playAutomatically = pulses;  // it goes on after a dialog above this one
        if (pulses && !pulse.IsPlaying()) pulse.Play();
        if (pulses) return;
        pulse.Stop();
        content->localScale = Vector3(1);
    }

    void Claim() {
        const EventStageInfo info = *Data();
        if (!Pass().TryClaimReward(info.event->GetId(), info.stage, isPremium)) return;
        animatedEntityView->SetEntity(reward);
        Ref(animatedEntityView->Object().Get<ClipPlayer>())->Play();
        Game::SoundManager::playSfx(Game::Sfx::ui_collected_reward);
    }

    Game::EntityType reward;
};

// A step of the ladder: its lantern between its two cards. The last one has the grand gift beside it.
class BattlePassStageView : public UI::UiCompositeView<EventStageInfo>, public IEventTextUser {
public:
    Ref<EventCompositeView> compositeView;
    Ref<EventStageIconView> stageIconView;
    Ref<SceneObject> skipButtonView, grandRewardCard;
    Ref<UI::GemQuestion> skipStageButton;
    Ref<UI::PriceView> skipPrice;
    Ref<Label> grandRewardText;
    FIELDS(BattlePassStageView, compositeView, stageIconView, skipButtonView, grandRewardCard, skipStageButton,
           skipPrice, grandRewardText)

    std::vector<std::string> BaseKeys() const override {
        return {grandRewardBuyPremium, grandRewardActivated, grandRewardClaimed};
    }

private:
    static constexpr const char* grandRewardBuyPremium = "battle_pass_progress_grand_card_text";
    static constexpr const char* grandRewardActivated = "battle_pass_progress_grand_card_activated";
    static constexpr const char* grandRewardClaimed = "battle_pass_progress_grand_card_claimed";

    void Subscribe() override {
        whileEnabled +=
            skipStageButton->BuyEvent.Subscribe([this] { Pass().TrySkipStage(Data()->event->GetId(), Data()->stage); });
    }

    void OnSetData(EventStageInfo& info) override {
        const std::string& id = info.event->GetId();
        const int current = Pass().GetCurrentStage(id);
        const bool isLast = info.stage == Pass().GetMaxStage(id);
        Object().name = fmt::format("stage{}", info.stage);
        grandRewardCard->SetActive(isLast);
        UiCompositeView::OnSetData(info);
        compositeView->SetData(info.event);
        stageIconView->SetStage(info.stage, current >= info.stage);

        const bool skippable = info.stage == current && !isLast && !info.event->IsIn(EventStateId::Pause);
        skipButtonView->SetActive(skippable);
        skipPrice->SetPrice(Price{CurrencyType::Gem, Pass().GetSkippingStageCost(id)});
        if (isLast) grandRewardText->SetText(Orvalib::Loc::Str(EventTextKey(id, GrandRewardKey(id, info.stage))));
    }

    static const char* GrandRewardKey(const std::string& id, int stage) {
        if (Pass().GetRewardState(id, stage, true) == RewardState::Claimed) return grandRewardClaimed;
        return Pass().IsEventPremium(id) ? grandRewardActivated : grandRewardBuyPremium;
    }
};

COMPONENT(EventStageIconView)
COMPONENT(EventStageCardView)
COMPONENT(BattlePassStageView)

}  // namespace App
