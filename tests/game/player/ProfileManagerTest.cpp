#include "game/player/ProfileManager.h"

#include <ctime>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "framework/server/BackendServer.h"
#include "framework/utils/TimeTools.h"
#include "game/designs/LevelFactory.h"
#include "game/player/DataVersionManager.h"
#include "game/player/NeverAskModule.h"
#include "tests/support/DeviceTest.h"
#include "tests/support/GameTest.h"

using namespace App;
using namespace Orvalib::TimeTools;
using testing::ElementsAre;
using Source = ProfileManager::RewardSource;

namespace {

struct ProfileTest : DeviceTest {
    ProfileTest() { NextSession(Frame::virtualStart.value); }
    ~ProfileTest() override {
        AppManager::configManager = nullptr;
        AppManager::connection = nullptr;
    }

    void NextSession(std::int64_t time, int offsetMinutes = 0) {
        Restart();
        clocks.unixTime = {time};
        SceneObject& object = frame->Root().AddChild("profile");
        AppManager::configManager = &object.Add<AppConfigManager>();
        AppManager::configManager->appConfig.gameDayStartOffsetMinutes = offsetMinutes;
        AppManager::connection = &object.Add<Orvalib::BackendServer>();
        profile = &object.Add<ProfileManager>();
        profile->Prepare();
        profile->StartRoutine(profile->Init());
        Step();
    }
    void NextSession() { NextSession(Now().value); }

    ProfileManager* profile = nullptr;
};

TEST_F(ProfileTest, ReadsAndWritesEveryMemberOfItsSavedForm) {
    const std::string saved =
        R"({"firstLaunchTimestamp":1,"sessionNumber":2,"storages":{"Coin":{"expanders":{"chest":5},"maxAmount":25,)"
        R"("baseSize":20,"amount":3,"type":"Coin","AmountToFillUp":22}},"LevelsProgress":4,)"
        R"("levelRewards":{"keys":[{"typeId":"Egg"}],"values":[2]},"extraLevelRewards":{"keys":[],"values":[]},)"
        R"("locationEventRewards":{"keys":[],"values":[]},"userId":null,"score":5,"gdprAccepted":true,)"
        R"("gdprAcceptedTimestamp":6,"gdprUpdatedTimestamp":7,"nextEnergyUpdateTimestamp":8,"isNew":false,)"
        R"("sawControlsSettings":true,"levelsMetaData":{"one":{"score":1,"highscore":2,)"
        R"("stars":{"stars":1,"highscoreStars":3},"isInProgress":true,"winsCount":3,"stageWinsCount":1,)"
        R"("levelPlayedCount":4,"wasFreeTimeTaken":true}},"questsDone":9,"productRaisedPrices":{"priceMap":{"a":1.50}},)"
        R"("openedMarketProducts":["b"],"purchaseCheques":[{"cost":0.99,"purchaseTime":10}],"lastLaunchTimestamp":11,)"
        R"("gameDay":12,"appRater":{"ratedInStore":true,"skipCount":1,"nextShowTimestamp":13,"shown":true},)"
        R"("isFirstLaunchOnCurrentVersion":true,"checkedProductIds":["c"],"newAprilBalance":true})";
    Profile read;
    ReadJson(read, saved, "profile");
    EXPECT_EQ(WriteJson(read), saved);
}

TEST_F(ProfileTest, GameDaysAreLocalDaysWithASession) {
    const char* zone = std::getenv("TZ");
    const ScopeExit restore([before = zone ? std::optional<std::string>(zone) : std::nullopt] {
        before ? setenv("TZ", before->c_str(), true) : unsetenv("TZ");
        tzset();
    });
    setenv("TZ", "EAST-3", true);
    tzset();
    EXPECT_EQ(profile->GameDay(), 1);

    std::int64_t midnight = Frame::virtualStart.value + 9 * HOUR;
    for (const auto& [offset, days] : {std::pair(0, 2), {30, 1}}) {
        const int before = profile->GameDay();
        midnight += 7 * DAY;
        NextSession(midnight - 10 * MINUTE, offset);
        NextSession(midnight + 10 * MINUTE, offset);
        EXPECT_EQ(profile->GameDay(), before + days);
    }
    EXPECT_EQ(profile->SessionNumber(), 5);
}

TEST_F(ProfileTest, CurrenciesAndWaitingRewardsSaveThemselvesAlsoAfterAReset) {
    profile->UpdateScore(5);
    profile->Reset();
    Step();
    profile->CurrenciesState().Require("Coin")->Write()->amount = 3;
    NextSession();
    profile->AddRewardEntity("Egg", 2, Source::LevelExtra);
    NextSession();
    EXPECT_EQ(profile->Score(), 0);
    EXPECT_EQ(profile->CurrenciesState().Require("Coin")->Read().amount, 3);
    EXPECT_THAT(profile->GetRewards(Source::LevelExtra), ElementsAre("Egg", "Egg"));

    const auto placed = profile->GetRewardsListBySource(Source::LevelExtra);
    profile->RemoveRewardEntities(placed, Source::LevelExtra);
    EXPECT_FALSE(profile->HasExtraRewards());
}

TEST_F(ProfileTest, ALevelRemembersItsBestAndItsAttempts) {
    EXPECT_EQ(profile->GetLevelStars("one"), LevelStars::NoStars);
    for (const auto& [score, best, isNew] :
         {std::tuple(50, 50, true), {40, 50, false}, {60, 60, true}, {60, 60, true}}) {
        profile->UpdateLevelScore("one", score);
        profile->IncreaseLevelAttempt("one");
        EXPECT_EQ(profile->GetLevelHighscore("one"), best);
        EXPECT_EQ(profile->GetLevelIsNewHighscore("one"), isNew);
    }
    EXPECT_EQ(profile->GetLevelAttempts("one"), 4);
    EXPECT_EQ(profile->GetLevelHighscoreStars("one"), LevelStars::NoStars) << "it was not won yet";

    for (const LevelStars stars : {LevelStars::Star2, LevelStars::Star1}) profile->UpdateLevelStars("one", stars);
    for (const char* level : {"two", "one"}) profile->UpdateLevelIsInProgress(level, true);
    NextSession();
    EXPECT_EQ(profile->GetLevelStars("one"), LevelStars::Star1);
    EXPECT_EQ(profile->GetLevelHighscoreStars("one"), LevelStars::Star2);
    EXPECT_FALSE(profile->GetLevelIsNewHighscore("one"));
    EXPECT_TRUE(profile->GetLevelIsInProgress("one"));
}

TEST_F(ProfileTest, ALevelFromBeforeThereWereStarsHasThemAllButForTheRating) {
    Profile old;
    old.levelsMetaData["one"].stars.reset();
    Orvalib::PersistenceManager::Save(old, {"profile"}, true);
    NextSession();
    EXPECT_EQ(profile->GetLevelHighscoreStars("one"), LevelStars::All);
    EXPECT_EQ(profile->GetLevelHighscoreStarsForAppRater("one"), LevelStars::NoStars);
}

TEST_F(ProfileTest, ALevelThatOnlyRacesWereWonInHasNoRecordFromAnEarlierVersion) {
    Profile old;
    old.levelsMetaData["races"] = {.score = 60, .highscore = 180, .stageWinsCount = 3};
    old.levelsMetaData["won since"] = {.score = 60, .highscore = 180, .winsCount = 1, .stageWinsCount = 3};
    old.levelsMetaData["level"] = {.score = 60, .highscore = 180};
    Orvalib::PersistenceManager::Save(old, {"profile"}, true);
    NextSession();
    for (const auto& [level, best] : {std::pair("races", 0), {"won since", 180}, {"level", 180}})
        EXPECT_EQ(profile->GetLevelHighscore(level), best) << level;
}

TEST_F(ProfileTest, TellsByHowMuchProgressChangesAndDropsOldReceipts) {
    std::vector<int> steps;
    const Subscription counting =
        profile->LevelsProgressChangeEvent.Subscribe([&](int step) { steps.push_back(step); });
    for (const int progress : {4, 5}) profile->SetLevelsProgress(progress);
    EXPECT_THAT(steps, ElementsAre(4, 1));

    for (const std::int64_t age : {31 * DAY, 31 * DAY - 1, 3 * DAY}) profile->AddPurchaseCheque({1, Now() - age});
    profile->DeleteOldCheques(30);
    EXPECT_EQ(profile->GetPurchaseCheques().size(), 2u);
}

TEST_F(ProfileTest, NeverAskFlagsSurviveARestart) {
    for (const bool expected : {false, true}) {
        Restart();
        NeverAskModule& flags = frame->Root().AddChild("flags").Add<NeverAskModule>();
        flags.Prepare();
        EXPECT_EQ(flags.GetValue("alert"), expected);
        flags.SetValue("alert", true);
        Step();
    }
}

TEST(DataVersionManager, UpgradesATextStepByStepFromItsVersion) {
    DataVersionManager versions;
    for (const std::uint32_t upTo : {2, 3})
        versions.converters[ShortClassName<int>()].push_back(
            {upTo, [=](std::string text) { return text + std::to_string(upTo); }});
    for (const auto& [version, expected] : {std::pair(1, 923), {2, 93}, {3, 9}})
        EXPECT_EQ(versions.Parse<int>("9", version), expected);
}

using ProfileInGameTest = GameTest;

TEST_F(ProfileInGameTest, ATimeLevelIsThreeRacesAndThenALevelLikeOthers) {
    Start();
    ProfileManager& profile = *AppManager::profile;
    driver->WaitUntil("the profile", [&] { return profile.IsInitialized(); });
    const Game::GameLevelConfig& level = *ResourcesProvider::LevelFactory->TryGetLevel("time_level_1");
    EXPECT_TRUE(profile.IsFirstTimeLevel(level));
    EXPECT_EQ(profile.GetTimeLevelTimer(level.id), 0);

    profile.UpdateLevelScore(level.id, 1);
    for (const float timer : level.timeLevelConfig.timers) {
        EXPECT_EQ(profile.GetTimeLevelTimer(level.id), timer);
        EXPECT_TRUE(profile.GetTimeLevelReward(level.id));
        profile.IncreaseWinsCount(level);
    }
    EXPECT_TRUE(profile.IsTimeLevelStagesCompleted(level.id));
    EXPECT_THROW(profile.GetTimeLevelTimer(level.id), std::invalid_argument);
    EXPECT_THROW(profile.GetTimeLevelReward(level.id), std::invalid_argument);
    profile.IncreaseWinsCount(level);
    EXPECT_EQ(profile.GetLevelWinsCount(level.id), 1);
}

}  // namespace
