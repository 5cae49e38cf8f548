/*
 * Checks the rules behind the market without its dialog: the order of product sets, how their
 * table is read, how prices move with purchases and sales, and what unlocks a product. The first
 * tests feed small tables to real modules, and those in the garden run a whole game, partly over
 * several sessions. Raised prices and progress towards unlocking have to survive such a restart.
 */
#include "economy/market/MarketManager.h"

#include "app/AppManager.h"
#include "economy/market/EconomicsManager.h"
#include "economy/market/MarketProductsAvailabilityManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/core/GameContentLayer.h"
#include "game/land/money/EntitySaleController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/GameTest.h"

using namespace App;
using testing::ElementsAre;

namespace {

// The price as it stands now, with its raises, as a whole number. The id must belong to a known
// product, since the pointer is not checked.
int PriceOf(std::string_view id) { return AppManager::purchaseManager->TryGetProduct(id)->price.IntValue(); }

struct MarketManagerTest : FrameTest {
    // The set "main" holds these ids, each a row of the product table unless it is unknown.
    const ProductSet& Sell(const std::string& table, const Lines& ids) {
        AppManager::purchaseManager->AddTable(table, "test");
        // Empties the set first, so that it holds just the given ids. The returned reference
        // points into the manager and follows later changes.
        market.ClearProductSet(ProductSet::MAIN);
        market.FillProductSet(ProductSet::MAIN, ids);
        return *market.TryGetProductSet(ProductSet::MAIN);
    }

    RealModules modules;
    MarketManager& market = *AppManager::marketManager;
};

TEST_F(MarketManagerTest, ASetIsSortedByItsQuestsAndKeepsUnknownIdsLast) {
    // y and w need no quests and keep the order in which they were given, x needs three, and z has
    // no row in the table.
    EXPECT_THAT(Sell("id,min_quests_to_open\nx,3\ny,0\nw,0", {"x", "y", "z", "w"}).productIds,
                ElementsAre("y", "w", "x", "z"));
}

TEST_F(MarketManagerTest, AnIdInTheTableOfTabsHoldsForTheRowsBelowIt) {
    MarketManager& blank = modules.Blank(AppManager::marketManager);
    // A row without an id belongs to the last set that was named. The row "7,12" neither adds to
    // "main" nor starts a set for the rows below it, so c still lands in "main".
    blank.AddTable("id,products\nmain,a\n,b\n7,12\n,c\neggs,d", "test");
    EXPECT_THAT(blank.TryGetProductSet("main")->productIds, ElementsAre("a", "b", "c"));
    EXPECT_THAT(blank.TryGetProductSet("eggs")->productIds, ElementsAre("d"));
}

TEST_F(MarketManagerTest, PricesMoveByThreeStepsForEachLevelBelowAndNeverUnderTheirStart) {
    const Lines ids{"one", "two", "three", "bricks", "money", "pair"};
    Sell(
        "id,price,currency,price_balance_step,entities\n"
        "one,10,Coin,1,Pine_1\ntwo,20,Coin,1.5,Pine_2\nthree,30,Coin,1,Pine_3\n"
        "bricks,5,Stone,1,Pine_2\nmoney,5,RealMoney,1,Pine_2\npair,5,Coin,1,Pine_2*2",
        ids);
    // Applies one purchase or sale and reads the prices of all ids. Changes add up from call to
    // call, so the expectations below depend on their order.
    const auto after = [&](Game::EntityType type, const std::string& currency, bool lower) {
        AppManager::economics->ChangePricesForEntity(type, currency, lower);
        std::vector<int> prices;
        for (const std::string& id : ids) prices.push_back(PriceOf(id));
        return prices;
    };
    // The bought level moves by one step, the level below by three and the next by nine: 30 + 1,
    // 20 + 3 * 1.5 = 24.5, which reads as 24, and 10 + 9. Products in another currency or with two
    // entities do not move.
    EXPECT_THAT(after("Pine_3", "Coin", false), ElementsAre(19, 24, 31, 5, 5, 5));
    // A purchase for real money moves nothing, not even the product that is sold for it.
    EXPECT_THAT(after("Pine_2", "RealMoney", false), ElementsAre(19, 24, 31, 5, 5, 5));
    // Nothing above the sold level moves. The half was kept although it was not shown: 24.5 - 1.5
    // = 23, and 19 - 3 = 16.
    EXPECT_THAT(after("Pine_2", "Coin", true), ElementsAre(16, 23, 31, 5, 5, 5));
    // 16 - 9 and 23 - 4.5 would fall below the start, so they stop at 10 and 20, while 31 - 1 is
    // just 30.
    EXPECT_THAT(after("Pine_3", "Coin", true), ElementsAre(10, 20, 30, 5, 5, 5));
}

using MarketInTheGardenTest = GameTest;

TEST_F(MarketInTheGardenTest, SellingLowersThePriceThatBuyingRaised) {
    Play("start; wallet Coin 500; buy creaturehome_0_gold; buy creaturehome_0_gold; wait 1");
    EXPECT_EQ(PriceOf("creaturehome_0_gold"), 100);
    // Sells the last of the homes in the garden; back() needs at least one, which the purchases
    // above provide. One sale takes off 20, down from 100.
    World().Get<Game::EntitySaleController>()->Sell(
        *World().contentLayer->GetEntities(Game::EntityType("CreatureHome_0")).back());
    EXPECT_EQ(PriceOf("creaturehome_0_gold"), 80);
}

TEST_F(MarketInTheGardenTest, ARaisedPriceGivesWayToADearerTableAndStaysWithinTenTimesThat) {
    Play("start");
    AppManager::profile->SetProductRaisedPrice("keeper_1_gold", 5000);
    const int listed = PriceOf("creaturehome_0_gold");
    // A stored price below the listed one stands for a table that has become dearer since; the
    // listed price has to win.
    AppManager::profile->SetProductRaisedPrice("creaturehome_0_gold", listed - 10);
    const int steady = PriceOf("creaturehome_2_stone");
    AppManager::profile->SetProductRaisedPrice("creaturehome_2_stone", steady + 200);
    // The stored prices are judged when the game starts, hence the new session before they are
    // read.
    Quit();
    Play("start");
    EXPECT_EQ(PriceOf("creaturehome_0_gold"), listed);
    // The egg is listed at 20, so the stored 5000 is cut to ten times that.
    EXPECT_EQ(PriceOf("keeper_1_gold"), 200);
    EXPECT_EQ(PriceOf("creaturehome_2_stone"), steady) << "purchases raise it no more";
}

TEST_F(MarketInTheGardenTest, AProductBecomesAvailableForGoodByWhatIsDoneInTheGarden) {
    // Each session adds the condition again, since it comes from this test and not from the game's
    // own tables. The product counts as available when it heads the list of its set, from which a
    // locked one is left out.
    const auto playWithCondition = [&](std::string_view script) {
        Play("start");
        AppManager::marketProductsAvailability->AddTable("productId,action,filter,count\ngems_1,get,Keeper_8_1,2",
                                                         "test");
        Play(script);
        return AppManager::marketManager->TryGetProductSet(ProductSet::GEMS)->AvailableProducts().front()->Id() ==
               "gems_1";
    };
    // What is got on the level does not count, so the garden brings just one of the two.
    EXPECT_FALSE(playWithCondition(
        "level 1; spawn Keeper_8_1 0 0 2; win; garden; spawn Keeper_8_1 0 0; frames 2; sweep Keeper_8_1"));
    Start();
    // The second one in the garden completes the count that was kept from the session before.
    EXPECT_TRUE(playWithCondition("garden; spawn Keeper_8_1 0 0; frames 2; sweep Keeper_8_1"));
    Start();
    // Nothing is done in this session: once reached, the product stays available.
    EXPECT_TRUE(playWithCondition("garden"));
}

}  // namespace
