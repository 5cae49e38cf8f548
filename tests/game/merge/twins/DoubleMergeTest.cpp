#include <gmock/gmock.h>

#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Device.h"
#include "game/land/storage/EntityContainerController.h"
#include "game/merge/MergeController.h"
#include "game/merge/twins/DoubleMergeContainerController.h"
#include "game/merge/twins/DoubleMergeManager.h"
#include "game/merge/twins/DoubleMergeSpawnController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/BoardTest.h"
#include "tests/support/DeedTest.h"

using namespace App;
using namespace Game;
using testing::ElementsAre;

namespace {

using Answer = DoubleMergeContainerType;
const EntityType dome = "DoubleMergeContainer";

// Domes last 100 seconds. The shipped settings warn 20 seconds before the end, and extend by 60.
struct Domes : BoardTest {
    Domes() {
        EntityDescription& glass = catalogue.Add(dome);
        glass.doubleMergeContainer = true;
        glass.storages["inside"] = {};
        glass.extractors = {{.message = EntityMessage::bought, .storage = "inside", .forceExtract = true}};
        for (const EntityType type : {"a", "house"}) catalogue[type].doubleMergeLifetime = 100'000;
    }

    DoubleMergeContainerController& Containers() const {
        return *board.Manager().Get<DoubleMergeContainerController>();
    }
    DoubleMergeSpawnController& Spawner() const { return *board.Manager().Get<DoubleMergeSpawnController>(); }
    GameEntity* Twin(EntityType type) const { return Containers().CreateBy(board.First(type), false); }

    // The chances of "a": in general, towards five, towards three, and for free.
    void SetChances(std::string_view chances) const {
        AppManager::doubleMerge->AddTable(
            fmt::format("id,double_merge,dm_probability,dm_merge5_probability,"
                        "dm_merge3_probability,dm_free_probability\na,True,{}\nb,True,1,0,0,0",
                        chances),
            "test");
    }
    void Pass(int seconds) {
        clocks.unixTime = clocks.unixTime + seconds * std::int64_t{1000};
        Step();
    }
};

TEST_F(Domes, EachSolverAnswersByItsChancesAndTheNumberOnTheBoard) {
    using enum ProbabilitySolverType;
    const struct {
        ProbabilitySolverType solver;
        const char *chances, *drawing;
        Answer answer;
    } cases[] = {
        {Regular, "1,0,0,0", "a", Answer::Regular},        {Regular, "0,1,1,1", "a a", Answer::None},
        {GuaranteedFree, "0,0,0,0", "a a", Answer::Free},  {GuaranteedFree, "1,1,1,1", "a", Answer::None},
        {Extended, "0,1,0,0", "a a a a", Answer::Regular}, {Extended, "0,0,1,0", "a a", Answer::Regular},
        {Extended, "0,1,1,0", "a a a", Answer::None},      {Extended, "0,0,0,1", "a a a", Answer::Free},
        {Extended, "1,0,0,0", "a", Answer::Regular},
    };
    for (const auto& one : cases) {
        SetChances(one.chances);
        board.Start(one.drawing);
        Spawner().probabilitySolver = one.solver;
        EXPECT_EQ(Spawner().Decide(board.First("a")), one.answer) << one.chances << " on " << one.drawing;
    }
}

TEST_F(Domes, ARuleOfAScenarioComesFirstAndMayForbidAllOthers) {
    SetChances("0,0,0,0");
    board.Start("a a b");
    Spawner().RegisterOverrideRule(this, {"a", ProbabilitySolverType::GuaranteedFree, true});
    EXPECT_EQ(Spawner().Decide(board.First("a")), Answer::Free);
    EXPECT_EQ(Spawner().Decide(board.First("b")), Answer::None);
    Spawner().UnregisterOverrideRule(this);
    EXPECT_EQ(Spawner().Decide(board.First("b")), Answer::Regular);
}

TEST_F(Domes, ADomeTakesTheCellsOfItsTwinAndPushesNothingAside) {
    board.Start(R"(
        + +     . . c
        + house . . c )");
    board.Manager().Get<EntityContainerController>()->CreateContainer("Orb", PackOf(Entities{&board.At({4, 0})}), {});
    const std::string id = Twin("house")->id;
    EXPECT_FALSE(Twin("house"));
    board.Reload();
    EXPECT_EQ(board.Text(), Drawn("+ + + + . \n + house + DoubleMergeContainer c"));

    Containers().OpenById(id);
    Step();
    EXPECT_EQ(board.Text(), Drawn("+ + + + . \n + house + house c"));
}

TEST_F(Domes, ADomeWarnsOnceAndVanishesWithItsTwin) {
    board.Start("a .");
    Twin("a");
    int warnings = 0;
    const Subscription counting = Containers().WarningEvent.Subscribe([&](GameEntity&) { ++warnings; });
    for (const auto& [seconds, expected] : {std::pair{79, 0}, {2, 1}, {18, 1}}) {
        Pass(seconds);
        EXPECT_EQ(std::pair(warnings, board.Count(dome)), std::pair(expected, 1));
    }
    Pass(1);
    EXPECT_EQ(board.Text(), Drawn("a ."));
}

TEST_F(Domes, AClockThatIsSetRightDoesNotLengthenTheLifeOfADome) {
    board.Start("a .");
    Pass(5000);
    Twin("a");
    Pass(-5000);
    Pass(99);
    EXPECT_EQ(board.Count(dome), 1);
    Pass(1);
    EXPECT_EQ(board.Count(dome), 0);
}

TEST_F(Domes, AClockThatWasBehindForAWhileTakesNothingFromTheLifeOfADome) {
    board.Start("a .");
    Twin("a");
    for (const int seconds : {-3600, 3600, -86400, -3600, 90000 + 99}) Pass(seconds);
    EXPECT_EQ(board.Count(dome), 1);
    Pass(1);
    EXPECT_EQ(board.Count(dome), 0);
}

TEST_F(Domes, OnlyTheFirstThatRanOutWhileThePlayerWasAwayGetsMoreTime) {
    board.Start(". a .");
    const std::string first = Twin("a")->id;
    Twin("a");
    clocks.unixTime = clocks.unixTime + 500'000;
    board.Reload(500'000);
    Pass(59);
    EXPECT_EQ(board.Count(dome), 1);
    EXPECT_TRUE(Containers().IsOnOffer(first));
    clocks.unixTime = clocks.unixTime + 500'000;
    board.Reload(500'000);
    EXPECT_EQ(board.Count(dome), 0);
}

TEST_F(Domes, ADomeThatRanOutWhileThePhoneWasPutAsideGetsMoreTime) {
    board.Start("a .");
    Twin("a");
    Device::GoToBackground();
    Device::ReturnAt(clocks.unixTime + 500'000);
    Pass(59);
    EXPECT_EQ(board.Count(dome), 1);
    Pass(61);
    EXPECT_EQ(board.Count(dome), 0);
}

TEST_F(Domes, ADomeThatWasPaidForOpensAfterALoadHoweverLate) {
    board.Start("a .");
    Containers().OpenById(Twin("a")->id);
    clocks.unixTime = clocks.unixTime + 500'000;
    board.Reload(500'000);
    EXPECT_EQ(board.Text(), Drawn("a a"));
}

// Flowerbed_4 costs 2 gems, and its dome lasts three minutes.
constexpr const char* twinInGarden = "start; sweep; garden; heal 0 0; look 0 0; twin Flowerbed_4 0 0; wait 0.6";

using DomeOffer = GameTest;

TEST_F(DomeOffer, MergesLeaveDomesInTheGardenButNotInLevels) {
    for (const auto& [stage, domes] : {std::pair{"garden", 1}, {"level 3", 0}}) {
        Play(fmt::format("start; {}; sweep; spawn Flowerbed_4 0 0 3", stage));
        AppManager::doubleMerge->AddTable("id,double_merge,dm_probability,double_merge_lifetime\nFlowerbed_5,True,1,60",
                                          "");
        World().StartRoutine(
            World().mergeController->MergeAny(World().contentLayer->GetEntities(EntityType("Flowerbed_4"))[0], 3));
        EXPECT_THAT(Play("wait 3; count Flowerbed_5; count DoubleMergeContainer"),
                    ElementsAre("1", std::to_string(domes)));
    }
}

TEST_F(DomeOffer, ADomeThatRunsOutWaitsForItsOfferAndThisForThePurchaseOfGems) {
    for (const auto& [button, gems, flowers] :
         {std::tuple{"buttonClose", "50", 0}, {"buttonBuy; wait 0.4; click buttonConfirmation", "48", 1}}) {
        Play(twinInGarden);
        Play("wallet Gem 0; tapcell 0 0; wait 0.5; click buttonBuy; wait 0.5; key Escape");
        AppManager::purchaseManager->SetProductFree("gems_1", true, this);
        clocks.unixTime = clocks.unixTime + 200'000;
        Play("buy gems_1");
        EXPECT_THAT(Play("wait 0.1; count DoubleMergeContainer"), ElementsAre("1"));
        Play(fmt::format("click {}; wait 0.5", button));
        EXPECT_THAT(Play("count DoubleMergeContainer; wallet Gem"), ElementsAre("0", gems));
        EXPECT_EQ(World().contentLayer->HealedEntitiesCount("Flowerbed_4"), flowers);
    }
}

const Deed deeds[] = {
    {.name = "BuyTwin",
     .prepare = twinInGarden,
     .act = "tapcell 0 0; wait 0.5; click buttonBuy; wait 0.4; click buttonConfirmation",
     .watched = {"Gem", "Flowerbed_4", "DoubleMergeContainer"}},
};
INSTANTIATE_TEST_SUITE_P(Domes, DeedTest, testing::ValuesIn(deeds), Deed::Name);

}  // namespace
