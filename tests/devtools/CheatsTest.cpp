/*
 * Drives the developers' menu through its buttons and the managers behind it, and checks what the
 * cheats leave in the game. Play runs script commands and returns the lines they print, so a test
 * opens the menu, clicks, and then reads coins, counts or the labels on show. What one Play
 * changes is still there for the next, so the order matters: a button can be clicked once its menu
 * is open, and an expectation sees what earlier clicks left. The layout of the control panel is
 * tested at the end, without a game.
 */
#include "app/AppManager.h"
#include "app/DebugServerTimeProvider.h"
#include "devtools/cheats/CheatManager.h"
#include "devtools/panels/ControlPanel.h"
#include "devtools/stats/StatisticsStorageManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "engine/data/Text.h"
#include "engine/device/Clipboard.h"
#include "engine/device/Preferences.h"
#include "engine/imgui/ToolWindow.h"
#include "framework/GameConfig.h"
#include "framework/persistence/PersistenceIOManager.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/touch/SelectionController.h"
#include "levels/GameLevelControllers.h"
#include "tests/support/GameTest.h"

using namespace App;
using namespace Game;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;

namespace {

struct Cheats : GameTest {
    // APlayersBuildHasNone still takes this back in its own body, which has to happen before its
    // first Play.
    Cheats() { options.console = true; }

    void OpenMenu() { Play("start; gui-click Dev; gui-click Cheats"); }
    static int Coins() { return AppManager::currency->GetAmount("Coin"); }
    static GameEntity* Selected() { return GameManager::current->selectionController->CurrentTarget(); }
    // The number is the first line that the count command prints; at(0) throws if it printed
    // nothing.
    int Count(EntityType type) { return std::stoi(Play("count " + type.ToString()).at(0)); }
};

TEST_F(Cheats, APlayersBuildHasNone) {
    options.console = false;
    options.config = R"({"android": {"type": "release"}})";
    Play("start");
    const int coins = Coins();

    // These calls go straight to the managers, past the menu, so each manager has to refuse by
    // itself. The amount differs from the present one, or a cheat that worked would not show.
    AppManager::cheatManager->ShowUI();
    AppManager::cheatManager->ProcessCheatAction(CheatDataSetCurrency{"Coin", coins + 5});
    AppManager::statisticsStorageManager->AddStatisticsToStorage("a line");

    EXPECT_FALSE(CheatManager::CanShowUI());
    EXPECT_THAT(Play("gui"), IsEmpty());
    EXPECT_EQ(Coins(), coins);
    EXPECT_EQ(AppManager::statisticsStorageManager->GetCertainAmountOfStatistics(5), "");
    // The addresses are compared: the provider in use must be another object than the debug one.
    EXPECT_NE(&AppManager::timeSyncManager->Provider(), &AppManager::timeSyncManager->DebugProvider());
}

TEST_F(Cheats, TheMenuBeginsAndEndsASale) {
    OpenMenu();
    EXPECT_THAT(Play("gui-choose Sale BundleStone; gui-click Begin; sales"), ElementsAre(StartsWith("BundleStone")));
    EXPECT_THAT(Play("gui-click End; sales"), IsEmpty());
}

TEST_F(Cheats, TheMenuSetsNumbersAndTheSpeed) {
    OpenMenu();
    const int coins = Coins();
    // A word that is no number is refused with an error in the log. A good number changes nothing
    // while it is being typed: the coins move at Set, and +100 then adds to them, 900000 + 100 =
    // 900100.
    Play("gui-type Coin many");
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("not a whole number")));
    Play("gui-type Coin 900000");
    EXPECT_EQ(Coins(), coins);
    Play("gui-click Set; gui-click +100");
    EXPECT_EQ(Coins(), 900100);

    std::vector<double> speeds;
    // The steps are uneven: Slower gives 0.5, Faster gives 1 and then 3, and Slower leads back
    // from 3 to 1.
    for (const std::string button : {"Slower", "Faster", "Faster", "Slower"}) {
        Play("gui-click " + button);
        speeds.push_back(clocks.timeScale);
    }
    EXPECT_THAT(speeds, ElementsAre(0.5, 1, 3, 1));

    EXPECT_THAT(Play("gui"), Contains(StartsWith("Time: ")));
    // Dev stays on show after the hiding, as the one way back into the menu; the row with the time
    // goes too.
    Play(R"(gui-type Day 12; gui-click "Hide cheat buttons")");
    EXPECT_EQ(AppManager::profile->GameDay(), 12);
    EXPECT_THAT(Play("gui"), ElementsAre("Dev"));
}

TEST_F(Cheats, AThingIsSpawnedDuplicatedAndUpgradedUpToTheTopOfItsChain) {
    Play("start");
    const EntityTypeList chain = EntityFactory::Current().TryGetChain("Grass_1")->EntityTypes();
    // The thing one short of the top is used, so that a single upgrade reaches the end. The chain
    // must have two things or more, or the index would wrap around.
    const EntityType top = chain.back(), below = chain[chain.size() - 2];
    const int before = Count(below), topsBefore = Count(top);
    // A saved choice far past the end of the list must not upset the menu. It is stored before the
    // menu opens, so that the menu meets it.
    Preferences::Current().SetInt("CheatDialog_Prefs_SpawnChain", 100000);  // of a catalogue that was longer
    OpenMenu();
    Play(fmt::format("gui-choose Chain Grass; gui-choose Thing {}; gui-click Spawn@2; key Escape; wait 1",
                     below.GUIName()));
    const Entities spawned =
        GameManager::current->contentLayer->GetEntities([&](const GameEntity& each) { return each.Type() == below; });
    // Stopping here also keeps back() from being called on an empty list.
    ASSERT_EQ(spawned.size(), before + 1);

    GameManager::current->selectionController->TrySelect(*spawned.back(), SelectionType::tap);
    // The first Upgrade turns one of the two into the top, and the second finds nothing above it
    // and changes nothing. Of the lower thing there are then before + 1 spawned, + 1 duplicated, -
    // 1 upgraded, which is before + 1 again.
    Play("gui-click Duplicate; gui-click Upgrade; gui-click Upgrade");
    ASSERT_TRUE(Selected());
    EXPECT_EQ(Selected()->Type(), top);
    EXPECT_EQ(Count(below), before + 1);
    // The upgrade had made one more top, and it is the selected thing, so removing it restores the
    // first count.
    Play("gui-click Remove");
    EXPECT_EQ(Count(top), topsBefore);
}

TEST_F(Cheats, TheKeepersAndTheDailyGiftsObey) {
    OpenMenu();
    const auto keepers = [] {
        // Keepers are counted by their category, whatever their type; ssize gives a signed number
        // to compare.
        return std::ssize(GameManager::current->contentLayer->GetEntities(
            [](const GameEntity& each) { return each.description.category == EntityCategory::Creature; }));
    };
    const auto before = keepers();
    Play(R"(gui-click Spawn; gui-click "All sleep"; gui-click "All wake up")");
    EXPECT_EQ(keepers(), before + 1);

    // Three gifts are set as taken, so the claim makes it the fourth day.
    Play(R"(gui-type "Gifts taken" 3; gui-click "After the full wait"; gui-click Claim)");  // the cheat does not wait
    EXPECT_EQ(AppManager::dailyRewardsManager->DaysPassed(), 4);
}

TEST_F(Cheats, AResetMakesANewPlayerAndAnArchiveBringsTheOldOneBack) {
    Play("start");
    const int startCoins = Coins(), startThings = Count("Flowerbed_4");
    RunCheat(CheatDataSetCurrency{"Coin", 777});
    // The archive is kept after the coins and the flowerbed have changed, so it holds 777 coins
    // and one flowerbed more than a new player has.
    Play(R"(spawn Flowerbed_4 0 0; gui-click Dev; gui-click Saves; gui-click "Keep an archive"; gui-click Cheats)");

    // FPS is clicked before the reset, because the reset has to clear the preferences as well as
    // the progress.
    Play(R"(gui-click FPS; gui-click "Reset progress"; gui-click Confirm; start)");
    EXPECT_EQ(Coins(), startCoins);
    EXPECT_EQ(Count("Flowerbed_4"), startThings);
    EXPECT_FALSE(Preferences::Current().HasKey("__Stats_Prefs_FPS"));

    const auto archives = Orvalib::PersistenceIOManager::GetAvailablePersistenceArchives();
    // The archive must have outlived the reset. Its file name without the extension is also the
    // label of its button in the menu.
    ASSERT_EQ(archives.size(), 1);
    Play(fmt::format(R"(gui-click Dev; gui-click Saves; gui-click {}; gui-click "Restart now"; start)",
                     archives[0].stem().string()));
    EXPECT_EQ(Coins(), 777);
    EXPECT_EQ(Count("Flowerbed_4"), startThings + 1);
}

TEST_F(Cheats, TheDebugClockAndTheLastFiftyStatisticsOutliveARestart) {
    OpenMenu();
    Play(R"(gui-click "Use system time"; gui-click "Ignore lost sync")");
    AppManager::statisticsStorageManager->SetTitles("titles");
    for (int line = 1; line <= 51; ++line)
        AppManager::statisticsStorageManager->AddStatisticsToStorage(std::to_string(line));

    Start();
    OpenMenu();
    // The choice of the system's time was made before the restart and has to be in force again
    // without another click; the debug time then equals the virtual clock.
    EXPECT_TRUE(AppManager::timeSyncManager->Provider().IsActive());
    EXPECT_EQ(AppManager::timeSyncManager->Provider().Time().value, clocks.unixTime.value);
    Play(R"(gui-click "Copy statistics")");
    EXPECT_THAT(Clipboard::Text(), testing::AllOf(StartsWith("titles\n51\n50\n"), testing::EndsWith("\n3\n2\n")));
    // With a count of -1 the titles come alone.
    EXPECT_EQ(AppManager::statisticsStorageManager->GetCertainAmountOfStatistics(-1), "titles\n");
}

TEST_F(Cheats, ALevelShowsItsSecondsAndItsStatisticsAndKeepsALineWhenItIsGivenUp) {
    Play("start; gui-click Dev; level 3; wait 1");
    EXPECT_THAT(Play("gui"), Contains("Time since level has started: 1"));
    EXPECT_THAT(Play("click statistics/button; wait 0.5; click copyButton; dialogs"),
                Contains(HasSubstr("Statistics")));
    // A tab shows that the copied text is the table of statistics.
    EXPECT_THAT(Clipboard::Text(), HasSubstr("\t"));

    GameLevelController::Current()->OnLevelQuit();
    EXPECT_THAT(Play("gui"), testing::Not(Contains(StartsWith("Time since"))));
    Play("level 3");
    // Giving up also counts as an attempt. Two rounds of level 3 thus leave attempts 1 and 2, the
    // later one on top, and the empty last piece comes from the line break at the end of the text.
    GameLevelController::Current()->OnLevelQuit();
    const std::string lines = AppManager::statisticsStorageManager->GetCertainAmountOfStatistics(9);
    EXPECT_THAT(Split(lines, '\n'),
                ElementsAre(StartsWith("Level\tAttempt"), StartsWith("3 \t 2 \t"), StartsWith("3 \t 1 \t"), ""));
}

TEST_F(Cheats, TheControlPanelLeavesOutPanelsThatCannotBeBuilt) {
    // No prefab bears the name of this local type, so the control is left out with an error while
    // its panel goes on.
    struct CPSlider : CPLabel {};
    struct View {
        CPSlider slider;
        PanelControls Controls() { return {{"slider", &slider}}; }
    };
    struct ViewlessConfig : ControlPanelConfig<View> {
        // Without a view there is nothing to build the panel from, which has to end in a logged
        // error and not in a crash.
        ViewlessConfig() { view.reset(); }
    };
    OpenMenu();
    AppManager::controlPanelManager->RegisterPanel<ControlPanelConfig<View>>("MainCheats");
    AppManager::controlPanelManager->RegisterPanel<ViewlessConfig>("MainCheats");
    // The panels that were there before must still work beside the two bad ones: the value chosen
    // in the dropdown reaches the log as Drop 123123.
    Play(R"(gui-click "Control panel"; key Escape; wait 0.3; gui-choose dropdown 123123; gui-click ЖМИ)");
    EXPECT_THAT(log.TakeErrors(),
                ElementsAre("Can't find prefab for CPSlider", StartsWith("PanelView of ViewlessConfig")));
    EXPECT_THAT(log.TakeInfos(), Contains("Drop 123123"));
}

TEST(ControlPanel, RowsShareTheHeightAndControlsTheWidthOfTheirRow) {
    using Layout = BaseControlItem::Layout;
    CPLabel wide{{.layout = Layout{5, 1, 7}}}, beside, below{{.layout = Layout{1, 1, 3}}};

    // The first two controls share a row and split its 600 as 5 to 1, so the border lies at 500.
    // The two rows weigh the same and split the 200 into 100 each.
    const std::vector<Rect> places = BuildLayout({{"", &wide}, {"", &beside}, {"", &below}}, {600, 200});

    EXPECT_EQ(places[0].max, Vector2(500, 100));
    EXPECT_EQ(places[1].min, Vector2(500, 0));
    EXPECT_EQ(places[2].min, Vector2(0, 100));
    EXPECT_EQ(places[2].max, Vector2(600, 200));
}

}  // namespace
