#include "app/AppManager.h"

#include <latch>

#include <malloc.h>

#include "app/NativeFeaturesManager.h"
#include "app/ScreenlockManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "devtools/panels/DebugWindows.h"
#include "engine/core/Task.h"
#include "engine/device/Encoding.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "services/analytics/AnalyticsManager.h"
#include "tests/support/GameTest.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

using namespace App;
using testing::ElementsAre;

namespace {

using Application = GameTest;

std::int64_t BytesInUse() {
#if __has_feature(address_sanitizer)
    return __sanitizer_get_current_allocated_bytes();
#else
    return mallinfo2().uordblks;
#endif
}

TEST_F(Application, ANewPlayerBeginsInTheGardenOrInTheStartLevel) {
    EXPECT_THAT(Play("stage"), ElementsAre("Garden Garden"));
    EXPECT_FALSE(AppManager::profile->FirstLaunch());
    EXPECT_TRUE(AppManager::profile->GetFirstLaunchTimestamp().IsSet());

    const auto startWithLevel = [&] {
        Start();
        AppManager::configManager->appConfig.startLevel = "before_garden_level_6";
    };
    startWithLevel();
    EXPECT_THAT(Play("stage"), ElementsAre("Garden Garden"));

    options.config = R"({"savingEnabled":false})";
    startWithLevel();
    EXPECT_THAT(Play("stage; leave; stage"), ElementsAre("TutorialLevel before_garden_level_6", "Garden Garden"));
}

TEST_F(Application, TheFirstStageMayLeadOnAtOnce) {
    Subscription once = Game::GameStageController::WorldEnterEvent.Subscribe([&](auto&) {
        once.End();
        AppManager::instance->LoadLevel(*AppManager::instance->GetLevel(1));
    });
    EXPECT_THAT(Play("stage; wait 1"), ElementsAre("Level level_1"));
    EXPECT_FALSE(AppManager::instance->Object().FindChild("Preloader")->IsActive());
}

TEST_F(Application, ASecondRootGoesWithoutATrace) {
    Play("start");
    const AppManager* first = AppManager::instance;
    const auto modules = AppManager::modules;
    Template::Get("Start").Instantiate(Frame::Current().Root());
    Play("frames 2");
    EXPECT_EQ(AppManager::instance, first);
    EXPECT_EQ(AppManager::modules, modules);
    EXPECT_THAT(Play("garden; stage"), ElementsAre("Garden Garden"));
}

TEST_F(Application, AKilledLevelGoesOnAndALeftOneBeginsAnew) {
    const Lines designed = Play("level 1; fingerprint");
    const Lines played = Play("bustle 3; frames 2; fingerprint");
    Kill();
    EXPECT_THAT(Play("stage; fingerprint"), ElementsAre("Level level_1", played.back()));

    EXPECT_THAT(Play("leave; stage"), ElementsAre("Garden Garden"));
    EXPECT_EQ(AppManager::instance->lastLevelType, Game::GameLevelType::Level);
    EXPECT_EQ(Play("level 1; fingerprint"), designed);
    Kill();  // before the new run was ever saved
    EXPECT_EQ(Play("fingerprint"), designed);
}

TEST_F(Application, ComesBackToTheSceneThatWasLeft) {
    const auto afterKill = [&](std::string_view script) {
        const Lines before = Play(script);
        Play("frames 1");
        Kill();
        return before.back() + " / " + Play("stage").back();
    };
    EXPECT_EQ(afterKill("island; stage"),
              "EventLocation event_location_october / EventLocation event_location_october");
    // The map locks this one, as when others were added before it.
    EXPECT_EQ(afterKill("leave; level 2; stage"), "Level level_2 / Level level_2");
    EXPECT_EQ(afterKill("leave; level before_garden_level_5; stage; win"),
              "TutorialLevel before_garden_level_5 / TutorialLevel before_garden_level_6");

    AppManager::profile->SetLevelsProgress(20);
    EXPECT_EQ(afterKill("leave; level time_level_1; stage"), "TimeLevel time_level_1 / TimeLevel time_level_1");
    EXPECT_EQ(afterKill("win; win; win; level time_level_1; stage"), "Level time_level_1 / Level time_level_1");
}

TEST_F(Application, AnUnfinishedLevelThatTheContentLacksKeepsNoOtherFromBeingResumed) {
    Play("start");
    AppManager::profile->UpdateLevelIsInProgress("level_of_other_content", true);
    Play("level 1; frames 1");
    Kill();
    EXPECT_THAT(Play("stage"), ElementsAre("Level level_1"));
    EXPECT_TRUE(AppManager::profile->GetLevelIsInProgress("level_of_other_content"));
}

TEST_F(Application, OnlyNumberedLevelsAreProgressAndLessonsFollowEachOther) {
    Play("level 5; win; level 3; win; level time_level_4; win; level before_garden_level_1; win");
    EXPECT_EQ(AppManager::instance->LevelsProgress(), 5);
    EXPECT_THAT(Play("leave; stage"), ElementsAre("TutorialLevel before_garden_level_2"));

    AppManager::profile->SetLevelsProgress(1000);
    EXPECT_EQ(AppManager::instance->LevelsProgress(), ResourcesProvider::LevelFactory->NumLevels() - 1);
}

TEST_F(Application, TheScreenIsBlackUntilTheNextStageRunsAndNobodyElseHoldsIt) {
    Play("start");
    SceneObject& overlay = *AppManager::screenlocker->Object().FindChild("black/overlay");
    const auto isBlack = [&] { return overlay.IsActive() && overlay.Get<CanvasGroup>()->blocksPointer; };
    AppManager::instance->LoadGarden();
    AppManager::instance->LoadLevel(*AppManager::instance->GetLevel(1));
    EXPECT_TRUE(isBlack());
    EXPECT_THAT(Play("stage"), ElementsAre("Level level_1"));
    EXPECT_FALSE(isBlack());

    AppManager::screenlocker->AddProcess(this, ScreenLockType::black);
    AppManager::screenlocker->AddProcess(this, ScreenLockType::dark);
    Play("leave");
    EXPECT_TRUE(isBlack());
    AppManager::screenlocker->RemoveProcess(this);
    EXPECT_FALSE(isBlack() || AppManager::screenlocker->IsLocked(ScreenLockType::dark));
    Play("wait 0.5");
    EXPECT_FALSE(overlay.IsActive()) << "it has cleared away";
}

TEST_F(Application, TheBackKeyGoesToWhoCameLast) {
    Lines asked;
    const auto listen = [&](std::string name, bool reacts) {
        return AppManager::nativeFeatures->BackButton().PressEvent.Subscribe([&asked, name, reacts] {
            asked.push_back(name);
            return reacts;
        });
    };
    const auto press = [&] {
        Input::Current().PressKey(Key::Escape);
        Input::Current().ReleaseKey(Key::Escape);
        Play("frames 2");
        return std::exchange(asked, {});
    };
    Start();
    const Subscription belowTheStage = listen("below", true);
    Play("start");
    Subscription dialog = listen("dialog", true);
    const Subscription tooltip = listen("tooltip", false);
    EXPECT_THAT(press(), ElementsAre("tooltip", "dialog"));
    {
        const Contribution screen = AppManager::screenlocker->Hold(this, ScreenLockType::transparent);
        EXPECT_THAT(press(), ElementsAre());
    }
    dialog.End();
    EXPECT_THAT(press(), ElementsAre("tooltip"));
}

struct Visits : GameTest {
    // Each of the worker's two threads keeps its tables for packing from its first save on.
    Visits() {
        std::latch both(2);
        const auto pack = [&both] {
            both.arrive_and_wait();
            GZip::Zip("");
        };
        const Task<> first = RunOnWorker(pack), second = RunOnWorker(pack);
        first.Wait();
        second.Wait();
    }

    // The least memory that was in use after any of them.
    std::int64_t Visit(int times) {
        std::int64_t least = INT64_MAX;
        for (; times > 0; --times) {
            Play("level 1; leave; frames 1");
            log.TakeInfos();
            least = std::min(least, BytesInUse());
        }
        return least;
    }
};

// Memory rises and falls while analytics fills one package after the other, so its low points are compared.
TEST_F(Visits, FiftyToAnEmptyLevelLeaveNothingBehind) {
    Play("start; wait 1");
    ResourcesProvider::LevelFactory->Garden().SetWorld({});
    AppManager::instance->GetLevel(1)->SetWorld({});
    AppManager::instance->LoadGarden();
    AppManager::CurrentStage()->persistence->RemoveSave();
    Visit(1);
    const int objects = Referable::LiveCount();
    const std::int64_t before = Visit(24);
    EXPECT_LT(Visit(25) - before, 25'000);
    EXPECT_EQ(Referable::LiveCount(), objects);
}

// Full worlds take long to build. Without the rise and fall of analytics, a few visits tell as much as many.
TEST_F(Visits, BetweenFullWorldsLeaveNothingBehind) {
    Play("start");
    AppManager::analytics->Object().Get<Orvalib::OrvaneAnalyticsService>()->Destroy();
    App::LogConsole::instance->SetEnabled(false);  // it keeps the latest lines of the log
    Visit(1);
    const std::int64_t before = Visit(1);
    const int objects = Referable::LiveCount();
    Visit(1);
    EXPECT_LT(Visit(1) - before, 1000);
    EXPECT_EQ(Referable::LiveCount(), objects);
}

}  // namespace
