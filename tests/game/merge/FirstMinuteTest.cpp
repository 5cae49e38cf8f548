#include <gmock/gmock.h>

#include <fstream>

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/marks/MergePhantomAnimator.h"
#include "tests/support/GameTest.h"

using namespace Game;
using testing::Contains;
using testing::HasSubstr;

using Merging = GameTest;

const std::string eggsInARow = "start; look -2 -2 4.5; remove -2 -2; spawn Keeper_1_0 -2 0; wait 1";

TEST_F(Merging, TheFirstMinuteIsTheSameOnEveryRun) {
    std::ifstream file(ProjectFolder() / "tests/scripts/first-minute.txt");
    const std::string script(std::istreambuf_iterator<char>(file), {});
    const Lines first = Play(script);
    EXPECT_THAT(first, Contains(HasSubstr(" merge {")).Times(testing::Ge(5)));
    EXPECT_THAT(first, Contains(HasSubstr("\"healed\":true")).Times(testing::Ge(5)));
    EXPECT_THAT(first, Contains(HasSubstr("MistGazebo_01 opened")));

    Quit();
    const TempFolder secondPlayer;
    options.data = secondPlayer.path;
    EXPECT_EQ(Play(script), first);
}

TEST_F(Merging, ThePlayersSettingsDecideWhatIsReady) {
    Play(eggsInARow);
    App::SettingsManager& settings = *App::AppManager::settingsManager;
    settings.UpdateBoolButtonState(App::SettingType::OverlapOnlyMerge, true);
    EXPECT_EQ(Play("carry -5 -1 -4 0; wait 0.5; hand").back(), "group of 3");
    Play("drop; wait 0.5");

    settings.UpdateBoolButtonState(App::SettingType::PreferMergeFive, true);
    EXPECT_EQ(Play("carry -3 0 -2 0; wait 0.5; hand").back(), "group of 3");
    settings.UpdateBoolButtonState(App::SettingType::PreferMergeFive, false);
    EXPECT_EQ(Play("carry -2 0 -1 0; wait 0.5; hand").back(), "group of 3, ready to merge");

    EXPECT_EQ(Play("drop; wait 1; count Keeper_1_1"), Lines{"1"});
    EXPECT_NE(GameManager::current->contentLayer->GetEntities(EntityType("Keeper_1_1")).at(0)->metaData->name, "");
}

TEST_F(Merging, ThreeEggsSayWhyTheyWaitForFive) {
    Play(eggsInARow);
    App::AppManager::settingsManager->UpdateBoolButtonState(App::SettingType::PreferMergeFive, true);
    EXPECT_THAT(Play("carry -3 0 -2 0; drop; wait 0.5; labels"), Contains("Only fives merge (Settings)"));
}

TEST_F(Merging, WhoMergesOnlyByDroppingOnTopStillWakesSleepersFromBeside) {
    for (const char* way : {"-2 -3", "-2 -3 -1 -3"}) {
        const TempFolder player;
        options.data = player.path;
        Play("start; spawn Keeper_2_0 -2 0; wait 1");
        App::AppManager::settingsManager->UpdateBoolButtonState(App::SettingType::OverlapOnlyMerge, true);
        EXPECT_EQ(Play(fmt::format("carry -2 0 {}; wait 0.5; drop; wait 2; count Keeper_2_1", way)).back(), "1") << way;
        Quit();
    }
}

TEST_F(Merging, PhantomsShowWhatAGroupLacksUntilThePlayerDrags) {
    Play(eggsInARow);
    const auto phantoms = [] {
        return std::ranges::count_if(Frame::Current().Root().GetInTree<MergePhantomFx>(),
                                     [](auto* fx) { return fx->Object().IsActive(); });
    };
    const MergePhantomAnimator complete(*GameManager::current, "Keeper_1_0");
    EXPECT_EQ(phantoms(), 0);
    const MergePhantomAnimator seeds(*GameManager::current, "HealPlant_0");
    EXPECT_EQ(phantoms(), 1);
    Play("carry 0 0 -1 -2");
    EXPECT_EQ(phantoms(), 0);
    Play("drop");
    EXPECT_EQ(phantoms(), 1);
}

TEST_F(Merging, AGameClosedInTheMiddleOfAMergeLeavesNothingHiddenUnderItsLike) {
    Play(eggsInARow + "; carry -3 0 -1 0; wait 0.5; drop; frames 3");
    const auto eggs = [] { return GameManager::current->gameFieldController->In({-1, 0, 0}).size(); };
    ASSERT_EQ(eggs(), 2);
    Quit();
    Play("start; wait 2");
    EXPECT_EQ(eggs(), 1);
}
