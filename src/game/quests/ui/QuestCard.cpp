#include "game/quests/ui/QuestCard.h"

#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "framework/localization/Loc.h"
#include "framework/utils/EnumTools.h"
#include "game/quests/GameQuestController.h"
#include "ui/elements/Binder.h"
#include "ui/features/PriceView.h"
#include "ui/features/UiEntityView.h"

using namespace UI;
using Orvalib::Loc;

namespace Game {
namespace {

GameQuestState StateOf(const GameQuest& quest) { return GameQuestController::Current()->GetQuestState(quest.UID()); }

class QuestViewProgressCounter : public UiViewWithData<GameQuest> {
public:
    Ref<Label> label;
    Orvalib::LocalizationKey locKey;
    FIELDS(QuestViewProgressCounter, label, locKey)

private:
    void Init() override {
        untilDestroyed += Loc::LangChangeEvent().Subscribe([this] { Refresh(); });
    }
    void OnSetData(GameQuest& quest) override {
        const int progress = std::max(quest.Progress(), 0);
        label->SetText(locKey.id.empty() ? fmt::format("{}/{}", progress, quest.target)
                                         : Loc::Str(locKey, progress, quest.target));
    }
};

// Fills the Slider of its object, which runs on from where it stood while the quest stays the same.
class QuestViewProgressBar : public UiViewWithData<GameQuest> {
public:
    Ref<SceneObject> track;      // switched off at zero
    bool showsLastStep = false;  // another quest's bar begins one step back, so that it is seen to grow
    FIELDS(QuestViewProgressBar, track, showsLastStep)

private:
    void OnSetData(GameQuest& quest) override {
        const auto shareOf = [&](int progress) { return Clamp01(progress / std::max(1.f, 1.f * quest.target)); };
        if (std::exchange(shown, &quest) != Ref(&quest)) Show(shareOf(quest.Progress() - (showsLastStep ? 1 : 0)));
        filling.Kill();
        filling = Tween::Value(*this, Object().Get<Slider>()->NormalizedValue(), shareOf(quest.Progress()), 0.45f,
                               [this](float share) { Show(share); })
                      .SetEase(Ease::InOutQuad);
    }

    void Show(float share) {
        Object().Get<Slider>()->SetNormalizedValue(share);
        track->SetActive(share > 0);
    }

    Ref<GameQuest> shown;
    Tween filling;
};

class QuestViewSkipPrice : public UiViewWithData<GameQuest> {
public:
    Ref<PriceView> priceView;
    Ref<SceneObject> skippable;
    FIELDS(QuestViewSkipPrice, priceView, skippable)

private:
    void OnSetData(GameQuest& quest) override {
        skippable->SetActive(quest.IsSkippable() && !quest.IsComplete());
        if (skippable->IsActive()) priceView->SetPrice(quest.SkipPrice());
    }
};

// Sets the animator's trigger that bears the name of the quest's state.
class QuestViewState : public UiViewWithData<GameQuest> {
public:
    Ref<Animator> animator;
    FIELDS(QuestViewState, animator)

private:
    void OnSetData(GameQuest& quest) override {
        const GameQuestState state = StateOf(quest);
        if (state == GameQuestState::Unknown) return;
        animator->ResetTriggers();
        animator->SetTrigger(Symbol(Orvalib::EnumTools::NameOf(state)));
    }

    // An animator forgets its state while it is switched off.
    void Subscribe() override { Refresh(); }
};

}  // namespace

COMPONENT(QuestCompositeView)
COMPONENT(QuestViewProgressCounter)
COMPONENT(QuestViewProgressBar)
COMPONENT(QuestViewSkipPrice)
COMPONENT(QuestViewState)

BINDER(QuestViewDescription, [](Label& label, const GameQuest& quest) { label.SetText(quest.Describe()); })

BINDER(QuestViewTargetEntityView, [](UiEntityView& view, const GameQuest& quest) { view.SetEntity(quest.Preview()); })

BINDER(QuestViewClaim, [](Button& button, const GameQuest& quest) {
    return button.ClickEvent.Subscribe([uid = quest.UID()] {
        GameQuestController::Current()->ClaimReward(uid, QuestRewardClaimReason::ClaimPressed);
    });
})

// Touches go through the card to the board, unless the quest's reward waits.
BINDER(QuestViewTakesTaps, [](Button& card, const GameQuest& quest) {
    const bool takes = GameQuestController::Current()->HasRewardToReceive(quest);
    if (std::exchange(card.Object().Get<CanvasGroup>()->blocksPointer, takes) != takes) card.HasChanged();
})

BINDER(QuestViewSkip, [](Button& button, const GameQuest& quest) {
    return button.ClickEvent.Subscribe([uid = quest.UID()] { GameQuestController::Current()->Skip(uid); });
})

}  // namespace Game
