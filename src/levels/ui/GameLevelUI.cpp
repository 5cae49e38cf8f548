#include "levels/ui/GameLevelUI.h"

#include "app/GameTime.h"
#include "economy/rewards/ui/ChooseRewardsDialog.h"
#include "game/core/GameYield.h"
#include "game/designs/GameLevelConfig.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "game/quests/ui/QuestHUDView.h"
#include "game/views/sound/SoundManager.h"
#include "levels/GameLevelControllers.h"
#include "levels/ui/LevelExitDialog.h"
#include "levels/ui/LevelGoalDialog.h"
#include "levels/ui/ScoresDialogs.h"

using App::AppManager;
using UI::HudViewId;

namespace Game {
namespace {

// The scores are read from the profile when the dialog asks, so points that come while it opens are counted.
ScoresDialogData ScoresOf(const std::string& id, std::function<void()> onScoresCountingStart) {
    return {.GetScore = [id] { return AppManager::profile->GetLevelScore(id); },
            .GetHighscore = [id] { return AppManager::profile->GetLevelHighscore(id); },
            .IsNewHighscore = [id] { return AppManager::profile->GetLevelIsNewHighscore(id); },
            .stars = AppManager::profile->GetLevelStars(id),
            .onScoresCountingStart = std::move(onScoresCountingStart)};
}

class GameLevelUI : public GameLevelUIBase {
    GameLevelController& Level() const { return dynamic_cast<GameLevelController&>(*level); }

    // Until the goal has been shown, the HUD has only the button to which its picture flies.
    Routine GreetingAnimationCoroutine() override {
        if (level->IsComplete()) co_return;
        SetHudFilter(HudViewId::Quests);
        co_await NextFrame();
        if (level->IsComplete()) co_return;
        const QuestHUDView* questsView = QuestHUDView::Current();
        auto closed = Show<LevelGoalDialog>(
            {level->Goal(), questsView ? questsView->GetGoalButtonViewEffect().EffectObject() : nullptr});
        SetHudFilter(HUD_FILTER);
        co_await closed;
        Level().BeginPlay();
    }

    Routine LevelEndingCoroutine() override {
        co_await level->FillEmptyCellsWithRandomStuff();
        co_await WaitForMessages();
        ScoresDialogData scores = ScoresOf(level->Config().id, [this] { FreezeWorld(); });
        scores.missed = Level().MissedQuests();
        co_await Show<ScoresDialog>(std::move(scores));
        const auto chosen = co_await Show<App::ChooseRewardsDialog>(Level().OfferRewards());
        Level().Finish(chosen.value_or(App::SharedRewards()));
    }
};

class GameTutorialLevelUI : public GameLevelUIBase {
    Routine GreetingAnimationCoroutine() override {
        SetHudFilter(HUD_FILTER);
        co_return;
    }

    Routine LevelEndingCoroutine() override {
        const GameLevelConfig& config = level->Config();
        co_await NextFrame();
        co_await WaitForMessages();
        ScoresDialogData scores = ScoresOf(config.id, [this] { FreezeWorld(); });
        scores.levelsBeforeGarden = -config.index - 1;
        scores.coinsForLevelQuantity = config.coinsForLevelQuantity;
        scores.gemsForLevelQuantity = config.gemsForLevelQuantity;
        co_await Show<ScoresDialogTutorial>(std::move(scores));
        level->ExitLevel();
    }
};

// The island's quest button goes when there are no quests left.
class EventLocationUI : public UI::BaseGameUI {
    void OnCreated() override {
        BaseGameUI::OnCreated();
        untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](GameStageController& stage) {
            untilDestroyed +=
                stage.quests->QuestChainCompleteEvent.Subscribe([this](auto&) { UpdateQuestsHudVisibility(); });
            UpdateQuestsHudVisibility();
        });
    }

    void UpdateQuestsHudVisibility() {
        const bool done = GameQuestController::Current()->GetAllChainsAreComplete();
        const HudViewId hidden = HudViewId::Statistics | HudViewId::CurrencyEnergy;
        hud->SetFilter(~(done ? hidden | HudViewId::Quests : hidden), GameStageController::current);
    }
};

}  // namespace

COMPONENT(GameLevelUI)
COMPONENT(GameTutorialLevelUI)
COMPONENT(EventLocationUI)

void GameLevelUIBase::OnCreated() {
    BaseGameUI::OnCreated();
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](auto&) { OnLevelEnter(); });
    untilDestroyed += GameStageController::WorldExitEvent.Subscribe([this](auto&) { OnLevelExit(); });
}

void GameLevelUIBase::OnLevelEnter() {
    level = GameLevelControllerBase::CurrentLevel();
    if (!level) return;
    whileInLevel += level->ExitRequestedEvent.Subscribe([this] { ShowExitDialog(); });
    whileInLevel += level->CellFilledEvent.Subscribe([this] { PlayItemSpawnSfxAlternately(); });
    whileInLevel += level->EndingEvent.Subscribe([this] {
        // The last move may finish behind it, and a won level is not given up.
        if (auto* exit = AppManager::dialogManager->FindDialog<LevelExitDialog>()) exit->Hide();
        SetHudFilter(ENDING_SCREEN_HUD_FILTER);
        StartRoutine(LevelEndingCoroutine());
    });
    greeting = StartRoutine(GreetingAnimationCoroutine());
}

void GameLevelUIBase::OnLevelExit() {
    whileInLevel.Clear();
    StopRoutines();
    if (openDialog) openDialog->Hide();
    timeLock.End();
}

void GameLevelUIBase::ShowExitDialog() {
    AppManager::dialogManager->ShowDialog<LevelExitDialog>({&level->Config()}, UI::Above);
}

Routine GameLevelUIBase::WaitForMessages() {
    return GameYield::WaitFor([this] { return !IsMessageShown(); });
}

void GameLevelUIBase::FreezeWorld() { timeLock = App::GameTime::HoldTimeLock(this); }

void GameLevelUIBase::PlayItemSpawnSfxAlternately() {
    const bool first = std::exchange(startFromFirstSound, !startFromFirstSound);
    SoundManager::playSfx(first ? Sfx::sfx_lvlItems_spawn_1 : Sfx::sfx_lvlItems_spawn_2);
}

}  // namespace Game
