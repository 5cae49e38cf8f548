// Who has paid for an offer gets what it showed, once: whenever the power fails, whenever the store answers, and
// whatever the backend has sent meanwhile.

#include <deque>

#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/content/Package.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "engine/device/Preferences.h"
#include "engine/device/Store.h"
#include "framework/assets/BundleInfo.h"
#include "game/core/GameContentLayer.h"
#include "game/data/StageUtils.h"
#include "game/land/MistController.h"
#include "game/player/CurrencyManager.h"
#include "sales/GameSalesController.h"
#include "sales/SaleForms.h"
#include "sales/SalesManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/BackendTest.h"
#include "tools/packer/PackageWriter.h"

#include "game/data/EntityDescription.h"

using namespace App;
using namespace Orvalib::TimeTools;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::IsSupersetOf, testing::StartsWith;
namespace fs = std::filesystem;

namespace {

SalesManager& Sales() { return *AppManager::sales; }
Sale& SaleOf(std::string_view id) { return *Ref(Sales().GetSale(id)); }

// ---- The power fails ----

// Gems, open terraces, keepers and what lies in orbs, by name.
using Goods = std::map<std::string, int>;

// A start costs far more than a purchase. So all offers are bought in one run, the files are copied whenever they have
// changed, and the game is started from each copy. The parameter is the time that has passed by then.
struct PowerCutTest : BackendTest, testing::WithParamInterface<std::int64_t> {
    struct Disk {
        int paid;  // purchases so far
        UnixMoment time;
        TempFolder copy;
    };

    void CopyIfChanged(int paid) {
        const std::pair now{Preferences::Current().FlushCount(), paid};
        if (std::exchange(copied, now) == now) return;
        fs::copy(options.data, disks.emplace_back(paid, clocks.unixTime).copy.path, fs::copy_options::recursive);
    }

    void StartFrom(const Disk& disk) {
        Quit();
        fs::remove_all(options.data);
        fs::copy(disk.copy.path, options.data, fs::copy_options::recursive);
        options.offline = true;
        Start();
        clocks.unixTime = disk.time + GetParam();
        Play("start; frames 3");
    }

    Goods Owned(const char* orbs) {
        Goods goods{{"Gem", AppManager::currency->GetAmount("Gem")}};
        for (const char* mist : {"PremiumA_01", "PremiumB_01"})
            if (World().mistController->IsMistRemoved(mist)) ++goods[mist];
        for (const Game::GameEntity* entity : World().contentLayer->GetEntities())
            if (entity->description.category == Game::EntityCategory::Creature) ++goods[entity->Type().ToString()];
        for (const std::string& line : Play(fmt::format("holds {}", orbs))) {
            const std::string things = ReplaceAll(ReplaceAll(line.substr(line.find(':') + 1), "[", ""), "]", "");
            for (const std::string_view type : Split(Trim(things), ' ')) ++goods[std::string(type)];
        }
        return goods;
    }

    static Goods With(Goods goods, std::string_view productId, const Game::EntitiesListDescription& shown) {
        const MarketProduct& product = *AppManager::purchaseManager->TryGetProduct(productId);
        goods["Gem"] += product.AmountOf("Gem") - (product.price.currency == "Gem" ? product.price.IntValue() : 0);
        for (const std::string& mist : product.territories) ++goods[mist];
        for (const auto [type, count] : shown) goods[type.ToString()] += count;
        return goods;
    }

    std::deque<Disk> disks;
    std::pair<int, int> copied;
};

TEST_P(PowerCutTest, EachOfferOfTheGardenIsPaidAndDeliveredOnceOrNeither) {
    constexpr const char* orbs = "StarterPackOrb,BundleSaleOrb";
    Play("start; spawn Keeper_3_1 0 0");
    SaleOf("CreatureUpgrade").SetState({.targetEntityType = "Keeper_3_1"});
    std::vector<std::string> ids;
    std::vector<Goods> expected{Owned(orbs)};  // by the number of purchases
    for (Sale* sale : Sales().GetSalesOnStages(Game::GameLevelType::Garden)) {
        sale->Activate();
        ids.emplace_back(sale->Id());
        const SaleProduct& shown = sale->GetProducts().at(0);
        Goods& goods = expected.emplace_back(With(expected.back(), shown.actualProductId, shown.entities));
        if (sale->Id() == SaleId::CreatureUpgrade) goods["Keeper_3_2"] += goods.extract("Keeper_3_1").mapped();
    }
    Game::StageUtils::SaveWorldAlways();
    const Lines offers = Play("frames 2; sales");
    ASSERT_EQ(offers.size(), 9u);

    // Each is tapped in the frame in which the one before arrives, so that one start tests a step of both. The
    // store's note that one is confirmed is in the copy in which the next is paid.
    int tapped = 0;
    const auto tapNext = [&](const auto&...) {
        if (tapped < std::ssize(ids)) Sales().BuySale(ids[tapped++], 0);
    };
    const Subscription tapping = AppManager::purchaseManager->PaidEvent.Subscribe(tapNext);
    tapNext();
    Store& store = Store::Current();
    for (int frame = 0; frame < 50; ++frame) {
        Play("frames 1");
        CopyIfChanged(store.GetAccount().purchaseCount);
        store.Answer(true);
        CopyIfChanged(store.GetAccount().purchaseCount);
    }
    ASSERT_THAT(Play("store"), ElementsAre("9 paid, 0 unconfirmed"));
    EXPECT_EQ(Owned(orbs), expected.back());

    for (const Disk& disk : disks) {
        SCOPED_TRACE(fmt::format("{} paid", disk.paid));
        StartFrom(disk);
        EXPECT_EQ(Owned(orbs), expected[disk.paid]);
        EXPECT_EQ(Play("sales"), GetParam() < DAY ? Lines(offers.begin() + disk.paid, offers.end()) : Lines());
        EXPECT_THAT(Store::Current().GetAccount().pending, IsEmpty());
    }
}

// Gems, chest and the clock of the free one are saved together. A new start begins in the garden.
TEST_P(PowerCutTest, EachChestOfTheIslandIsPaidAndDeliveredOnceOrNeither) {
    options.offline = true;
    Play("start; wallet Gem 30; island; sale LocationEventChests; frames 2");
    std::vector<Goods> expected{Owned("LocationEventOrb")};
    copied = {Preferences::Current().FlushCount(), 0};
    for (int chest = 0; chest < 3; ++chest) {
        const std::string id = fmt::format("event_chest_{}", chest);
        expected.push_back(With(expected.back(), id, AppManager::purchaseManager->TryGetProduct(id)->entities));
        AppManager::purchaseManager->BuyProduct(*AppManager::purchaseManager->TryGetProduct(id));
        for (int frame = 0; frame < 4; ++frame) {
            Play("frames 1");
            if (Preferences::Current().FlushCount() != copied.first) CopyIfChanged(chest + 1);
        }
    }
    ASSERT_GE(disks.size(), 3u);
    for (const Disk& disk : disks) {
        StartFrom(disk);
        Play("island");
        EXPECT_EQ(Owned("LocationEventOrb"), expected[disk.paid]);
        EXPECT_TRUE(SaleOf("LocationEventChests").State().nextFreeProductTime.IsSet());
    }
}

INSTANTIATE_TEST_SUITE_P(Sales, PowerCutTest, testing::Values(SECOND, 7 * DAY),
                         [](const auto& row) { return row.param < DAY ? "ASecondLater" : "AWeekLater"; });

// ---- The store answers late ----

using LateAnswerTest = BackendTest;

TEST_F(LateAnswerTest, ABagPaidForElsewhereWaitsForTheGardenAndTheSaleForTheStore) {
    Play("start; store slow 5; sale BundleCoins; buy bundle_coins_3; store yes");
    for (int hours = 0; hours < 48; hours += 4) Play("away 14400");  // a whole night would start the game anew
    Play("frames 2");
    EXPECT_TRUE(SaleOf("BundleCoins").IsActive());
    Play("level 1");
    for (int step = 0; step < 12; ++step) driver->program.Step(0.5);
    EXPECT_THAT(Play("store; garden; frames 8; count BundleSaleOrb; store; sales"),
                ElementsAre("1 paid, 1 unconfirmed", "1", "1 paid, 0 unconfirmed"));
}

// Since nothing has come, the player taps once more, in vain.
TEST_F(LateAnswerTest, WhoHasPaidGetsWhatWasShownAlsoWhenTheSaleOffersSomethingElseByThen) {
    Play("start; store slow 5; sale BundleCoins; buy bundle_coins_3; store yes; frames 3");
    Kill();
    Play("store broken; start; buy bundle_coins_3; frames 3; sale BundleCoins end; sale BundleCoins");
    log.TakeErrors();
    EXPECT_EQ(SaleOf("BundleCoins").State().orders.size(), 1u);
    Start();
    EXPECT_THAT(Play("start; frames 8; holds BundleSaleOrb; sales"),
                ElementsAre(HasSubstr("Coin_6 Coin_6 Gem_4]"), HasSubstr("bundle_coins_6")));
}

// ---- The backend sends other tables ----

struct ServedSalesTest : BackendTest {
    // The tables go past the packer, which would refuse some of them. They replace the shipped ones.
    void Serve(const std::vector<std::pair<std::string_view, std::string>>& tables) {
        const fs::path folder = backend.path / "bundles", file = folder / "sales.zip";
        const Package shipped(file);
        Pack::PackageAssets assets;
        for (const std::string& type : shipped.Types())
            for (const auto [name, bytes] : shipped.OfType(type)) assets[type][name] = bytes;
        for (const auto& [type, csv] : tables) assets[type]["sales"] = csv;
        const std::string bytes = Pack::WritePackage(assets);
        fs::remove(file);  // it is a link to the shipped one
        WriteFile(file, bytes);

        Orvalib::BundlesPackDescription pack;
        ReadJson(pack, ReadFile(folder / pack.fileName), pack.fileName);
        pack.commit = Package::HashOf(bytes);
        std::ranges::find(pack.bundles, "sales.zip", &Orvalib::BundleInfo::name)->hash = pack.commit;
        WriteFile(folder / pack.fileName, WriteJson(pack));
    }
};

TEST_F(ServedSalesTest, TheTableChoosesFormsAndWeightsAndABadRowCostsOnlyItsSale) {
    Offer({{"tables/features.yaml", "SalesLowkey:                no", "SalesLowkey: yes"}});
    Serve({{AssetType::SalesConfigCSV,
            "sale_id,duration,disposable,days_interval,version,days_initial_sequence\n"
            "StarterPack,60,true,1,2,\nBundleCoins,60,false,1,4,\nBundleKeepers,60,false,1,4,\n"
            "BundleHealOrb,60,false,1,4,\nBundleStone,long,false,1,4,\nPremiumTerritory_1,60,false,1,9,\n"
            "UniqueKeeper,60,false,1,1,soon"},
           {AssetType::BundleSaleContentConfigCSV,
            "price,BundleKeepers,BundleStone\n4,Shell_1,Shell_1\n8,Shell_2,Shell_2"},
           {AssetType::SaleSelectorCSV, "Id,None,StarterPack\nBundleKeepers,1,0\nBundleHealOrb,0,1"}});
    Play(
        "start; unmist MistGreenhouse_04; sale StarterPack; sale StarterPack end; sale StarterPack; sale StarterPack "
        "end");
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("long"), HasSubstr("The days of the sale UniqueKeeper")));
    EXPECT_FALSE(Sales().GetSale("PremiumTerritory_1"));

    EXPECT_THAT(
        Play("sale StarterPack; sale StarterPack end; sale StarterPack show; wait 1; labels StarterPackSaleDialog2"),
        IsSupersetOf({"One last time", "-57%", "-50%"}));
    EXPECT_THAT(Play("click small/buyButton; store yes; frames 4; holds StarterPackOrb; sales"),
                ElementsAre(HasSubstr("Keeper_3_0 Keeper_3_0")));
    for (const char* id : {"BundleCoins", "BundleStone", "UniqueKeeper"})
        EXPECT_FALSE(SaleOf(id).CouldBeActivated()) << id;

    EXPECT_THAT(Play("sale-pass; sales"), ElementsAre(StartsWith("BundleHealOrb")));
    EXPECT_THAT(Play("sale-pass; sales"), ElementsAre(StartsWith("BundleKeepers"), StartsWith("BundleHealOrb")));
}

// The saved sale cannot go on in version 4, so it stays out of that run.
TEST_F(ServedSalesTest, ABagIsDeliveredAlsoWhenItsSaleHasGotAnotherVersionMeanwhile) {
    Play("start; store slow 5; sale BundleCoins; buy bundle_coins_3; store yes; frames 3");
    Kill();
    Offer({});
    Serve({{AssetType::SalesConfigCSV, "sale_id,duration,version\nBundleCoins,60,4"}});
    EXPECT_THAT(Play("start; frames 8; holds BundleSaleOrb; store"),
                ElementsAre(HasSubstr("Coin_6 Coin_6 Coin_6"), "1 paid, 0 unconfirmed"));
    EXPECT_FALSE(Sales().GetSale("BundleCoins"));
}

TEST_F(ServedSalesTest, WhoseStarterPackArrivesAfterItHasGotAnotherVersionIsNotOfferedItAgain) {
    Play("start; store slow 5; sale StarterPack; buy starter_pack_3; store yes; frames 3");
    Kill();
    Offer({});
    Serve({{AssetType::SalesConfigCSV, "sale_id,duration,disposable,version\nStarterPack,60,true,1"}});
    Play("start; frames 8");
    Start();
    Play("start");
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("There is no row for the sale")));
    EXPECT_TRUE(SaleOf("StarterPack").State().isPurchased);
    EXPECT_GT(SaleOf("StarterPack").State().totalCount, 0) << "other offers wait for it";
}

}  // namespace
