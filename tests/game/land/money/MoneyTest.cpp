// Collecting and selling, into a purse that holds 20 coins.

#include "app/AppManager.h"
#include "game/core/EntityCreator.h"
#include "game/data/TextHash.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/money/EntitySaleController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/player/CurrencyManager.h"
#include "tests/game/land/storage/StorageTest.h"

using namespace App;
using namespace Game;

namespace {

// The numbers are chosen to collide: a "coins", an untouched "CoinPile" and the price of an "a"
// are worth 12 each, against a limit of 20. From 8 coins the purse comes out exactly full, from 15
// there are 7 left over. The tests then check that purse and piles together still hold the whole
// sum.
struct Money : StorageTest {
    Money() {
        wallet.configs["Coin"] = {.id = "Coin", .maxValue = 20};
        wallet.Populate(storages);
        for (const EntityType type : {"coins", "CoinPile"}) {
            catalogue.Add(type).currencySourceType = "Coin";
            catalogue[type].currencySourceAmount = 12;
        }
        catalogue["a"].removable = catalogue["b"].removable = true;
        catalogue["a"].sellPrice = {"Coin", 12};
    }

    // Sets the amount directly in the storage and not by collecting, so a test can also begin
    // above the limit, as those with 25 coins do.
    void Start(std::string_view drawing, int coins) {
        board.Start(drawing);
        wallet.GetStorage("Coin").Write()->SetAmount(coins);
    }
    int Purse() const { return wallet.GetAmount("Coin"); }
    // Adds up what the piles hold, also those inside orbs, which Text() does not draw. An
    // untouched "coins" is not a pile and counts as nothing here.
    int InPiles() const {
        int sum = 0;
        for (const GameEntity* pile : board.Layer().GetEntities(EntityType("CoinPile")))
            sum += pile->Get<Currency>()->amount;
        return sum;
    }
    EntitySaleController& Sale() const { return *board.Manager().Get<EntitySaleController>(); }

    CurrencyManager::Storages storages;
    CurrencyManager& wallet = modules.Blank(AppManager::currency);
};

TEST_F(Money, AClickTakesWhatFitsAndLeavesTheRestOnItsCell) {
    // 8 + 12 fills the purse exactly; 15 + 12 leaves 7, which lie on the cell of the coins
    // themselves, so no free neighbour is needed. With a full purse or on unhealed ground the
    // coins stay as they were.
    const struct {
        const char* board;
        int purse;
        const char* boardAfter;
        int purseAfter, inPiles;
    } cases[] = {{"coins .", 8, ". .", 20, 0},
                 {"coins .", 15, "CoinPile .", 20, 7},
                 {"coins", 15, "CoinPile", 20, 7},
                 {"coins .", 20, "coins .", 20, 0},
                 {"coins:1 .", 0, "coins:1 .", 0, 0}};
    for (const auto& one : cases) {
        Start(one.board, one.purse);
        Click("coins");
        Step();
        board.Reload();
        EXPECT_EQ(board.Text(), Drawn(one.boardAfter));
        EXPECT_EQ(std::pair(Purse(), InPiles()), std::pair(one.purseAfter, one.inPiles)) << one.board << one.purse;
    }
}

TEST_F(Money, TwoClicksInOneFramePayOnce) {
    Start("coins", 0);
    Click("coins");
    // Comes before the next Step, while the first click may still be in progress; paying twice
    // would give 20 and a rest.
    Click("coins");
    Step();
    EXPECT_EQ(std::pair(Purse(), InPiles()), std::pair(12, 0));
}

TEST_F(Money, CoinsInABatchGoStraightIntoThePurseAndNoneIsLost) {
    // Five single coins are spawned on the cell of the rock. 15 + 5 fits, 18 + 5 leaves 3, and 25
    // + 5 leaves 10, because what was above the limit beforehand moves to the pile too. Without a
    // free cell the 5 go into an orb.
    const struct {
        const char* board;
        int purse, inPiles, orbs;
    } cases[] = {{"rock .", 15, 0, 0}, {"rock .", 18, 3, 0}, {"rock .", 25, 10, 0}, {"rock", 20, 5, 1}};
    for (const auto& one : cases) {
        Start(one.board, one.purse);
        EntityCreator{.position = Vector3()}.Spawn(EntityTypeList(5, TechEntities::_Coins));
        Step();
        EXPECT_EQ(std::tuple(Purse(), InPiles(), board.Count("Orb")), std::tuple(20, one.inPiles, one.orbs));
    }
}

TEST_F(Money, WhatDoesNotFitJoinsThePileThatIsThereAlready) {
    const struct {
        const char *before, *after;
        int orbs;
    } cases[] = {{"rock . . .", "rock CoinPile . .", 0}, {"rock", "rock", 1}};
    for (const auto& one : cases) {
        Start(one.before, 20);
        for (int i = 0; i < 3; ++i) {
            // The position moves along with i, so three coins would make three piles if they did
            // not look for an existing one. Without a free cell they share one orb in the same
            // way.
            EntityCreator{.position = Vector3(i, 0, 0)}.SpawnSingle(TechEntities::_Coins);
            Step();
        }
        EXPECT_EQ(board.Text(), Drawn(one.after));
        EXPECT_EQ(std::pair(InPiles(), board.Count("Orb")), std::pair(3, one.orbs));
    }
    // The click takes 1 of the 12 and leaves 11, then the new coin joins them: 12 again. There is
    // no Step in between, so the coin meets a pile whose click is only just being handled.
    Start("CoinPile .", 19);
    board.First("CoinPile").Get<Currency>()->amount = 12;
    Click("CoinPile");
    EntityCreator{.position = Vector3()}.SpawnSingle(TechEntities::_Coins);
    Step();
    EXPECT_EQ(std::pair(Purse(), InPiles()), std::pair(20, 12)) << "also when it has just been clicked";
}

TEST_F(Money, WhatDoesNotFitNeverLiesWhereNothingCanStand) {
    // The coins are aimed at the first cell, which cannot take them, and so the pile lies on the
    // free one. In the last drawing no cell is left: the board stays as it was, yet the 5 coins
    // are still counted after a reload.
    const std::pair<const char*, const char*> cases[] = {
        {".:3 c .", ".:3 c CoinPile"}, {".~ .", ".~ CoinPile"}, {".# .", ".# CoinPile"}, {".:3 c", ".:3 c"}};
    for (const auto& [before, after] : cases) {
        Start(before, 20);
        EntityCreator{.position = Vector3()}.Spawn(EntityTypeList(5, TechEntities::_Coins));
        Step();
        board.Reload();
        EXPECT_EQ(board.Text(), Drawn(after));
        EXPECT_EQ(InPiles(), 5) << before;
    }
}

TEST_F(Money, ANewOrbFloats) {
    catalogue["Orb"].altitude = 0.5f;
    Start(". .", 0);
    const Entities orbs = EntityCreator{.position = Vector3(1, 0, 0)}.SpawnOrb({{"coins"}}).result;
    EXPECT_EQ(orbs.at(0)->Position(), Vector3(1, 0, 0.5f));
}

TEST_F(Money, ASaleNeitherLosesNorMakesCoins) {
    // Purse and price before equal purse and piles after: 8 + 12 = 20 + 0, 15 + 12 = 20 + 7, 20 +
    // 12 = 20 + 12, 25 + 12 = 20 + 17. The 17 are the price and the 5 above the limit.
    const struct {
        int purse;
        const char* boardAfter;
        int inPiles, orbs;
    } cases[] = {{8, ". .", 0, 0}, {15, "CoinPile .", 7, 0}, {20, ". .", 12, 1}, {25, ". .", 17, 2}};
    for (const auto& one : cases) {
        Start("a .", one.purse);
        Sale().Sell(board.First("a"));
        EXPECT_EQ(board.Text(), Drawn(one.boardAfter));
        EXPECT_EQ(std::tuple(Purse(), InPiles(), board.Count("Orb")), std::tuple(20, one.inPiles, one.orbs));
    }
}

TEST_F(Money, TheRestOfAChangedPriceIsInItsOwnCurrency) {
    wallet.configs["Gem"] = {.id = "Gem"};
    wallet.Populate(storages);
    catalogue["b"].sellPrice = {"Gem", 1};
    Start("b", 18);
    // 18 + 5 leaves 3 coins. InPiles sees only coin piles, so a rest paid out in the catalogue's
    // "Gem" would give 0.
    Sale().ChangePrice(board.First("b"), {"Coin", 5});
    Sale().Sell(board.First("b"));
    EXPECT_EQ(InPiles(), 3);
}

TEST_F(Money, TheLastHomeThatIsAwakeIsNotSold) {
    catalogue["a"].restPlaceBedsCount = 1;
    Start("a a a:1", 0);
    int kept = 0;
    const Subscription counting = Sale().LastOneKeptEvent.Subscribe([&](GameEntity&) { ++kept; });
    Sale().Sell(board.At({0, 0}));
    // The third "a" does not count as a home left over, since its ground is not healed; so this
    // sale is refused, while the first one still had the second "a" to fall back on.
    Sale().Sell(board.At({1, 0}));
    EXPECT_EQ(board.Text(), Drawn(". a a:1"));
    EXPECT_EQ(kept, 1);
}

TEST_F(Money, WhereSellingIsSwitchedOffThingsCanStillBeThrownAway) {
    Start("a", 0);
    board.Manager().SetControllerWhiteList(GameControllerId::Merge, this);
    Sale().Sell(board.First("a"));
    Sale().Remove(board.First("a"));
    EXPECT_EQ(std::pair(Purse(), board.Count("a")), std::pair(0, 0));
}

TEST_F(Money, WhatAThingHasMadeStaysInABubbleWhenItIsSoldOrThrownAwayButOfItsFirstFruitOnlyTheMoneyCounts) {
    // With a price of 0, the 12 coins expected below can only come from the "coins" in the initial
    // fill. The "c" of that same fill is given up without a trace.
    catalogue["a"].sellPrice = {"Coin", 0};
    catalogue["a"].storages["inside"] = {.formula = DropFormula::Create("(c:100%,coins:100%)"), .initialFill{1, 1}};
    catalogue["a"].manufactures["work"] = {{60, 60}, DropFormula::Create("b"), {}, "inside"};
    for (const auto leave : {&EntitySaleController::Sell, &EntitySaleController::Remove}) {
        for (const int minutes : {0, 1}) {
            Start("a .", 0);
            Step();
            if (minutes > 0) Pass(61);
            (Sale().*leave)(board.First("a"));
            Step();
            EXPECT_EQ(board.Text(), Drawn(". .")) << "who sells for want of room gets it";
            EXPECT_EQ(Purse(), 12);
            // The number of minutes is also the number of orbs: after 61 seconds one interval of
            // 60 is over and one "b" has been made, at 0 minutes there is nothing to keep.
            ASSERT_EQ(board.Count("Orb"), minutes);
            if (minutes > 0) EXPECT_EQ(Held("Orb"), "[b]");
        }
    }
}

TEST_F(Money, WhatATableKeepsOrAnotherHoldsIsNeitherSoldNorThrownAway) {
    const auto expectKept = [this] {
        Sale().Sell(board.First("a"));
        Sale().Remove(board.First("a"));
        EXPECT_EQ(std::pair(Purse(), board.Count("a")), std::pair(0, 1));
    };
    catalogue["a"].removable = false;
    Start("a .", 0);
    expectKept();
    catalogue["a"].removable = true;
    Start("a:1 .", 0);
    expectKept();
    Start("a .", 0);
    // Nothing may be left over here, or the "a" would not be in the orb and the last check would
    // test an ordinary thing.
    ASSERT_TRUE(EntityCreator().SpawnOrb(PackOf(Entities{&board.First("a")})).lefts.empty());
    expectKept();
}

TEST_F(Money, AStatueRaisesTheLimitOnlyWhileItStandsOnHealedGround) {
    catalogue["b"].currencyPile["Coin"] = 50;
    // Steps a frame before reading, so that a change on the board has had its turn to reach the
    // limit.
    const auto limit = [this] { return Step(), wallet.GetStorage("Coin").Read().MaxAmount(); };
    // The purse's own 20 and 50 for each statue that counts: 70 with one on healed ground, 120
    // with both. The reload must not add them a second time.
    Start("b b:3 .", 0);
    EXPECT_EQ(limit(), 70);
    board.Terrain().ForceHeal(Cell{1, 0, 0});
    EXPECT_EQ(limit(), 120);
    board.Reload();
    EXPECT_EQ(limit(), 120);
    board.First("b").Remove();
    EXPECT_EQ(limit(), 70);

    // In the buffer layer and without a snap target it has no place on the board yet, so it adds
    // nothing until it gets one.
    GameEntity& late = *board.Layer().Create("b", GameContentLayer::buffer);
    EXPECT_EQ(limit(), 70);
    late.layerInteraction->SetSnapTarget({2, 0, 0});
    EXPECT_EQ(limit(), 120);
    board.End();  // it was not the garden
    EXPECT_EQ(limit(), 20);
}

TEST_F(Money, ASpendPaysAtOnceAndAnswersOnceWhenItsFlightHasEnded) {
    Start(".", 15);
    std::vector<bool> answers;
    const auto spend = [&](int coins) {
        CurrencyController::TrySpendWithAnimation({"Coin", coins}, {}, [&](bool paid) { answers.push_back(paid); });
    };
    spend(16);
    spend(5);  // no counter shows it
    EXPECT_EQ(answers, (std::vector{false, true}));

    std::function<void()> land;
    const Subscription counter = CurrencyController::SpendEvent.Subscribe([&](CurrencySpendParameters& flight) {
        // Taking the flight makes this subscriber responsible for calling the callback. Until then
        // the 10 coins are already gone from the purse, but no answer has come.
        flight.taken = true;
        land = flight.callback;
    });
    spend(10);
    EXPECT_EQ(std::pair(Purse(), answers.size()), std::pair(0, std::size_t{2}));
    land();
    // The second landing must add no further answer.
    land();
    EXPECT_EQ(answers, (std::vector{false, true, true}));
}

TEST_F(Money, ThePurseFollowsItsTableButKeepsItsAmounts) {
    Start(".", 15);
    wallet.configs["Coin"].maxValue = 10;
    wallet.configs["Gem"] = {.id = "Gem", .startValue = 3};
    storages.Require("Leaves");
    wallet.Populate(storages);
    // The 15 coins stay although the limit is now 10, and one more would leave 15 + 1 - 10 = 6
    // without room.
    EXPECT_EQ(std::pair(Purse(), wallet.GetRemains("Coin", 1)), std::pair(15, 6));
    EXPECT_EQ(wallet.Collect("Gem", 1'000'000), 0);
    EXPECT_EQ(wallet.GetAmount("Gem"), 1'000'003);
    // A storage alone is not enough: "Leaves" has one but no entry in the table.
    EXPECT_THROW(wallet.GetAmount("Leaves"), CurrencyStorageNotFoundException);
}

}  // namespace
