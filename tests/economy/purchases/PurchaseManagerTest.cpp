/*
 * Runs purchases in the started game and checks what they take, what they give and which events
 * they raise. A table of deeds is handed to DeedTest, where an entry names its preparation, its
 * act and the things to watch. The fixture after it writes the events of the manager and of its
 * in-game controller as words into one list, so that their order can be compared. Heard empties
 * that list, and so an expectation covers what happened since the one before.
 */
#include "economy/purchases/PurchaseManager.h"

#include "app/AppManager.h"
#include "economy/energy/EnergyManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PayLockProduct.h"
#include "game/core/GameContentLayer.h"
#include "game/land/EntityPayLockController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/DeedTest.h"

using namespace App;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

PurchaseManager& Purchases() { return *AppManager::purchaseManager; }

// Accepts the offer from inside its own event, so the forced purchase runs during the play
// command. The subscription is held in a local variable to last for the length of that command.
void BuyAndTakeTheGemOffer(GameTest& game) {
    GamePurchaseController& controller = Purchases().gamePurchaseController;
    const Subscription taking =
        controller.GemOfferEvent.Subscribe([&](const GemOffer& offer) { controller.OnProductForcePurchase(offer); });
    game.Play("buy creaturehome_0_gold");
}

std::string EggsOnSale() {
    MarketProduct& eggs = *Purchases().TryGetProduct("keeper_1_gold");
    return fmt::format("{} at {}", eggs.GetQuantity(), eggs.price.IntValue());
}

// Searches again at each call and dereferences the result unchecked, so a PiggyBank_0 must have
// been spawned. The PayLock deed also calls it to look at the lock after the purchase, so an
// opened lock must still be found.
const Game::PayLock& BankLock() {
    return *World().Get<Game::EntityPayLockController>()->Find(
        [](const Game::PayLock& lock) { return lock.entity->Type() == "PiggyBank_0"; });
}

// An act is either a command or a function that gets the game. The 15 coins of GemOffer are too
// few on purpose: the shortfall is what raises the offer.
const Deed deeds[] = {
    {.name = "Coins",
     .prepare = "wallet Coin 100",
     .act = "buy keeper_1_gold",
     .watched = {"Coin", "Keeper_1_0"},
     .look = EggsOnSale},
    {.name = "Gems", .prepare = "wallet Gem 100", .act = "buy keeper_3_gem", .watched = {"Gem", "Keeper_3_0"}},
    {.name = "AGemForCoins", .prepare = "wallet Coin 300", .act = "buy gem_0_gold", .watched = {"Coin", "Gem"}},
    {.name = "GemOffer",
     .prepare = "wallet Coin 15",
     .act = BuyAndTakeTheGemOffer,
     .watched = {"Coin", "Gem", "CreatureHome_0"}},
    {.name = "Energy",
     .prepare = "wallet Energy 25",
     .act = [](GameTest&) { AppManager::energyManager->BuyEnergy(); },
     .watched = {"Gem", "Energy"}},
    {.name = "PayLock",
     .prepare = "spawn PiggyBank_0 0 0",
     .act = [](GameTest&) { Purchases().BuyProduct(std::make_shared<PayLockProduct>(BankLock())); },
     .watched = {"Gem"},
     .look = [] { return std::to_string(BankLock().open); }},
};
// GoogleTest wants the names that Deed::Name gives to be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Purchases, DeedTest, testing::ValuesIn(deeds), Deed::Name);

struct PurchaseManagerTest : GameTest {
    // Listens only after the start, so that nothing raised while the game starts gets into the
    // lists.
    PurchaseManagerTest() {
        Play("start");
        listening += Purchases().PurchaseStartEvent.Subscribe([this](auto&) { heard.push_back("start"); });
        listening += Purchases().PurchaseSuccessEvent.Subscribe([this](auto&) { heard.push_back("success"); });
        listening += Purchases().PurchaseFailEvent.Subscribe([this](auto&) { heard.push_back("fail"); });
        listening += Purchases().PurchaseFinishEvent.Subscribe([this] { heard.push_back("finish"); });
        listening += InGame().NotEnoughEvent.Subscribe([this] { heard.push_back("not enough"); });
        listening += InGame().NotEnoughGemsEvent.Subscribe([this] { heard.push_back("no gems"); });
        listening += InGame().GemOfferEvent.Subscribe([this](const GemOffer& made) { offers.push_back(made); });
    }
    static GamePurchaseController& InGame() { return Purchases().gamePurchaseController; }
    Lines Heard() { return std::exchange(heard, {}); }
    int Count(std::string_view type) { return std::stoi(Play(fmt::format("count {}", type)).back()); }

    Lines heard;
    std::vector<GemOffer> offers;
    // Declared last and therefore destroyed first, before the lists that the callbacks write to.
    Subscriptions listening;
};

TEST_F(PurchaseManagerTest, AShortfallIsOfferedInGemsAndPaidOnce) {
    const int homes = Count("CreatureHome_0");
    Play("wallet Coin 15; wallet Gem 0; buy creaturehome_0_gold");
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers[0].gems, Price("Gem", 1));
    // There are 0 gems for a price of 1, so this ends in "no gems" without a finish, and the same
    // offer can still be taken later.
    InGame().OnProductForcePurchase(offers[0]);
    EXPECT_THAT(Heard(), ElementsAre("start", "no gems"));

    Play("wallet Gem 10; events bought");
    // Of the two calls only the first counts: 10 gems become 9, the 15 coins become 0 and one home
    // arrives. No second "start" is heard, since the purchase goes on from the one above.
    InGame().OnProductForcePurchase(offers[0]);
    InGame().OnProductForcePurchase(offers[0]);
    EXPECT_THAT(Heard(), ElementsAre("success", "finish"));
    // The first line is the purchase event, which "events bought" above has put into the output of
    // later commands.
    EXPECT_THAT(Play("wallet Coin; wallet Gem"), ElementsAre(HasSubstr(R"("price":1,"currency":"Gem")"), "0", "9"));
    EXPECT_EQ(Count("CreatureHome_0"), homes + 1);
}

TEST_F(PurchaseManagerTest, MissingGemsFailThePurchaseUnlessAScenarioLocksTheOffer) {
    Play("buy keeper_3_gem");
    EXPECT_THAT(Heard(), ElementsAre("start", "fail", "finish", "no gems"));
    // With the lock, a shortfall of gems or coins gives a plain "not enough", with neither an
    // offer nor a "fail".
    Purchases().SetConvertPriceToGemsLock(true, this);
    Play("buy keeper_3_gem; buy keeper_1_gold");
    EXPECT_THAT(Heard(), ElementsAre("start", "not enough", "start", "not enough"));
    EXPECT_TRUE(offers.empty());
}

TEST_F(PurchaseManagerTest, AGemIsNeverPaidWithGems) {
    // No lock is set here, yet the shortfall makes no offer as it did for creaturehome_0_gold.
    Play("wallet Coin 79; buy gem_0_gold; wallet Stone 0; buy gem_0_stone");
    EXPECT_THAT(Heard(), ElementsAre("start", "not enough", "start", "not enough"));
}

TEST_F(PurchaseManagerTest, AGemForCoinsLeavesGardenAndCameraAlone) {
    const Lines before = Play("wallet Coin 300; look 4 8; camera; count Gem_0");
    // Both command lines end in the same two queries, so their outputs can be compared whole. The
    // wait gives a moving camera or an arriving gem time to show.
    EXPECT_EQ(Play("buy gem_0_gold; wait 0.5; camera; count Gem_0"), before);
}

TEST_F(PurchaseManagerTest, AProductShownAsFreeNeverCharges) {
    Purchases().SetProductFree("gems_1", true, this);
    Purchases().SetProductFree("keeper_3_gem", true, this);
    // From the 10 gems at the start, gems_1 leads to 60 and the keeper takes none. The store has
    // seen no payment, although gems_1 is otherwise sold for real money.
    EXPECT_THAT(Play("buy gems_1; buy keeper_3_gem; wallet Gem; store"), ElementsAre("60", "0 paid, 0 unconfirmed"));
}

TEST_F(PurchaseManagerTest, ALockIsPaidForOnlyOnce) {
    Game::GameEntity& bank = *World().contentLayer->Create("PiggyBank_0", {0, 0, 0});
    const Game::PayLock& lock = *World().Get<Game::EntityPayLockController>()->GetItem(bank);
    // Both products are made while the lock is closed, so the second can only fail by a check at
    // the time of buying.
    const auto first = std::make_shared<PayLockProduct>(lock), second = std::make_shared<PayLockProduct>(lock);
    Purchases().BuyProduct(first);
    Purchases().BuyProduct(second);
    EXPECT_TRUE(lock.open);
    EXPECT_THAT(Play("wallet Gem"), ElementsAre(std::to_string(10 - lock.price.IntValue())));
    EXPECT_THAT(Heard(), ElementsAre("start", "success", "finish", "start", "fail", "finish"));
}

TEST_F(PurchaseManagerTest, InALevelOnlyItsOwnProductsArriveAtOnce) {
    Play("wallet Coin 100; level 1");
    const int heals = Count("HealItem_2");
    // The heal item is in the level at once, while the keeper waits among the rewards in the
    // profile.
    Play("buy healitem_2_level; buy keeper_1_gold");
    EXPECT_EQ(Count("HealItem_2"), heals + 1);
    EXPECT_THAT(AppManager::profile->GetRewards(ProfileManager::RewardSource::LevelExtra), ElementsAre("Keeper_1_0"));
}

TEST_F(PurchaseManagerTest, AProductMayComeInAnOrb) {
    // The entities are quoted because of their comma, and "Shell_1*2" unfolds to two shells. The
    // coins go straight to the wallet and not into the orb.
    Purchases().AddTable("id,price,currency,coins,entities,in_orb\npack,1,Gem,7,\"Shell_1*2, Shell_2\",True", "test");
    EXPECT_THAT(Play("buy pack; wallet Coin; holds StarterPackOrb"),
                ElementsAre("7", HasSubstr("Shell_1 Shell_1 Shell_2")));
}

TEST_F(PurchaseManagerTest, ARefundReturnsThePriceButNeverRealMoney) {
    // Nothing was bought before: the refund goes by the price of the product and looks for no
    // earlier purchase.
    Purchases().RefundProduct(*Purchases().TryGetProduct("loom_0_stone"));
    Purchases().RefundProduct(*Purchases().TryGetProduct("gems_1"));
    EXPECT_THAT(Play("wallet Stone"), ElementsAre("250"));
    EXPECT_THAT(log.TakeErrors(), ElementsAre("InApp product may not be refundable"));
}

}  // namespace
