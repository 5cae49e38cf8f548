#include <set>

#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "app/config/AppConfigManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/PVAssert.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/HealPowerController.h"
#include "game/land/MistController.h"
#include "game/merge/MergeController.h"
#include "game/stage/GameStageController.h"
#include "sales/GameSalesController.h"
#include "sales/SaleConditions.h"
#include "sales/SaleForms.h"
#include "sales/SalesManager.h"
#include "sales/UserAveragePurchaseManager.h"
#include "sales/offers/CreatureUpgradeSale.h"
#include "sales/ui/SaleDialog.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Player.h"
#include "tests/support/BackendTest.h"
#include "ui/features/UiEntityView.h"

using namespace App;
using namespace Orvalib::TimeTools;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::StartsWith;

namespace {

SalesManager& Sales() { return *AppManager::sales; }
Sale& SaleOf(std::string_view id) { return *Ref(Sales().GetSale(id)); }
CreatureUpgradeSale& Upgrade() { return dynamic_cast<CreatureUpgradeSale&>(SaleOf("CreatureUpgrade")); }

void Wait(GameTest& game, double seconds) {
    for (; seconds > 0; seconds -= 0.5) game.driver->program.Step(0.5);
}

// Every sale may come every day, and the starter pack, for which the others wait, has been shown.
void OpenTheSeason(GameTest& game) {
    game.Play("start; sale StarterPack; sale StarterPack end");
    for (auto [id, config] : Sales().tables.configMap) config = {.duration = config.duration, .daysInterval = 1};
    for (const char* id : {"StarterPack", "UniqueKeeper", "BundleKeepers"}) Sales().tables.configMap.Remove(id);
}

void Merge(GameTest& game, Game::EntityType type) {
    Game::MergeController& merges = *World().mergeController;
    merges.StartRoutine(merges.MergeAny(World().contentLayer->GetEntities(type).front(), 3));
    Wait(game, 3);
}

struct SalesTest : GameTest {
    SalesTest() { options.config = R"({"realPayments": false})"; }

    // Starts the game again with this in the slot.
    void StartWith(std::string_view json) {
        Play("start");
        SalesState state;
        ReadJson(state, std::string(json), "test");
        Orvalib::PersistenceManager::Save(state, {"sales"}, true);
        Start();
        Play("start");
    }
};

// ---- Coming and going ----

TEST_F(SalesTest, TheStarterPackComesOnTheSecondDayShowsItselfAndIsBoughtOnce) {
    Play("start; gift-claim; unmist MistGreenhouse_01; sale-pass");
    EXPECT_THAT(Play("sales"), IsEmpty());
    const UnixMoment tomorrow = clocks.unixTime + DAY;
    Start();
    clocks.unixTime = tomorrow;
    Play("start; events stockStart buyButton");
    Wait(*this, 29);
    EXPECT_THAT(Play("sales"), IsEmpty());
    Wait(*this, 2);
    EXPECT_THAT(Play("sales; dialogs"), ElementsAre(HasSubstr(R"("count":{"day":1,"session":1,"total":1})"),
                                                    "StarterPack: starter_pack_3 -57% EggsBasket_5_0*1", ""));
    Wait(*this, 10);
    EXPECT_THAT(Play("labels StarterPackSaleDialog"), IsSupersetOf({"-57%", "$7", "$3", "+170"}));
    EXPECT_THAT(Play("click closeButton; wait 0.5; click saleWidgets/StarterPack; wait 0.5; click buyButton; frames 2; "
                     "dialogs; wallet Gem; holds StarterPackOrb; sales"),
                ElementsAre(HasSubstr("buyButton"), "PurchaseSuccessDialog", "180", HasSubstr("EggsBasket_5_0")));
    EXPECT_FALSE(SaleOf("StarterPack").IsPlaying());
    EXPECT_EQ(World().Get<Game::GameSalesController>()->lastBoughtSale, "StarterPack");
}

TEST_F(SalesTest, EachOfferOfTheGardenComesWithinThreeWeeks) {
    Play("start");
    std::set<std::string> missing;
    for (const Sale* sale : Sales().GetSalesOnStages(Game::GameLevelType::Garden)) missing.emplace(sale->Id());
    for (const std::string& line : Play("sale-days 22")) {
        const std::size_t name = line.find("  ") + 2;
        missing.erase(line.substr(name, line.find(':') - name));
    }
    EXPECT_THAT(missing, IsEmpty());
}

TEST_F(SalesTest, TheButtonOfABundleShowsWhatThatHolds) {
    Play("start");
    for (const char* basket : {"EggsBasket_6_0", "EggsBasket_7_0"}) {
        Play("sale BundleKeepers; frames 2");
        const auto pictures = Player::Find("saleWidgets/BundleKeepers")->GetInTree<UI::UiEntityView>();
        EXPECT_EQ(pictures.at(0)->Entity(), Game::EntityType(basket));
        Play("sale BundleKeepers end");
    }
}

TEST_F(SalesTest, ASaleOutlastsItsTimeOnlyWhileItsDialogIsOpen) {
    Play("start; sale BundleStone show; sale BundleStone show");
    clocks.unixTime += 2 * Orvalib::TimeTools::DAY;
    EXPECT_THAT(Play("frames 2; dialogs; sales"), ElementsAre("BundleStoneSaleDialog", StartsWith("BundleStone")));
    EXPECT_THAT(Play("wait 1; labels timerView"), Contains("About to leave"));
    EXPECT_THAT(Play("key Escape; wait 0.5; sales; labels saleWidgets"), IsEmpty());
}

TEST_F(SalesTest, ASaleShowsItselfOnlyAfterALesson) {
    Play("start; sale BundleStone");
    World().SetControllerWhiteList(Game::GameControllerId::Stamina, this);
    EXPECT_THAT(Play("wait 15; dialogs"), ElementsAre(""));
    World().RemoveControllerWhiteList(this);
    EXPECT_THAT(Play("wait 6; dialogs"), ElementsAre("BundleStoneSaleDialog"));
}

TEST_F(SalesTest, ASaleFromAClockThatWasAheadRunsNoLongerThanOthers) {
    Play("start; away 8640000; sale BundleStone; away -8640000; frames 1");
    Play(fmt::format("away {}; frames 2", Sales().tables.configMap["BundleStone"].duration / 1000 + 1));
    EXPECT_FALSE(SaleOf("BundleStone").IsActive());
}

TEST_F(SalesTest, ASaleKeepsItsTimeWhenTheClockWasBehindForAWhile) {
    Play("start; sale BundleCoins; wait 1");
    const std::int64_t left = SaleOf("BundleCoins").TimeLeft();
    for (const int seconds : {3600, 259200}) {
        Play(fmt::format("away {}; wait 1; away {}; wait 1", -seconds, -seconds));
        EXPECT_GT(SaleOf("BundleCoins").TimeLeft(), left);
        Play(fmt::format("away {}; wait 1", 2 * seconds));
        EXPECT_NEAR(SaleOf("BundleCoins").TimeLeft(), left, 20'000);
    }
}

TEST_F(SalesTest, APassBeginsOneSaleAndNoMoreThanTwoRun) {
    OpenTheSeason(*this);
    const auto runLow = [&] { Play("wallet Coin 90; wallet Coin 40; wallet Stone 90; wallet Stone 40; away 61"); };
    EXPECT_THAT(Play("wallet Coin 120; wallet Coin 70; sale-pass; sales"), IsEmpty());
    runLow();
    EXPECT_EQ(Play("sale-pass; sales").size(), 1u);
    runLow();
    EXPECT_EQ(Play("sale-pass; sales").size(), 2u);
    Sales().tables.configMap["UniqueKeeper"] = {.duration = DAY, .daysInterval = 1};
    EXPECT_EQ(Play("sale-pass; sales").size(), 2u);
    EXPECT_THAT(Play("sale BundleCoins end; sale-pass; sales"), Contains(StartsWith("UniqueKeeper")));
}

TEST_F(SalesTest, AnOccurrenceWaitsUntilItIsAskedForAndThenCountsOnce) {
    Play("start");
    const SaleCondition condition = When::Every(When::MinTotalCount("BundleCoins", 1), When::AllDragonsFellAsleep());
    condition->Start({&SaleOf("StarterPack"), &World()});
    World().staminaController->AllFellAsleepEvent.Raise();
    EXPECT_FALSE(condition->IsTrue());
    Play("sale BundleCoins");
    EXPECT_TRUE(condition->IsTrue());
    EXPECT_FALSE(condition->IsTrue());
    condition->Stop();
}

TEST_F(SalesTest, ASaleCountsAsJustBegunOnlyForItsTime) {
    Play("start");
    const SaleCondition condition = When::SaleWasActivated("BundleCoins", MINUTE);
    condition->Start({&SaleOf("StarterPack"), &World()});
    EXPECT_FALSE(condition->IsTrue());
    Play("sale BundleCoins; away 50; frames 1");
    EXPECT_TRUE(condition->IsTrue());
    Play("away 20; frames 1");
    EXPECT_FALSE(condition->IsTrue());
    condition->Stop();
}

TEST_F(SalesTest, EveryFormStartsAndOffersWhatTheCatalogueHas) {
    Play("start; spawn Keeper_3_1 0 0");
    for (const SaleForm& form : SaleForm::All()) {
        const std::unique_ptr<Sale> sale = form.make(form);
        sale->SetState({.targetEntityType = "Keeper_3_1"});
        sale->Play(World());
        for (int show = 0; show < (form.id == SaleId::UniqueKeeper ? 1 : 24); ++show) {
            sale->IsTriggerActive();
            sale->Activate();
            EXPECT_TRUE(sale->IsActive()) << form.id << ' ' << form.version;
            sale->Deactivate(DeactivateCause::TimeLeft);
        }
        sale->Stop();
    }
}

TEST_F(SalesTest, TheStarterPackWaitsForWhoWasAwayOnItsDays) {
    Play("start; unmist MistGreenhouse_01");
    const UnixMoment fifthDay = clocks.unixTime + 4 * DAY;
    Start();
    clocks.unixTime = fifthDay;
    EXPECT_THAT(Play("start; sale-pass; sales"), ElementsAre(StartsWith("StarterPack")));
}

TEST_F(SalesTest, TheLowKeyFormsWaitForNoOccasionAndComeOnceInASession) {
    Play("start; unmist MistGreenhouse_01; unmist MistGreenhouse_04; spawn Keeper_1_3 0 0; spawn Keeper_3_1 0 0 2");
    Lines due;
    for (const SaleForm& form : SaleForm::All()) {
        if (form.version != 4) continue;
        const std::unique_ptr<Sale> sale = form.make(form);
        sale->Play(World());
        const auto isDue = [&] {
            for (int thing = 0; thing < 8; ++thing) Play("spawn Shell_1 0 0; sweep Shell_1");
            return sale->IsTriggerActive();
        };
        if (isDue()) due.emplace_back(form.id);
        if (form.id == SaleId::CreatureUpgrade) Upgrade().SetState({.targetEntityType = "Keeper_3_1"});
        Play(fmt::format("sale {0}; sale {0} end", form.id));  // the conditions count the stage's own sale of that id
        sale->Activate();
        sale->Deactivate(DeactivateCause::TimeLeft);
        EXPECT_FALSE(isDue()) << form.id;
        sale->Stop();
    }
    EXPECT_THAT(due, ElementsAre("StarterPack", "PremiumTerritory_1", "BundleCoins", "BundleStone", "BundleKeepers",
                                 "BundleHealOrb", "CreatureUpgrade"));
}

TEST_F(SalesTest, WeightsFollowTheSaleBoughtLast) {
    Play("start");
    const std::vector<Sale*> candidates{&SaleOf("BundleCoins"), &SaleOf("BundleStone")};
    SaleWeightsDictionary weights;
    weights["None"]["BundleCoins"] = 0.3f;
    int coins = 0;
    for (int draw = 0; draw < 1000; ++draw)
        coins += &Game::GameSalesController::SelectWeighted(candidates, weights, "") == candidates[0];
    EXPECT_NEAR(coins, 750, 50);
    EXPECT_THROW(Game::GameSalesController::SelectWeighted(candidates, weights, "BundleCoins"), DataError);
}

TEST_F(SalesTest, ASaleThatFailsCostsOnlyItself) {
    Play("start");
    Sales().tables.bundleContents.configMap.Remove("BundleCoins");
    AppManager::purchaseManager->AddTable("id,price,currency\nevent_chest_0,5,Gem", "test");
    EXPECT_THAT(Play("sale BundleCoins; sale BundleStone; sales"), ElementsAre(StartsWith("BundleStone")));
    Sales().Validate();
    EXPECT_THAT(Game::PVAssert::TakeLogs(), Contains("BundleCoins has no contents for the price 4"));
    EXPECT_THAT(Play("island; stage"), ElementsAre(HasSubstr("october")));
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Sale BundleCoins is missing in the config", "Free product not found"));
    EXPECT_FALSE(SaleOf("LocationEventChests").IsPlaying());
}

// The packer looks only at the forms that the table chooses.
TEST_F(SalesTest, InEveryFormPriceFullPriceAndDiscountAgree) {
    Play("start");
    const MarketProducts catalogue = AppManager::purchaseManager->GetAllProducts();
    SaleCheck check{Sales().tables, catalogue, AppManager::configManager->Get<EventChestsSaleConfig>()};
    for (const SaleForm& form : SaleForm::All()) form.make(form)->CheckProducts(check);
    for (const std::string& problem : check.problems) ADD_FAILURE() << problem;

    check.Offer("premium_territory_1_6", "premium_territory_1_10", 41);
    EXPECT_TRUE(check.problems.IsEmpty());
    check.Offer("premium_territory_1_6", "premium_territory_1_10", 42);
    EXPECT_FALSE(check.problems.IsEmpty());
}

TEST_F(SalesTest, ABagThatIsEmptyOrHoldsSomethingUnknownIsNotSold) {
    Play("start");
    const SaleCondition once = When::SessionMaxCount("BundleCoins", 1);
    once->Start({&SaleOf("BundleCoins"), &World()});
    Sales().tables.AddTable(AssetType::BundleSaleContentConfigCSV, "price,BundleCoins,BundleStone\n4,,Ghost", "");
    EXPECT_THAT(Play("sale BundleCoins; sale BundleStone; sales"), IsEmpty());
    EXPECT_THAT(log.TakeErrors(),
                ElementsAre("bundle_coins_3 would bring nothing", "bundle_stone_3 would bring the unknown Ghost"));
    EXPECT_FALSE(once->IsTrue());
    once->Stop();
}

// ---- Saves ----

TEST_F(SalesTest, OldAndDamagedSavesAreRead) {
    StartWith(R"({"sales": {
        "StarterPack2": {"totalCount": 3},
        "BundleCoins": {"totalCount": 1, "trigger": 7, "isActive": true, "endTime": 9000000000000, "discount": 30,
                        "actualProduct": "bundle_coins_3", "entities": {"keys": ["Coin_1"], "values": [2]}},
        "CreatureUpgrade": {"totalCount": 1, "isActive": true, "endTime": 9000000000000,
                            "targetEntityType": "Keeper_3_2",
                            "products": [{"actualProductId": "creature_upgrade_common_1"}]},
        "BundleStone": {"totalCount": 1, "version": 4}}})");
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Sale trigger conditions index is out of range"));
    EXPECT_FALSE(Sales().GetSale("StarterPack"));
    EXPECT_FALSE(Sales().GetSale("BundleStone"));
    EXPECT_THAT(Play("sales"),
                ElementsAre("BundleCoins: bundle_coins_3 -30% Coin_1*2", HasSubstr("creature_upgrade_common_2")));
    EXPECT_THAT(Play("sale BundleCoins show; wait 0.1; labels originalPrice"), ElementsAre("$5"));
}

TEST_F(SalesTest, AStarterPackIsBoughtOnceWhateverItsVersion) {
    for (const char* bought : {R"("StarterPack": {"version": 1)", R"("StarterPack2": {"version": 2)"}) {
        StartWith(fmt::format(R"({{"sales": {{{}, "totalCount": 2, "trigger": 1, "isPurchased": true}}}}}})", bought));
        for (int visits = 0; visits < 2; ++visits) {
            EXPECT_TRUE(SaleOf("StarterPack").State().isPurchased) << bought;
            Start();
            Play("start");
        }
    }
}

TEST_F(SalesTest, AnActiveOfferKeepsItsContentsAndPriceOverARestart) {
    Play("start; sale BundleCoins; sale BundleCoins end");
    Sales().tables.AddTable(AssetType::BundleHealOrbContentConfig, "id,content,root,costs\nsmall,Shell_1,HealItem_4,1",
                            "");
    const Lines offered = Play("sale BundleCoins; sale BundleHealOrb; buy gems_1; frames 2; sales");
    EXPECT_THAT(offered, ElementsAre(HasSubstr("bundle_coins_6"), HasSubstr("Shell_1")));
    EXPECT_EQ(Sales().GetBundleSaleCounter("BundleCoins"), 1);
    Start();
    EXPECT_EQ(Play("start; sales"), offered);
}

// ---- The offers ----

TEST_F(SalesTest, ATerraceIsOfferedByItsSaleAndNotBelowWhatThePlayerUsuallyPays) {
    Play("start");
    Lines products;
    for (int show = 1; show <= 5; ++show)
        products.push_back(Play("sale PremiumTerritory_1 end; sale PremiumTerritory_1; sales").back());
    EXPECT_THAT(products, ElementsAre(HasSubstr("-20%"), HasSubstr("-40%"), HasSubstr("-60%"), HasSubstr("-40%"),
                                      HasSubstr("-40%")));
    AppManager::fogOfWar->RequireOpenTerritory("PremiumA_01");
    EXPECT_THAT(Play("wait 0.5; dialogs; click buyButton; frames 2"), ElementsAre("PremiumTerritory1SaleDialog"));
    EXPECT_TRUE(World().mistController->IsMistRemoved("PremiumA_01"));
    EXPECT_EQ(AppManager::userAveragePurchaseManager->GetAverageUserChequeCost(), 6);
    clocks.unixTime += 31 * DAY;
    EXPECT_EQ(AppManager::userAveragePurchaseManager->GetAverageUserChequeCost(), 5);
}

TEST_F(SalesTest, ATerracesSaleEndsWhenItsMistHasOpenedInAnotherWay) {
    EXPECT_THAT(
        Play("start; sale PremiumTerritory_1; sale PremiumTerritory_2; buy premium_territory_1_10; frames 3; sales"),
        ElementsAre(StartsWith("PremiumTerritory_2")));
    EXPECT_THAT(Play("unmist PremiumB_01; garden; frames 2; sales"), IsEmpty());
}

TEST_F(SalesTest, OnlyTheStarterPackThatTheCatalogueCallsTheLastIsTaggedSo) {
    Play("start");
    AppManager::purchaseManager->TryGetProduct("starter_pack_1")->lastOne = true;  // the fourth
    for (int show = 1; show <= 4; ++show) {
        const Lines labels =
            Play("sale StarterPack show; wait 0.1; labels StarterPackSaleDialog; sale StarterPack end");
        EXPECT_EQ(std::ranges::count(labels, "One last time"), show == 4) << show;
    }
}

TEST_F(SalesTest, PartsThatNoShippedTemplateUsesWork) {
    SceneObject& object = (Play("start"), World().Object().AddChild("sample"));
    const Label& label = object.Add<Label>();
    for (const char* name : {"SaleProductKeeperChainNameView", "OnDisabler"}) ComponentClass::Find(name)->add(object);
    SaleProduct product;
    product.entities.AddRange({"Shell_1", "Keeper_5_2"});
    object.Get<UI::UiViewWithData<SaleProduct>>()->SetData(product);
    EXPECT_EQ(label.Text(), "Stone Keepers");
    object.SetActive(false);
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("sample was disabled")));
}

TEST_F(SalesTest, TheDewBundleFollowsAMistAndComesLessOftenWhenItIsIgnored) {
    OpenTheSeason(*this);
    EXPECT_THAT(Play("lift MistGreenhouse_02; frames 2; sale-pass; sales"), IsEmpty());
    EXPECT_THAT(Play("lift MistGreenhouse_03; frames 2; sale-pass; sales"), ElementsAre(StartsWith("BundleHealOrb")));
    for (const int skips : {2, 4, 8, 8}) {
        Play("sale BundleHealOrb; away 172800; frames 1");
        EXPECT_EQ(SaleOf("BundleHealOrb").State().skippingCount, skips);
    }
    Play("sale BundleHealOrb; buy " + SaleOf("BundleHealOrb").State().products[0].actualProductId + "; frames 2");
    EXPECT_FALSE(SaleOf("BundleHealOrb").TryProcessSkip());
}

TEST_F(SalesTest, TheDewBundleGetsCheaperWithAMistThatOpensWhileDewCanHealNothingElse) {
    OpenTheSeason(*this);
    Game::HealPowerController& heal = *World().healPowerController;
    for (const Game::Cell cell : World().gameFieldController->DryCells())
        if (heal.TakesHeal(cell)) heal.ForceHealCell(cell);
    EXPECT_THAT(Play("wait 1; lift MistGreenhouse_03; frames 2; sale-pass; sales"), IsEmpty());
    EXPECT_EQ(SaleOf("BundleHealOrb").State().currentCost, 1);
}

TEST_F(SalesTest, TheUpgradeFollowsItsKeeperAndNeverOffersOneThatCannotGrow) {
    OpenTheSeason(*this);
    EXPECT_FALSE(Upgrade().TryChooseTarget({"Keeper_6_0", "Keeper_6_3", "Shell_1"}, false));
    Play("spawn Keeper_6_1 0 0");
    ASSERT_TRUE(Upgrade().TryChooseTarget({"Keeper_6_1"}, false));
    EXPECT_THAT(Play("sale CreatureUpgrade; sales").back(), HasSubstr("creature_upgrade_premium_1"));
    Play("spawn Keeper_6_1 0 0 2");
    Merge(*this, "Keeper_6_1");
    EXPECT_THAT(Play("sales"), ElementsAre(HasSubstr("creature_upgrade_premium_2")));
    Play("spawn Keeper_6_2 0 0 2");
    Merge(*this, "Keeper_6_2");
    EXPECT_THAT(Play("count Keeper_6_3; sales"), ElementsAre("1"));

    Play("spawn Keeper_3_1 0 0 2");
    ASSERT_TRUE(Upgrade().TryChooseTarget({"Keeper_3_1"}, false));
    EXPECT_THAT(Play("sale CreatureUpgrade; sales").back(), HasSubstr("creature_upgrade_common_1"));
    for (const bool staysActive : {true, false}) {
        World().contentLayer->GetEntities(Game::EntityType("Keeper_3_1")).front()->Remove();
        EXPECT_EQ(Upgrade().IsActive(), staysActive);
    }
}

TEST_F(SalesTest, AnUpgradeTakesAKeeperThatIsAwakeAndElseOneOutOfItsBed) {
    Play("start; spawn CreatureHome_0 0 0; spawn Keeper_3_1 0 0; tire");
    Wait(*this, 15);
    const Ref<Game::GameEntity> sleeper = World().contentLayer->GetEntities(Game::EntityType("Keeper_3_1")).at(0);
    Play("spawn Keeper_3_1 0 0");
    Upgrade().SetState({.targetEntityType = "Keeper_3_1"});
    for (const char* grown : {"1", "2"}) {
        ASSERT_TRUE(World().restController->IsInRestPlace(*sleeper));
        EXPECT_THAT(Play("sale CreatureUpgrade; buy creature_upgrade_common_1; frames 3; count Keeper_3_2; sales"),
                    ElementsAre(grown));
    }
    EXPECT_THAT(Play("garden; count Keeper_3_1"), ElementsAre("0"));
}

using IslandChestsTest = BackendTest;

TEST_F(IslandChestsTest, NoChestIsSoldOnceTheIslandsShopIsBoughtOut) {
    Play("start; island; sale LocationEventChests; wait 11; dialogs");
    EXPECT_TRUE(SaleOf("LocationEventChests").IsActive());
    LocationEventShopRewardsManager& shop = *AppManager::locationEventShopRewardsManager;
    while (const auto* prize = shop.GetCheapestProduct("october")) shop.IncrementBuyCount(*prize);
    EXPECT_THAT(Play("wait 0.4; sales; dialogs"), ElementsAre(""));
    EXPECT_THAT(Play("sale LocationEventChests; frames 2; sales"), IsEmpty());
}

TEST_F(IslandChestsTest, OneChestIsFreeEveryEightHoursAndShowsItselfOnArrival) {
    Play("start");
    LiveEvent& event = AppManager::events->GetInfo("october");
    event.SetDialogShown(EventDialogType::Announcement);
    event.SetDialogShown(EventDialogType::LocationInfo);
    EXPECT_THROW(When::ActiveEvent("never")->Start({&SaleOf("BundleCoins"), &World()}), std::invalid_argument);
    const SaleCondition isActive = When::ActiveEvent("october");
    isActive->Start({&SaleOf("BundleCoins"), &World()});
    EXPECT_FALSE(isActive->IsTrue());
    Play("event-qualify october; frames 1");
    clocks.unixTime += 2 * Orvalib::TimeTools::DAY;
    Play("away 1; wait 0.4; wallet Gem 8");
    EXPECT_TRUE(isActive->IsTrue());
    isActive->Stop();

    Play("island");
    for (const auto [cell, model] : World().terrainLayer->GetAllCells()) World().terrainLayer->ForceHeal(cell);
    EXPECT_THAT(Play("frames 2; sale-pass; frames 2; labels saleWidgets"), Contains("!"));
    EXPECT_THAT(Play("island; wait 0.5; dialogs"), ElementsAre("LocationEventChestsSaleDialog"));

    EXPECT_THAT(Play("click event_chest_0/buyButton; click event_chest_1/buyButton; wallet Gem"), ElementsAre("8"));
    Play("wait 0.4; click buttonConfirmation");
    EXPECT_ANY_THROW(Play("click event_chest_0/buyButton"));
    EXPECT_THAT(Play("wait 1.2; count LocationEventOrb; wallet Gem; labels timer"),
                ElementsAre("2", "0", StartsWith("Free again in")));
    EXPECT_THAT(Play("key Escape; wait 0.3; island; wait 0.5; dialogs; away 28800; wait 2; dialogs"),
                ElementsAre("", "LocationEventChestsSaleDialog"));
}

}  // namespace
