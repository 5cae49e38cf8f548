#pragma once

#include "app/AppManager.h"
#include "game/core/GameContentLayer.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "game/stage/WorldPersistenceController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "scenarios/GameScenario.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Player.h"
#include "tests/player/skills/LevelSkills.h"
#include "tests/player/skills/TutorialSkills.h"
#include "tests/support/GameTest.h"
#include "ui/dialogs/DialogManager.h"

// The real game with its shipped lessons, which the test player follows.
struct LessonTest : GameTest {
    LessonTest() {
        options.config = R"({"tutorial": true})";
        options.seed = 1;
    }

    // Starts the game unless it runs. It draws nothing, not even the blur behind the letter.
    void Begin() {
        if (driver) return;
        Start();
        if (now.IsSet()) clocks.unixTime = now;
        App::AppManager::dialogManager->takesPictures = false;
        if (!restarts) SaveOnlyOnLeaving();
        Play(setUp);
        Play("start");
    }
    void Restart(int secondsLater = 0) {
        ASSERT_TRUE(restarts);
        Play("frames 3");
        now = clocks.unixTime + secondsLater * 1000;
        Kill();
        Begin();
    }

    void PlayUntil(std::string_view goal, const std::function<bool()>& isReached, double mostSeconds = 900) {
        Begin();
        Player player(*driver, ++sittings + *options.seed * 1000);
        player.dozes = true;
        player.Memory<LessonWish>().learns = true;
        if (App::AppManager::profile->LevelsProgress() == 0) player.Memory<LevelWish>().id = "level_1";
        player.PlayUntil(
            goal,
            [&] {
                while (player.Whim() < wildness) Fumble(player);
                return Game::GameStageController::IsWorldActive() && isReached();
            },
            mostSeconds);
    }
    void Finish(std::string lesson) {
        PlayUntil(lesson, [&] { return IsComplete(lesson); });
    }
    // A power cut soon after each step that takes time has begun.
    void FinishWithRestarts(std::string lesson) {
        for (Begin(); !IsComplete(lesson); Restart())
            PlayUntil(lesson, [&, before = StepOf(lesson)] { return StepOf(lesson) > before; });
    }

    static const App::GameScenario* Find(std::string_view lesson) {
        const App::GameScenario* scenario = World().gameScenarioController->TryGetScenario(lesson);
        return scenario ? scenario : App::AppManager::scenarios->TryGetStaticScenario(lesson);
    }
    static bool IsComplete(std::string_view lesson) { return Find(lesson) && Find(lesson)->IsComplete(); }
    static int StepOf(std::string_view lesson) { return Find(lesson) ? Find(lesson)->FinishedSteps() : -1; }
    static int Count(Game::EntityType type) { return World().contentLayer->EntitiesCount(type); }
    static bool IsPointedAt(Game::EntityType type) {
        return std::ranges::count(World().arrowsController->GetLockedEntities(), type, &Game::GameEntity::Type) > 0;
    }

    std::string setUp;      // commands for the driver before each start
    bool restarts = false;  // without it the world is saved only when it is left, which spares a quarter of the time
    float wildness = 0;

private:
    void SaveOnlyOnLeaving() {
        using Game::GameStageController;
        stages.Clear();
        stages += GameStageController::WorldEnterEvent.Subscribe(
            [](GameStageController& stage) { stage.persistence->SetSavingMask(Game::SaveRequestType::Nothing); });
        stages += GameStageController::WorldExitEvent.Subscribe(
            [](GameStageController& stage) { stage.persistence->Save(Game::SaveRequestType::Nothing); });
    }

    int sittings = 0;
    UnixMoment now;  // of the next start
    Subscriptions stages;
};
