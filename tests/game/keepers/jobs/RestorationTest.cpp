/*
 * Sends keepers to lift mists and to harvest a landmark, and drags keys onto gates. The keeper
 * tests draw a small board as text, give an order, let time pass with Wait and then ask the
 * controllers what came of it. The gate test instead plays the real garden through typed commands
 * and works the drag controller directly. An order only begins the work in either world, so
 * results are read after a wait.
 */
#include "game/core/IsometricWorld.h"
#include "game/land/MistController.h"
#include "game/land/MistOpenController.h"
#include "tests/game/keepers/KeeperTest.h"
#include "tests/support/GameTest.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct RestorationTest : KeeperTest {
    MistController& Mists() const { return *board.Manager().mistController; }
    MistOpenController& Openers() const { return *board.Manager().Get<MistOpenController>(); }
};

using GateTest = GameTest;

}  // namespace

TEST_F(RestorationTest, FiveKeepersLiftAMistAndASleeperIsFetchedOnlyWhenNeeded) {
    board.Start("k k k k k k home . .~ .~1");
    PutToBed(0);
    Mists().OpenTerritory("mist", {.useKeepers = true});
    // Five of the six keepers are awake, which fills the job without touching the bed of keeper 0.
    EXPECT_EQ(Openers().NumBusyItems(), 5);
    EXPECT_TRUE(Homes().IsInRestPlace(Keeper(0)));
    Wait(1.5);
    EXPECT_TRUE(Mists().IsMisted({8, 0, 0}));
    Wait(1);
    EXPECT_FALSE(Mists().IsMisted({8, 0, 0}));
    EXPECT_EQ(Openers().NumBusyItems(), 0);

    // This leaves four awake, one short of five, so the second mist has to fetch the sleeper.
    Keeper(5).Remove();
    Mists().OpenTerritory("mist1", {.useKeepers = true});
    EXPECT_FALSE(Homes().IsInRestPlace(Keeper(0)));
}

TEST_F(RestorationTest, NoMistWaitsForAKeeperWhoIsGone) {
    board.Start("k k . . . . . . .~");
    Mists().OpenTerritory("mist", {.useKeepers = true});
    Wait(0.2);
    Keeper(0).Remove();
    Wait(3);
    EXPECT_FALSE(Mists().IsMisted({8, 0, 0}));
    EXPECT_EQ(Openers().NumBusyItems(), 0);
}

TEST_F(RestorationTest, TheLastHarvestOnALandmarkSucceedsAndSendsTheOthersAway) {
    catalogue["bush"].territoryKey = "Somewhere";
    // One finished harvest makes the landmark ready, so the two keepers sent here compete for it.
    catalogue["bush"].territoryKeyReviveJob = 1;
    board.Start("k bush . . . k");
    subscriptions += Harvests().TaskEndEvent.Subscribe(
        [&](const HarvestTask& task) { heard.push_back(task.success ? "success" : "aborted"); });
    ASSERT_TRUE(Send(0, "bush") && Send(1, "bush"));
    Wait(8);
    // The order counts: the loser's task is aborted before the winner's is reported.
    EXPECT_THAT(heard, ElementsAre("aborted", "success"));
    EXPECT_TRUE(board.First("bush").Get<TerritoryKey>()->ReadyToRevive());
    EXPECT_EQ(board.Count("a"), 1);
    board.Reload();
    EXPECT_FALSE(Send(1, "bush"));
}

TEST_F(GateTest, AKeyDroppedOnItsGateOrTheLockAboveOpensTheMistAndTurnsToCoins) {
    Play("start");
    GameManager& world = *GameManager::current;
    world.mistController->ForEach([&](MistGenerator& mist) {
        if (!mist.HasGate()) world.mistController->OpenAtOnce(mist);
    });
    world.terrainLayer->ForceHeal(world.gameFieldController->DryCells());
    // Healing everything has reached the story's goals, whose celebrations would pause the game.
    const Subscription skipping =
        UI::DialogManager::DialogShownEvent.Subscribe([](UI::BaseDialog& dialog) { dialog.Hide(); });
    Play("wait 5");

    // Looks up gate and key anew for each drop, since an earlier drop may have used them up.
    // ASSERT_TRUE leaves only the lambda, not the test.
    const auto dropOnGate = [&](EntityType type, EntityType gateType, float height = 0) {
        const GameEntity& gate = *world.contentLayer->GetEntities(gateType).at(0);
        GameEntity& key = *world.contentLayer->GetEntities(type).at(0);
        ASSERT_TRUE(world.dragController->StartDragging(key, key.Position()));
        world.dragController->DragTo(
            IsometricWorld::current->GlobalToGrid(gate.WorldPosition() + Vector3(0, height, 0)));
        world.dragController->StopDragging(false);
        Play("wait 2");
    };
    constexpr float lock = 1.75f;
    dropOnGate("MistKey_1", "MistLock_0");
    // The wrong key does nothing at either height and remains on the field for its own gate below.
    dropOnGate("MistKey_1", "MistLock_0", lock);
    EXPECT_THAT(Play("mists MistIvy_01"), Contains(HasSubstr("gated")));
    dropOnGate("MistKey_0", "MistLock_0");
    EXPECT_THAT(Play("mists MistIvy_01"), Contains(HasSubstr("opened")));
    dropOnGate("MistKey_1", "MistLock_1", lock);
    EXPECT_THAT(Play("mists MistMoon_01"), Contains(HasSubstr("opened")));
    EXPECT_THAT(Play("count MistLock_0,MistKey_0,MistLock_1,MistKey_1"), ElementsAre("0"));
}
