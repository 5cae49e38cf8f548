#include "game/quests/ui/QuestHUDView.h"

#include <algorithm>

#include "app/AppManager.h"
#include "app/NativeFeaturesManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "framework/utils/INotifier.h"
#include "framework/utils/OStringUtils.h"
#include "game/data/StageUtils.h"
#include "game/quests/GameQuestController.h"
#include "game/views/entity/EntityAnimators.h"
#include "ui/features/ButtonUiView.h"
#include "ui/features/NotificationView.h"
#include "ui/hud/BaseGameUI.h"

using namespace UI;

namespace Game {
namespace {

GameQuestController& Quests() { return *Ref(GameQuestController::Current()); }

int CountActiveQuests(auto holds) { return static_cast<int>(std::ranges::count_if(Quests().GetActiveQuests(), holds)); }

// Whenever a quest moves on, a card grows out of the button. Between such moments the picture and the count of one
// quest stay beside it, unless a waiting reward or the list is in their place.
class QuestButtonProgressView : public QuestsUpdateObserver {
public:
    Ref<Animator> animator;
    Ref<QuestCompositeView> questView;
    Ref<SceneObject> card;
    Ref<TooltipSwitcher> tooltip;
    std::string goal;  // the chain whose quest stays; without one it is the quest that moved last
    FIELDS(QuestButtonProgressView, animator, questView, card, tooltip, goal)

    bool IsVisible() const { return visible; }
    Event<> VisibilityChangedEvent;

private:
    void Subscribe() override {
        QuestsUpdateObserver::Subscribe();
        for (Event<GameQuest&>* event : {&Quests().QuestUpdateEvent, &Quests().QuestCompleteEvent})
            whileEnabled += event->Subscribe([this](GameQuest& quest) { Show(quest); });
        for (auto* state : animator->Object().GetInTree<FeatureVisibilityStateBehaviour>())  // one leads to the next
            whileEnabled += state->FeatureIsVisibleEvent.Subscribe([this](bool) { SetVisible(card->IsActive()); });
        whileEnabled += tooltip->VisibilityChangeEvent.Subscribe([this] { Rest(); });
        if (StageUtils::IsGarden())  // elsewhere a reward comes with the deed, which is still to be seen
            whileEnabled += Quests().QuestRewardReceivedEvent.Subscribe([this](GameQuest& quest) {
                if (questView->Data() == &quest) animator->Play("Hidden");
            });
        Rest();
    }
    void Unsubscribe() override { SetVisible(false); }
    void OnQuestChange(GameQuest&) override { Rest(); }

    void Show(GameQuest& quest) {
        const bool finishedNow = visible && Quests().GetQuestState(movedLast) == GameQuestState::Completed;
        // The deed that finishes a quest may move others on, which would hide that.
        if (Quests().IsAskedBefore(quest) || (finishedNow && !quest.IsComplete())) return;
        movedLast = quest.UID();
        if (DoesAnotherPay(quest)) return;  // that is said here, and the player is about to take it
        questView->SetData(&quest);
        if (tooltip->IsTooltipVisible()) return;  // the list would hide it, and shows the same
        animator->SetTrigger("Progress");
        SetVisible(true);
    }
    static bool DoesAnotherPay(const GameQuest& moved) {
        const auto pays = [&](const GameQuest* quest) {
            return quest != &moved && Quests().HasRewardToReceive(*quest);
        };
        return CountActiveQuests(pays) > 0;
    }
    void SetVisible(bool value) {
        visible = value;
        VisibilityChangedEvent.Raise();
        Rest();
    }

    void Rest() {
        if (visible) return;
        GameQuest* quest = QuestAtRest();
        if (quest) questView->SetData(quest);
        animator->SetBool("Rest", quest && !Quests().HasRewardToClaim() && !tooltip->IsTooltipVisible());
    }

    // A player who has just come sees the quest that is nearest to its end.
    GameQuest* QuestAtRest() const {
        std::vector<GameQuest*> quests = Quests().GetActiveQuests();
        std::erase_if(quests, [&](const GameQuest* quest) {
            return goal.empty() ? quest->IsComplete() || Quests().IsAskedBefore(*quest) : quest->Chain() != goal;
        });
        const auto merit = [&](const GameQuest* quest) {
            return quest->UID() == movedLast ? 1 : quest->Progress() / std::max(1.f, 1.f * quest->target);
        };
        return quests.empty() ? nullptr : std::ranges::max(quests, {}, merit);
    }

    GameQuestUID movedLast;
    bool visible = false;
};

// Says that a reward waits, unless the progress card or the list is in its place.
class QuestClaimView : public QuestsUpdateObserver {
public:
    Ref<Animator> animator;
    Ref<QuestButtonProgressView> lockerFeature;
    Ref<TooltipSwitcher> tooltip;
    FIELDS(QuestClaimView, animator, lockerFeature, tooltip)

private:
    void Subscribe() override {
        QuestsUpdateObserver::Subscribe();
        whileEnabled += tooltip->VisibilityChangeEvent.Subscribe([this] { Update(); });
        whileEnabled += lockerFeature->VisibilityChangedEvent.Subscribe([this] { Update(); });
        Update();
    }
    void OnQuestChange(GameQuest&) override { Update(); }

    void Update() {
        animator->SetBool("Claim",
                          Quests().HasRewardToClaim() && !lockerFeature->IsVisible() && !tooltip->IsTooltipVisible());
    }
};

class QuestButtonHighlight : public QuestsUpdateObserver {
    void Subscribe() override {
        QuestsUpdateObserver::Subscribe();
        Update();
    }
    void OnQuestChange(GameQuest&) override { Update(); }
    void OnChainComplete(const std::string&) override { Update(); }

    void Update() { EffectOf(Object()).SetHighlighted(CountActiveQuests(&GameQuest::IsComplete) > 0); }
};

// The badge with the number of rewards that wait.
class GameQuestUnclaimedRewardsNotificationView : public QuestsUpdateObserver {
    void Subscribe() override {
        QuestsUpdateObserver::Subscribe();
        Update();
        Ref(Feature<NotificationView>())->SetProvider(&gameQuestUnclaimedRewardsNotifier);
    }
    void Unsubscribe() override {
        if (auto* view = Feature<NotificationView>()) view->RemoveProvider(&gameQuestUnclaimedRewardsNotifier);
    }
    void OnQuestChange(GameQuest&) override { Update(); }

    void Update() {
        gameQuestUnclaimedRewardsNotifier.SetCount(
            CountActiveQuests([](const GameQuest* quest) { return Quests().HasRewardToReceive(*quest); }));
    }

    Notifier gameQuestUnclaimedRewardsNotifier;
};

// An arrow that points at the button is not seen while the list is open.
class QuestHudArrowAutoHide : public UiElementFeature {
public:
    Ref<TooltipSwitcher> tooltipSwitcher;
    Ref<UiViewEffect> hudViewEffect;
    FIELDS(QuestHudArrowAutoHide, tooltipSwitcher, hudViewEffect)

private:
    void Subscribe() override {
        const auto update = [this] { hudViewEffect->SetVisible(!tooltipSwitcher->IsTooltipVisible()); };
        whileEnabled += tooltipSwitcher->VisibilityChangeEvent.Subscribe(update);
        update();
    }
};

// Closes the open list, also at the back key.
class QuestTooltipCloseBehavior : public UiElementFeature {
    void Subscribe() override {
        whileEnabled += Ref(Feature<ButtonUiView>())->ClickEvent.Subscribe([this] { Close(); });
        whileEnabled += App::AppManager::nativeFeatures->BackButton().PressEvent.Subscribe([this] {
            Close();
            return true;
        });
    }
    void Close() const {
        if (auto* switcher = Object().GetInParents<TooltipSwitcher>()) switcher->HideTooltip();
    }
};

// How many quests are done. In a level a completed quest is never passed, so it counts as soon as it has paid.
class QuestStarsCounterView : public QuestsUpdateObserver {
public:
    Ref<Label> label;
    std::string format = "{0}/{1}";  // done, all
    FIELDS(QuestStarsCounterView, label, format)

private:
    void Subscribe() override {
        QuestsUpdateObserver::Subscribe();
        whileEnabled += Quests().ProgressUpdateEvent.Subscribe([this] { Update(); });
        Update();
    }
    void OnQuestChange(GameQuest&) override { Update(); }

    void Update() {
        const auto [passed, total] = Quests().GetQuestsProgress();
        const int paid = CountActiveQuests([](const GameQuest* quest) {
            return Quests().GetQuestState(quest->UID()) == GameQuestState::Completed &&
                   !Quests().HasRewardToReceive(*quest);
        });
        label->SetText(Orvalib::OStringUtils::Substitute(format, passed + paid, total));
    }
};

class QuestCounterView : public QuestStarsCounterView {
public:
    QuestCounterView() { format = "{0}"; }
};

// In the garden a tap on the button takes a waiting reward, and opens the list only when there is none.
class GardenQuestHUDTooltipControlPoint : public BaseTooltipControlPoint {
public:
    void OnButtonClick() override {
        if (tooltipSwitcher->IsTooltipVisible()) tooltipSwitcher->HideTooltip();
        else if (Quests().HasRewardToClaim()) Quests().ClaimCompletedReward(QuestRewardClaimReason::ClaimPressed);
        else ShowTooltip();
    }

    void ShowTooltip() override {
        if (!Quests().HasRewardToClaim()) return tooltipSwitcher->ShowTooltip();
        Quests().ClaimCompletedReward(QuestRewardClaimReason::MarketButton);
        StartRoutine(ShowAfterRewards());
    }

private:
    Routine ShowAfterRewards() {
        co_await Seconds(1);
        tooltipSwitcher->ShowTooltip();
    }
};

}  // namespace

COMPONENT(QuestHUDView)
COMPONENT(QuestButtonProgressView)
COMPONENT(QuestClaimView)
COMPONENT(QuestButtonHighlight)
COMPONENT(GameQuestUnclaimedRewardsNotificationView)
COMPONENT(QuestHudArrowAutoHide)
COMPONENT(QuestTooltipCloseBehavior)
COMPONENT(QuestStarsCounterView)
COMPONENT(QuestCounterView)
COMPONENT(GardenQuestHUDTooltipControlPoint)

QuestHUDView* QuestHUDView::Current() {
    if (!BaseGameUI::Current()) return nullptr;
    const std::vector<BaseHudView*> views = BaseGameUI::Current()->hud->GetHudViews(HudViewId::Quests);
    return views.empty() ? nullptr : dynamic_cast<QuestHUDView*>(views.front());
}

}  // namespace Game
