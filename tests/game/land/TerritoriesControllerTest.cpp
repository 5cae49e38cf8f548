/*
 * Checks how the state of a territory, its mists and its key entity move together, from Locked
 * through Dirty and Clean to Revived. Opening the mists drives the state, the state locks or frees
 * the key, and a key that is ready to revive brings the rewards. The mill is the key of Hill,
 * whose two mists must both be open before it is free. The helpers ask the board for its
 * controllers at each call, so they also hold after Start or Reload.
 */
#include "game/land/TerritoriesController.h"

#include "game/core/GameWorldState.h"
#include "game/land/TerritoryKeyController.h"
#include "tests/support/LandTest.h"

using namespace Game;
using testing::ElementsAre;
using enum TerritoryState;

namespace {

struct TerritoriesControllerTest : LandTest {
    TerritoriesControllerTest() {
        // Hill stands here twice and the later row holds: its revival brings two b and no c.
        territories.AddTable("name,rewards\nGazebo,c\nHill,c\nHill,b*2\nBare,", "territories");
        AddMists("mist1,Hill,3,False,\nmist2,Hill,5,False,");
        EntityDescription& mill = catalogue.Add("mill");
        mill.territoryKey = "Hill";
        mill.territoryKeyReviveJob = 10;
        board.Start("mill . . .~1 .~2");
    }

    TerritoriesController& Territories() const { return *board.Manager().Get<TerritoriesController>(); }
    TerritoryKeyController& Keys() const { return *board.Manager().Get<TerritoryKeyController>(); }
    // Dereferences the result as it comes, so Hill's key must be known to the controller by then.
    TerritoryKey& Key() const { return *Keys().TryGetTerritoryKey("Hill"); }
};

TEST_F(TerritoriesControllerTest, ATerritoryFollowsItsMistsAndItsKeyFollowsIt) {
    listening += Territories().TerritoryStateUpdateEvent.Subscribe([&](const std::string& name, TerritoryState state) {
        heard.push_back(state == Clean ? name + " Clean" : name);
    });
    EXPECT_EQ(Territories().GetState("Gazebo"), Clean);
    EXPECT_EQ(Territories().GetState("nowhere"), Clean);
    EXPECT_EQ(Territories().GetState("Hill"), Locked);
    EXPECT_TRUE(Key().locked && !Key().lockedWithInfo);

    board.Put("k3", {0, 0}).Remove();
    EXPECT_EQ(Territories().GetState("Hill"), Dirty);
    Mists().OpenAtOnce(Mist("mist1"));
    EXPECT_TRUE(Key().lockedWithInfo && Keys().IsEntityBusy(*Key().entity));

    Mists().OpenTerritory("mist2");
    // Just one entry: the step from Locked to Dirty sent no event, or a bare "Hill" would stand
    // before it.
    EXPECT_THAT(heard, ElementsAre("Hill Clean"));
    EXPECT_FALSE(Key().Locked() || Keys().IsEntityBusy(*Key().entity));
    listening.Clear();
    board.Reload();
    EXPECT_EQ(Territories().GetState("Hill"), Clean);
}

TEST_F(TerritoriesControllerTest, AKeyUnderMistComesOutLockedWhileItsTerritoryHasMore) {
    board.Start("mill~1 .~2");
    Mists().OpenAtOnce(Mist("mist1"));
    EXPECT_TRUE(Key().locked && Keys().IsEntityBusy(*Key().entity));
    Mists().OpenAtOnce(Mist("mist2"));
    EXPECT_FALSE(Key().Locked() || Keys().IsEntityBusy(*Key().entity));
}

TEST_F(TerritoriesControllerTest, MistsThatWereNeverOfferedFreeTheKeyToo) {
    Mists().OpenTerritory("mist1");
    Mists().OpenTerritory("mist2");
    Wait(1);
    EXPECT_EQ(Territories().GetState("Hill"), Clean);
    EXPECT_FALSE(Key().Locked() || Keys().IsEntityBusy(*Key().entity));
}

TEST_F(TerritoriesControllerTest, ARestoredKeyRevivesItOnceAndForGood) {
    Mists().OpenAtOnce(Mist("mist1"));
    Mists().OpenAtOnce(Mist("mist2"));
    GameEntity& mill = board.First("mill");
    EXPECT_TRUE(Keys().OnMessage(EntityMessage::click, mill));
    EXPECT_EQ(Territories().GetState("Hill"), Clean);

    Keys().SetReadyToRevive(mill);
    Keys().OnMessage(EntityMessage::click, mill);
    // If this second click paid again, four b would fill the free cells instead of two.
    Keys().OnMessage(EntityMessage::click, mill);
    board.Reload();
    EXPECT_EQ(Territories().GetState("Hill"), Revived);
    EXPECT_EQ(board.Text(), Drawn("mill b b . ."));
}

TEST_F(TerritoriesControllerTest, ThePriceOfARestorationFallsWithTheWorkDone) {
    // The price is the full one times the share of work still open: 3 of 10 done at 100 leaves 70,
    // and 9 of 10 done at 15 leaves 1.5, which becomes 2. More work than required, or none
    // required at all, costs nothing.
    for (const auto [done, required, full, price] :
         {std::array{3, 10, 100, 70}, {9, 10, 15, 2}, {2, 5, 100, 60}, {11, 10, 100, 0}, {0, 0, 100, 0}}) {
        catalogue["mill"].territoryKeyRevivePrice = {App::CurrencyType::Gem, full};
        Key().jobDone = done;
        Key().jobRequired = required;
        EXPECT_EQ(Keys().RevivePrice(Key()), App::Price(App::CurrencyType::Gem, price));
    }
}

TEST_F(TerritoriesControllerTest, DamagedWorkCountsAsNone) {
    catalogue["mill"].territoryKeyRevivePrice = {App::CurrencyType::Gem, 100};
    GameWorldState saved = Board::Design("mill .");
    // Taken as it stands, this would make the price 100 * (10 + 1'000'000'000) / 10, about ten
    // thousand million and more than a 32-bit int can hold.
    saved.entities.territoryKeys.map["mill@0,0"].jobDone = -1'000'000'000;
    board.Start(std::move(saved));
    EXPECT_EQ(Keys().RevivePrice(Key()), App::Price(App::CurrencyType::Gem, 100));
}

TEST_F(TerritoriesControllerTest, RewardsWithoutRoomComeInOneOrb) {
    // There is one free cell for two b. The reward is not split: both go into the orb and the cell
    // gets none.
    board.Start("mill .");
    Keys().SetReadyToRevive(board.First("mill"));
    Keys().TryRevive(board.First("mill"));
    EXPECT_EQ(board.Count("Orb"), 1);
    EXPECT_EQ(board.Count("b"), 0);
}

TEST_F(TerritoriesControllerTest, OneWithoutAKeyIsRevivedWithoutItsRewards) {
    Territories().Revive("Gazebo");
    EXPECT_THAT(log.TakeErrors(), ElementsAre("there is no key with territory: Gazebo"));
    EXPECT_EQ(Territories().GetState("Gazebo"), Revived);
    EXPECT_EQ(board.Count("c"), 0);
}

}  // namespace
