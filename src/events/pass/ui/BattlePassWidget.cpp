/*
 * Draws the next stage and the progress of a live event, and gathers points earned off the board
 * until they can be seen. The gain handler adds to one sum even while the view is disabled; the
 * other handlers work only while it is enabled. Each redraw also starts the routine that shows the
 * sum.
 */
#include "app/AppManager.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "events/EventSystems.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "events/ui/EventViews.h"
#include "game/quests/ui/QuestHUDView.h"
#include "game/views/sound/SoundManager.h"

namespace App {

// The festival on its widget: the next stage, the way there, and in the garden whether a gift waits. Points that were
// not earned on the board, as for a quest, show here, as soon as no dialog and no list of quests hides them.
class BattlePassProgressView : public EventStateView {
public:
    Ref<Label> nextStageNumber;
    Ref<Slider> slider;
    std::vector<Ref<SceneObject>> claimMarks;
    Ref<ClipPlayer> lightUp, gain;
    Ref<Label> gainText;
    FIELDS(BattlePassProgressView, nextStageNumber, slider, claimMarks, lightUp, gain, gainText)

private:
    void Init() override {
        untilDestroyed += AppManager::eventExperience->GainEvent.Subscribe(
            [this](float points, std::optional<Game::Cell> cell, const std::string& eventId) {
                // Points with a cell get an effect on the board from the dialog manager, so
                // counting them here would show them twice.
                if (cell || !Data() || Data()->GetId() != eventId) return;
                // Each gain loses its fraction before it is added: 2.6 and 2.6 make 4.
                unseenGain += static_cast<int>(points);
                StartRoutine(ShowGain());
            });
    }

    void Subscribe() override {
        const auto refresh = [this](auto&&...) { Refresh(); };
        whileEnabled += AppManager::eventExperience->ExperienceChangeEvent.Subscribe(refresh);
        whileEnabled += AppManager::battlePass->RewardClaimEvent.Subscribe(refresh);
        whileEnabled += AppManager::battlePass->PremiumBoughtEvent.Subscribe(refresh);
        whileEnabled += AppManager::battlePass->StageChangeEvent.Subscribe([this](const std::string& id) {
            if (!Data() || Data()->GetId() != id) return;
            lightUp->Play();
            Game::SoundManager::playSfx(Game::Sfx::ui_lvl_points_end, true);
        });
        Refresh();
    }

    void UpdateView(LiveEvent& event) override {
        const BattlePassManager& pass = *AppManager::battlePass;
        const std::string& id = event.GetId();
        StartRoutine(ShowGain());
        // Held at the last stage: out of 10, stage 3 shows 4 and stage 10 still shows 10.
        nextStageNumber->SetText(std::to_string(std::min(pass.GetCurrentStage(id) + 1, pass.GetMaxStage(id))));
        slider->SetNormalizedValue(pass.GetStageNormalizedProgress(id));
        const bool claimable =
            event.IsRunning() && IsPlayerIn(Game::GameLevelType::Garden) && pass.IsClaimableRewardExist(id);
        for (const Ref<SceneObject>& mark : claimMarks) mark->SetActive(claimable);
    }

    static bool IsQuestListOpen() {
        const auto* quests = Game::QuestHUDView::Current();
        return quests && quests->TooltipControlPoint().tooltipSwitcher->IsTooltipVisible();
    }

    // Several of these may wait at once. The first to go on takes the whole sum and leaves zero,
    // so gains of 5 and 3 behind an open list show one +8, and the other routine stops at the
    // second check. While the view is inactive the sum is kept for a later redraw.
    Routine ShowGain() {
        if (unseenGain < 1 || !IsActiveInTree()) co_return;
        while (IsQuestListOpen()) co_await NextFrame();
        if (unseenGain < 1) co_return;
        gainText->SetText(fmt::format("+{}", std::exchange(unseenGain, 0)));
        gain->Object().SetActive(true);
        gain->Play();
    }

    int unseenGain = 0;
};

COMPONENT(BattlePassProgressView)

}  // namespace App
