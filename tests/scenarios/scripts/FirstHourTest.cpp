#include "app/AppManager.h"
#include "app/profile/ProfileManager.h"
#include "economy/market/MarketManager.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/land/TerritoryKeyController.h"
#include "game/worlds/GameStageController.h"
#include "scenarios/GameScenario.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "scenarios/scripts/TutorialSets.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/LevelSkills.h"
#include "tests/player/Player.h"
#include "tests/player/TutorialSkills.h"
#include "tests/support/GameTest.h"
#include "ui/hud/BaseGameUI.h"

using namespace App;
using namespace Game;

namespace {

struct FirstHourTest : GameTest {
    FirstHourTest() { options.config = R"({"tutorial": true})"; }

    void PlayUntil(std::string_view goal, const std::function<bool()>& isReached, double mostSeconds = 600) {
        Play("start");
        Player player(*driver, ++sittings + options.seed.value_or(0) * 1000);
        player.Memory<LessonWish>().learns = true;
        if (AppManager::profile->LevelsProgress() == 0) player.Memory<LevelWish>().id = "level_1";
        player.PlayUntil(
            goal,
            [&] {
                while (player.Whim() < wildness) Fumble(player);
                return GameStageController::IsWorldActive() && isReached();
            },
            mostSeconds);
    }
    void Finish(std::string lesson) {
        PlayUntil(lesson, [&] { return IsComplete(lesson); });
    }

    static bool IsComplete(std::string_view lesson) {
        return World().gameScenarioController->IsScenarioComplete(lesson) ||
               AppManager::scenarios->IsStaticScenarioComplete(lesson);
    }
    static int StepOf(std::string_view lesson) {
        const GameScenario* scenario = World().gameScenarioController->TryGetScenario(lesson);
        if (!scenario) scenario = AppManager::scenarios->TryGetStaticScenario(lesson);
        return scenario ? scenario->FinishedSteps() : -1;
    }

    // A power cut soon after each step that takes time has begun.
    void FinishWithRestarts(std::string lesson) {
        for (Play("start"); !IsComplete(lesson); Play("start")) {
            PlayUntil(lesson, [&, before = StepOf(lesson)] { return StepOf(lesson) > before; });
            Play("frames 3");
            Kill();
        }
    }

    float wildness = 0;
    int sittings = 0;
};

TEST_F(FirstHourTest, TheLetterComesAgainUntilItIsReadAndTheBackKeyReadsIt) {
    EXPECT_EQ(Play("start; wait 2; dialogs"), Lines{"IntroLetterDialog"});
    Kill();
    EXPECT_EQ(Play("start; wait 2; key Escape; wait 0.3; key Escape; wait 1; key Escape; wait 1.2; dialogs"),
              Lines{"IntroLetterDialog"});
    EXPECT_EQ(Play("key Escape; wait 4.6; dialogs"), Lines{""});
    Kill();
    EXPECT_EQ(Play("start; wait 0.2; dialogs"), Lines{""});
}

TEST_F(FirstHourTest, ANewPlayerIsLedUntilTheGazeboStandsAndTheFirstLevelIsWon) {
    for (const char* lesson : {"Garden_1", "MarketTutorial_2", "DragonBookTutorial", "QuestTutorial",
                               "RestoreGazeboTutorial", "UnlockLevelsTutorial", "RewardOrbTutorial"})
        Finish(lesson);
    PlayUntil("the gazebo stands",
              [] { return World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo")->revived; });
    PlayUntil("its keeper has spoken", [] { return StepOf("KoReviveTutorial") >= 2; });

    EXPECT_EQ(AppManager::profile->LevelsProgress(), 1);
    EXPECT_FALSE(GameStageController::CurrentCamera()->IsLocked());
    for (const BaseGameController* controller : World().Controllers())
        EXPECT_TRUE(controller->IsActive()) << typeid(*controller).name();
    using enum UI::HudViewId;
    EXPECT_TRUE(UI::BaseGameUI::Current()->hud->IsVisible(Market | DragonBook | Quests | LevelStartBtn | InfoPanel |
                                                          CurrencyGems));
}

TEST_F(FirstHourTest, TheIntroductionSurvivesARestartAtEveryStep) {
    FinishWithRestarts("Garden_1");
    EXPECT_EQ(EntityMetaDataController::GetName(*World().contentLayer->GetEntities("Keeper_1_1").at(0)), "Tavi");
}

TEST_F(FirstHourTest, TheLessonsOnMarketBookAndLevelsSurviveARestartAtEveryStep) {
    Finish("Garden_1");
    FinishWithRestarts("MarketTutorial_2");
    EXPECT_EQ(World().contentLayer->GetEntities("Keeper_1_1").size(), 2u);
    EXPECT_EQ(World().contentLayer->GetEntities("Keeper_2_1").size(), 2u);
    EXPECT_FALSE(AppManager::marketManager->tutorialSettings ||
                 AppManager::marketManager->filters.Contains("MarketTutorial_2"));
    FinishWithRestarts("DragonBookTutorial");
    FinishWithRestarts("UnlockLevelsTutorial");
}

TEST_F(FirstHourTest, AnUprightScreenShowsWhatTheArrowsPointAt) {
    Play("start; screen 900 1600");
    Finish("Garden_1");
}

struct WildPlayerTest : FirstHourTest, testing::WithParamInterface<int> {};

TEST_P(WildPlayerTest, GetsThroughTheFirstLessonsToo) {
    options.seed = GetParam();
    wildness = 0.7f;
    Finish("Garden_1");
    Finish("MarketTutorial_2");
}

INSTANTIATE_TEST_SUITE_P(Seeds, WildPlayerTest, testing::Range(1, 4));

struct OtherSetsTest : FirstHourTest, testing::WithParamInterface<std::string_view> {};

TEST_P(OtherSetsTest, TheirGardenIntroductionCanBePlayedToItsEnd) {
    Play(fmt::format("tutorial-set {}; start", GetParam()));
    // These players come with a keeper from their levels.
    if (GetParam().starts_with("levels_before_garden"))
        Play("sweep Keeper_1_0; spawn Keeper_1_1 -2 0; spawn HealItem_0 -2 -1; garden");
    Finish("Garden_1");
}

INSTANTIATE_TEST_SUITE_P(Sets, OtherSetsTest,
                         testing::ValuesIn(TutorialSetNames().begin(), TutorialSetNames().end() - 1),
                         [](const auto& set) { return std::string(set.param); });

}  // namespace
