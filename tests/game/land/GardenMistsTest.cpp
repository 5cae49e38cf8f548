/*
 * Plays the mists of the real garden: killing and restarting the game while one opens, the events
 * and labels a player's actions bring, and the merge of a save with the design. Most tests type
 * commands into a running game and read the lines that come back. The last one needs no running
 * game and puts the garden's design on a board of its own. GameManager::current is asked anew
 * after a restart, as a reference from before belongs to the earlier world.
 */
#include "app/assets/ResourcesProvider.h"
#include "game/core/view/ViewComponent.h"
#include "game/designs/GameWorldConfig.h"
#include "game/land/MistController.h"
#include "game/land/TerritoriesController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/stage/GameStageController.h"
#include "game/stage/StageMergeTool.h"
#include "game/views/marks/GameLabels.h"
#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/GameTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using GardenMistsTest = GameTest;
using GardenDesignTest = FrameTest;

TEST_F(GardenMistsTest, AKillWhileAMistOpensLosesAndDoublesNothing) {
    const Lines closed = Play("start; entities");
    const Lines opened = Play("lift MistGazebo_01; wait 0.1; entities");
    // Makes two listings comparable: cuts each line at " locked", or keeps it whole where that is
    // not found, and sorts, since neither locks nor order need to agree after a restart.
    const auto withoutLocks = [](Lines lines) {
        for (std::string& line : lines) line = line.substr(0, line.find(" locked"));
        std::ranges::sort(lines);
        return lines;
    };
    // Opening the mist has to bring out new things, or the comparisons below would prove nothing.
    ASSERT_GT(opened.size(), closed.size());
    Kill();
    // Nothing was saved since the lift, so the restart has to show the garden as it was before.
    EXPECT_EQ(withoutLocks(Play("start; entities")), withoutLocks(closed));

    Play("lift MistGazebo_01; wait 0.1");
    GameStageController::current->Save(SaveRequestType::Game);
    Play("wait 0.1");
    const MistController& mists = *GameManager::current->mistController;
    // Some cell must still be misted at this point; otherwise the kill would come after the
    // opening and not during it.
    ASSERT_TRUE(std::ranges::any_of(mists.TryGetMist("MistGazebo_01")->GetInfluence(),
                                    [&](Cell cell) { return mists.IsMisted(cell); }));
    Kill();
    // This time the save was made in the middle of the opening, so the things it brought out are
    // there once and the mist counts as opened.
    EXPECT_EQ(withoutLocks(Play("start; entities")), withoutLocks(opened));
    EXPECT_THAT(Play("mists MistGazebo_01"), ElementsAre(HasSubstr("opened")));
}

TEST_F(GardenMistsTest, AMistIsDrawnOverWhatStandsOnItsCell) {
    Play("start");
    EXPECT_EQ(GameManager::current->mistController->TryGetMist("MistGazebo_01")->entity->view->SortingOffset(), 1);
}

TEST_F(GardenMistsTest, ARevivalIsReportedAndOutlivesTheVisit) {
    // The comma at the end of the pattern keeps a force such as 50 from passing for 5.
    EXPECT_THAT(Play("start; events creaturePower fogOfWarRemoved territoryRevive; spawn Keeper_1_2 0 0"),
                testing::Contains(HasSubstr(R"(creaturePower {"force":5,)")));
    EXPECT_THAT(Play("unmist MistGazebo_01; unmist MistGazebo_02"),
                ElementsAre(HasSubstr(R"("power":2)"), HasSubstr(R"("power":4)")));
    // Goes through GameManager::current on each call, because it is used both before and after the
    // restart.
    const auto keyTime = [] {
        return GameManager::current->Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo")->constructionStartTime;
    };
    const UnixMoment cleanSince = keyTime();
    EXPECT_THAT(Play("revive Gazebo"), ElementsAre(HasSubstr("SpecialEggsBasket_6_0")));

    Start();
    Play("start");
    EXPECT_EQ(GameManager::current->Get<TerritoriesController>()->GetState("Gazebo"), TerritoryState::Revived);
    EXPECT_EQ(keyTime(), cleanSince);
}

TEST_F(GardenMistsTest, ATapOnItsLockTellsWhatAMistAsksUntilTheKeepersAreStrongEnough) {
    const std::string tap = "look 2 -4; wait 0.1; tapcell 2 -4; wait 0.5; mists MistGazebo_01";
    EXPECT_THAT(Play("start; " + tap), testing::Contains(HasSubstr("offered 0/2")));
    EXPECT_THAT(Play("labels"), testing::Contains("0 / 2"));
    Play("key Escape; wait 1; spawn Keeper_1_2 -3 -1");
    // The tap command already ends with a mists line, so this answers with two, and Contains finds
    // the one after the wait. Keeper_1_2 brings a force of 5 where 2 is asked.
    EXPECT_THAT(Play(tap + "; wait 10; mists MistGazebo_01"), testing::Contains(HasSubstr("opened 5/2")));
    EXPECT_GT(GameManager::current->mistController->TryGetMist("MistGazebo_02")->iconOffset.y, 0);
}

TEST_F(GardenMistsTest, ATapOnAnyOfItsCloudsTellsWhatAMistWaitsForOrLiftsIt) {
    Play("start; unmist MistGazebo_01; unmist MistGazebo_02; wait 5");
    const auto world = []() -> GameManager& { return *GameManager::current; };
    // Taps a cell and joins the text of all labels then in the tree. The wait of 3 s comes after
    // reading, so that this label is gone before the next answer is put together.
    const auto answerAt = [&](const char* cell) {
        Play(fmt::format("look {0}; wait 0.3; tapcell {0}; wait 0.3", cell));
        std::string answer;
        for (const GameLabelView* label : world().Object().GetInTree<GameLabelView>())
            answer += label->textField->Text();
        Play("wait 3");
        return answer;
    };
    EXPECT_EQ(answerAt("13 -14"), "Power 0/23: merge eggs or keepers");
    EXPECT_EQ(answerAt("22 -5"), "This mist needs a key");
    // One empty line means that no dialog is open: taps on clouds answer with labels alone.
    EXPECT_EQ(Play("dialogs"), Lines{""});
    Play("force-max; wait 0.1");
    // The same cell as before: with the force at its maximum power is no longer the obstacle, but
    // the order of the mists still is.
    EXPECT_EQ(answerAt("13 -14"), "Another mist comes first");
    EXPECT_FALSE(world().mistController->IsMistRemoved("MistGreenhouse_01"));
    Play("key Escape; wait 1");  // the offer to lift it
    answerAt("11 -8");
    EXPECT_TRUE(world().mistController->IsMistRemoved("MistGreenhouse_01"));
}

TEST_F(GardenMistsTest, AReadyMistMakesItsOfferOnceUnlessItIsOfTheTutorial) {
    Play("start");
    Lines offers;
    const Subscription listening = GameManager::current->mistController->UnlockOfferEvent.Subscribe(
        [&](const MistGenerator& mist) { offers.push_back(mist.name); });
    Play("force-max; wait 0.1; unmist MistGazebo_01; wait 0.1");
    // At full force the Gazebo mists are within reach as well, yet they make no offer, and the
    // later unmist does not repeat the one already heard.
    EXPECT_THAT(offers, ElementsAre("MistGreenhouse_01"));
}

// What stands across the border of two mists could fall between the save and the design.
TEST_F(GardenDesignTest, EveryThingComesOutOnceWhenThePlayerLeavesAfterEachMist) {
    // Declared before the board and therefore destroyed after it.
    RealModules modules;
    const GameWorldState& design = App::ResourcesProvider::LevelFactory->Garden().World()->initialState;
    Board board;
    // The board gets a copy, since the design itself is merged and compared with until the end.
    board.Start(design.Copy());
    ASSERT_EQ(design.entities.mist.map.Count(), 22);
    for (const auto [id, mist] : design.entities.mist.map) {
        MistController& mists = *board.Manager().mistController;
        mists.OpenTerritory(mist.name);
        GameWorldState saved;
        board.Manager().SaveInto(saved);
        // As if the player left now: the save is laid over the full design, and whatever found no
        // cell would be listed as homeless.
        StageMergeTool::Merged merged = StageMergeTool::Merge(saved, design);
        EXPECT_THAT(merged.state.layer.homeless, testing::IsEmpty());
        // The next mist opens on the merged state, so an error of one round is carried on to the
        // final count.
        board.Start(std::move(merged.state));
    }
    EXPECT_EQ(board.Layer().Count(), design.layer.map.Count());
    // Together with the equal count this shows that each thing of the design is there and none
    // twice.
    for (const auto [id, type] : design.layer.map) EXPECT_TRUE(board.Layer().GetEntity(id)) << type.ToString();
}

}  // namespace
