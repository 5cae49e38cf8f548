// Chests, baskets and money in the real game: by the finger, and whenever the power may fail.

#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/StageUtils.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/player/CurrencyManager.h"
#include "tests/support/DeedTest.h"

using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

struct Openings : GameTest {
    Openings() { Play("start; sweep; heal 0 0; heal 1 0; heal 0 1; heal 1 1; look 0 0"); }

    // With these a kill meets a save of any moment, not only of every fifth second.
    void SaveAfter(std::string_view script) {
        Play(script);
        StageUtils::SaveWorld();
        Play("frames 2");
    }
    // Start gets the clock back before the world is entered, so no time passes between the kill
    // and the load, and nothing is made that the test did not ask for.
    void KillAndStart() {
        const UnixMoment time = clocks.unixTime;
        Kill();
        Start();
        clocks.unixTime = time;
        Play("start");
    }

    // Of a type, on the board and inside things.
    static std::pair<int, int> Count(EntityType type) {
        // The second number covers only holders on the default cell and only the first source of
        // each, so tests that use it put their chest, basket or hive at 0 0. The first number is
        // for the whole board.
        int inside = 0;
        GameManager::current->storehouseController->ForEach([&](Storehouse& storehouse) {
            if (storehouse.entity->GetCell() == Cell()) inside += storehouse.First()->GetEntitiesAmount()[type];
        });
        return {GameManager::current->contentLayer->EntitiesCount(type), inside};
    }
};

TEST_F(Openings, TheViewStaysAndWordsAndAPointerTellThatThingsLandBeyondTheScreen) {
    const GameFieldContentController& field = *GameManager::current->gameFieldController;
    Play("screen 900 1600; spawn Shell_1 -5 -3");
    // The count is taken while the shell stands, so the rocks leave one cell free; sweeping the
    // shell then frees a second one close to the orb. Two things thus find exactly two places, one
    // of them far away.
    Play(fmt::format("spawn Rock_3 -5 -3 {}; sweep Shell_1; wait 1; look -5 -3 1; frames 5",
                     field.EmptyCellCount() - 1));
    Play("pack Orb -5 -3 Shell_4*2; wait 1; tapthing Orb; wait 0.5");  // one of them lands close by
    EXPECT_THAT(Play("labels"), Contains("No room here! Look further off"));
    // By now the far shell has landed, and the camera must still be where the player left it.
    Play("wait 4");
    EXPECT_TRUE(StageUtils::CurrentCamera()->Sees({-5, -3, 0}));
    const auto sees = [](const GameEntity* thing) { return StageUtils::CurrentCamera()->Sees(thing->GetCell()); };
    const Entities shells = GameManager::current->contentLayer->GetEntities("Shell_4");
    const auto far = std::ranges::find_if_not(shells, sees);
    // Stops here if both shells are in view, since far is dereferenced below. There, sees asks the
    // camera again and so notices that it has moved.
    ASSERT_NE(far, shells.end());
    Play("click container/pointer; wait 1");
    EXPECT_TRUE(sees(*far)) << "a pointer leads there";
}

TEST_F(Openings, WhatAChestSpillsExistsExactlyOnceAfterAKill) {
    SaveAfter("pack DailyRewardChest_Epic 0 0 Shell_4*3; wait 0.6");
    Play("tapcell 0 0; wait 0.2");
    EXPECT_EQ(Count("Shell_4"), std::pair(3, 0));
    // Nothing was saved on purpose after the tap, so the world goes back to the full chest, and
    // the three shells on the board must be gone.
    KillAndStart();
    EXPECT_EQ(Count("Shell_4"), std::pair(0, 3));

    // Now the save comes after the spilling, so the kill must give the other answer: shells on the
    // board and no chest.
    SaveAfter("tapcell 0 0; wait 0.3");
    KillAndStart();
    EXPECT_EQ(Count("Shell_4"), std::pair(3, 0));
    EXPECT_THAT(Play("count DailyRewardChest_Epic"), ElementsAre("0"));
    // The save came only 0.3 seconds after the tap, and still the shells must stand exactly on
    // their cells after the load.
    for (const GameEntity* shell : GameManager::current->contentLayer->GetEntities(EntityType("Shell_4")))
        EXPECT_EQ(shell->Position(), Vector3(shell->GetCell()));
}

TEST_F(Openings, ABasketGivesAnEggForEveryTapHoweverQuickTheyCome) {
    // The taps are 0.05 seconds apart, and of the basket's five eggs three must be out and two
    // still inside; a tap that got swallowed would change both numbers.
    Play("spawn EggsBasket_8_0 0 0; wait 0.6; tapcell 0 0; wait 0.05; tapcell 0 0; wait 0.05; tapcell 0 0; frames 2");
    EXPECT_EQ(Count("Keeper_8_0"), std::pair(3, 2));
}

TEST_F(Openings, AKillWhileAHiveFillsNeitherCostsNorAddsHoney) {
    SaveAfter("spawn Hive_1 0 0; wait 0.1");
    // Moves only the clock, gives the world two frames to catch up and then counts.
    const auto lateBy = [&](int seconds) {
        clocks.unixTime = clocks.unixTime + seconds * 1000;
        Play("frames 2");
        return Count("Honey_0");
    };
    // The first is due after 900 to 1200 seconds, the second after 1800 at the earliest.
    EXPECT_EQ(lateBy(1500), std::pair(0, 1));
    // The save is older than the honey. The hive has to make it up from the saved time, and must
    // arrive at one again, not none or two.
    KillAndStart();
    EXPECT_EQ(lateBy(0), std::pair(0, 1));

    SaveAfter("tapcell 0 0; wait 0.1");
    KillAndStart();
    // 1500 + 250 = 1750 seconds, still before the 1800 of the second honey. One that shows up here
    // would mean the load had cost the hive its count of time.
    EXPECT_EQ(lateBy(250), std::pair(1, 0));
}

TEST_F(Openings, EveryPackOfAnAbsenceIsReportedAlsoIfThePlayerLeavesAtOnce) {
    Play("spawn Hive_2 0 0 12; frames 1");
    const Lines events = Play("events produce; away 7000; frames 1; level 1");
    // 60 reports from 12 hives are 5 packs for each. Changing the level right after the first
    // frame must not cut any of them off.
    EXPECT_THAT(events, Contains(HasSubstr("Hive_2")).Times(60));
}

TEST_F(Openings, CollectedCoinsAreInThePurseOrOnTheBoardNeverBoth) {
    SaveAfter("spawn Coin_3 0 0; wait 0.6");
    const Lines events = Play("events extraction resourceGot; tapcell 0 0; frames 3");
    EXPECT_THAT(events,
                ElementsAre(HasSubstr(R"("resources":{"Coin":40})"),
                            HasSubstr(R"("count":40,"context":"collect","item":"Coin_3","itemChain":"Coins")")));
    // No save is asked for after the tap, yet the next start must find the 40 coins in the purse
    // and the piece gone. Either one without the other would double or lose money.
    KillAndStart();
    EXPECT_THAT(Play("wallet Coin"), ElementsAre("40"));
    EXPECT_THAT(Play("entities Coin_3"), Not(Contains("Coin_3 0 0")));
}

TEST_F(Openings, MoneyThatComesOutAfterTheWorldsTurnIsInThePurseBeforeTheFrameIsSaved) {
    // Collects during the frame's tween phase instead of by a command, so the money arrives late
    // within the one frame that is played.
    const Subscription late = Frame::Current().TweenEvent.Subscribe(
        [] { GameManager::current->Get<CurrencyController>()->TryCollect("Coin", 7, Cell{}); });
    EXPECT_THAT(Play("frames 1; wallet Coin"), ElementsAre("7"));
}

TEST_F(Openings, APileInAnOrbOutlivesTheGame) {
    // With 1500 coins in the purse the price finds no room and goes into an orb as a pile. Once
    // the purse is emptied, the orb gives up the pile and a tap collects its 32.
    Play("wallet Coin 1500; spawn Shell_2 0 0; wait 0.6; sell 0 0; frames 2");
    KillAndStart();
    EXPECT_THAT(Play("entities Shell_2"), Not(Contains("Shell_2 0 0")));
    EXPECT_THAT(Play("holds Orb"), ElementsAre("Orb 0 0: [CoinPile]"));
    Play("wallet Coin 0; tapcell 0.8 0.8; wait 1.5; tapcell 0 0; frames 2");  // the orb floats above its cell
    EXPECT_THAT(Play("wallet Coin; count Orb,CoinPile"), ElementsAre("32", "0"));
}

// Must be the same product that the script of ThrowAway buys, or look would report the price of
// something the deed does not touch.
constexpr char home[] = "creaturehome_0_stone";

const Deed deeds[] = {
    {.name = "Collect",
     .prepare = "sweep; garden; heal 0 0; look 0 0; spawn Coin_3 0 0; wait 0.6",
     .act = "tapcell 0 0",
     .watched = {"Coin", "Coin_3"}},
    {.name = "Sell",
     .prepare = "sweep; garden; heal 0 0; spawn Shell_2 0 0; wait 0.6",
     .act = "sell 0 0",
     .watched = {"Coin", "Shell_2"}},
    {.name = "SellStatue",
     .prepare = "sweep; garden; heal 0 0; spawn Statue_2 0 0; wait 0.6",
     .act = "sell 0 0",
     .watched = {"Statue_2"},
     .look = [] { return std::to_string(App::AppManager::currency->GetStorage("Stone").Read().MaxAmount()); }},
    {.name = "ThrowAway",
     .prepare = "sweep; garden; heal 0 0; wallet Stone 40; buy creaturehome_0_stone; spawn UnbuiltCreatureHome_0 0 0;"
                "look 0 0; wait 0.6; tapcell 0 0; wait 0.5; click buttonRemove; wait 0.5",
     .act = "click buttonConfirmation",
     .watched = {"UnbuiltCreatureHome_0"},
     .look = [] { return std::to_string(App::AppManager::purchaseManager->TryGetProduct(home)->price.IntValue()); }},
    {.name = "Recycle",
     .prepare = "sweep; garden; heal 0 0; heal 1 0; spawn RecyclingPost_0 0 0; spawn Wood_0 1 0; wait 16.8",
     .act = "frames 1",
     .watched = {"Coin", "Wood_0"}},
};
// GoogleTest needs the names that Deed::Name gives to be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Board, DeedTest, testing::ValuesIn(deeds), Deed::Name);

}  // namespace
