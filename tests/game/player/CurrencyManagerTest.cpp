#include "game/player/CurrencyManager.h"

#include "app/AppManager.h"
#include "game/player/ProfileManager.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/FrameTest.h"

using namespace App;
using namespace App::CurrencyType;

namespace {

struct CurrencyManagerTest : FrameTest {
    RealModules modules;
    CurrencyManager& wallet = *AppManager::currency;
};

TEST_F(CurrencyManagerTest, SpendsOnlyWhatIsThereAndTellsWhatIsLacking) {
    wallet.ModifyBy(Coin, 12);
    Price shortfall;
    EXPECT_FALSE(wallet.TrySpend({Coin, 30}, shortfall, "egg"));
    EXPECT_EQ(shortfall, Price(Coin, 18));
    EXPECT_FALSE(wallet.TrySpend({Coin, 13}, "egg"));
    EXPECT_TRUE(wallet.TrySpend({Coin, 12}, shortfall, "egg"));
    EXPECT_EQ(wallet.GetAmount(Coin), 0);
    EXPECT_THROW(wallet.TrySpend({RealMoney, 1}, "gems"), CurrencyStorageNotFoundException);
}

TEST_F(CurrencyManagerTest, AnEventsCurrencyIsExchangedWholeAndWhatDoesNotFitRemains) {
    const std::string chestnuts = "Currency_october";
    const int limit = wallet.GetStorage(Coin).Read().MaxAmount();
    wallet.ModifyBy(chestnuts, 10);
    wallet.ModifyBy(Coin, limit - 20);
    EXPECT_EQ(wallet.Exchange(chestnuts, Stone, true), 0);
    EXPECT_EQ(wallet.Exchange(chestnuts, Coin, true), 30);
    EXPECT_EQ(wallet.GetAmount(Coin), limit);

    wallet.EmptyStorage(Coin);
    wallet.ModifyBy(chestnuts, 2);
    EXPECT_EQ(wallet.Exchange(chestnuts, Coin, false), 10);
    EXPECT_EQ(wallet.GetAmount(Coin) + wallet.GetAmount(chestnuts), 0);
}

TEST_F(CurrencyManagerTest, AnExpanderCountsOnceUnderItsId) {
    CurrencyStorage& coins = wallet.GetStorage(Coin).SimpleRead();
    std::vector<int> added;
    const Subscription listening =
        coins.UpdateEvent.Subscribe([&] { added.push_back(coins.MaxAmount() - coins.baseSize); });
    EXPECT_TRUE(wallet.AddStorageExpander("statue", Coin, 10));
    EXPECT_FALSE(wallet.AddStorageExpander("statue", Coin, 10));
    wallet.RemoveStorageExpander("statue");
    EXPECT_EQ(added, (std::vector{10, 0}));
}

TEST_F(CurrencyManagerTest, AResetProfileGetsANewPurse) {
    wallet.ModifyBy(Gem, 500);
    AppManager::profile->Reset();
    EXPECT_EQ(wallet.GetAmount(Gem), wallet.configs[Gem].startValue);
}

}  // namespace
