/*
 * Follows three things that turn into goods: a seed that grows by itself and faster under rain, a
 * cloud that spends its charges on showers or drops, and a trace that leaves its cell when clicked
 * and pays out later. The fixture sets their numbers, a test may change them before it starts the
 * board, and then Wait and Step move the time. Several tests reload halfway, to show that time
 * left, charges and goods still owed outlast a load.
 */
#include "game/data/TechEntities.h"
#include "game/land/goods/RainController.h"
#include "game/land/storage/EntityContainerController.h"
#include "tests/support/MergeTest.h"

using namespace Game;
using Orvalib::FloatRange;

namespace {

struct Growth : MergeTest {
    Growth() {
        seed.growTo = DropFormula::Create("a");
        seed.growTime = FloatRange(20);
        seed.rainApplicable = true;

        cloud.flying = cloud.rain = true;
        cloud.rainAmount = 15;
        cloud.rainCharges = 2;
        cloud.rainDropFormula = DropFormula::Create("b");

        trace.crypticTrace = trace.emptyStorageDestroyer = true;
        trace.crypticTraceDelay = FloatRange(2);
        trace.storages["inside"] = {};
        trace.manufactures["work"] = {{}, DropFormula::Create("b"), {1, 1}, "inside", true};
        trace.extractors = {{.storage = "inside"}};
    }

    bool Click(EntityType type) const {
        return board.Manager().messages->SendMessage(EntityMessage::click, board.First(type));
    }
    float TimeLeft() const { return board.First("seed").Get<Growing>()->timeRemaining; }
    int Charges() const { return board.First("cloud").Get<Rain>()->charges; }
    void DropCloudOn(Vector2 cell) {
        Carry(board.First("cloud"), {cell});
        Drags().StopDragging(false);
    }

    EntityDescription& seed = catalogue.Add("seed");
    EntityDescription& cloud = catalogue.Add("cloud");
    EntityDescription& trace = catalogue.Add("trace");
};

TEST_F(Growth, APlantTurnsIntoItsResultAndGoesOnAfterALoad) {
    seed.growTo = DropFormula::Create("a*2");
    board.Start("seed . seed:3");
    // 15 and 4.8 make 19.8 seconds, just short of the 20 that growth takes, and 0.4 more passes
    // it. The hour of absence between them must count for nothing.
    Wait(15);
    board.Reload(3'600'000);
    Wait(4.8);
    EXPECT_EQ(board.Count("a"), 0);
    Wait(0.4);
    EXPECT_EQ(board.Text(), Drawn("a a seed:3"));
}

TEST_F(Growth, OnlyPlantsThatGrowOfflineUseTheTimeAway) {
    seed.growOffline = true;
    board.Start("seed");
    board.Reload(60'000);
    Step();
    EXPECT_EQ(board.Text(), Drawn("a"));
}

TEST_F(Growth, NothingGrowsInTheHandOrInAnOrb) {
    board.Start("seed .");
    Carry(board.First("seed"), {{1, 0}});
    // 21 seconds, more than growth takes, go by twice: in the hand and then in the orb. Over 19 of
    // the 20 must still be left.
    Wait(21);
    Drags().StopDragging(false);
    board.Manager().Get<EntityContainerController>()->CreateContainer(OrbType::Standard,
                                                                      PackOf(Entities{&board.First("seed")}), {});
    Wait(21);
    EXPECT_GT(TimeLeft(), 19);
}

TEST_F(Growth, EachShowerSpendsAChargeAndTheLastTakesTheCloud) {
    board.Start(". seed");
    board.Put("cloud", {0, 0});
    DropCloudOn({1, 0});
    Wait(1);
    // 20 less 15 for the shower and about one for the waiting. The next shower takes 15 from these
    // 4, which ends the growth.
    EXPECT_NEAR(TimeLeft(), 4, 0.1);
    board.Reload();
    EXPECT_EQ(Charges(), 1);
    DropCloudOn({1, 0});
    Wait(1);
    EXPECT_EQ(board.Text(), Drawn(". a"));
    EXPECT_EQ(board.Count("cloud"), 0);
}

TEST_F(Growth, ACloudKeepsItsChargesUnlessItStaysOverAPlantThatCanGrow) {
    board.Start("c seed:3 seed");
    board.Put("cloud", {0, 0});
    subscriptions += board.Manager().Get<RainController>()->TargetChangedEvent.Subscribe([this](GameEntity* plant) {
        if (plant) heard.push_back(plant->id);
    });
    // First over seed:3, which cannot grow, then over c: neither is reported as a target.
    for (const float x : {1.f, 0.f}) {
        DropCloudOn({x, 0});
        Wait(1);
    }
    EXPECT_EQ(heard, Lines());
    DropCloudOn({2, 0});
    EXPECT_EQ(heard, Lines{"seed@2,0"});
    // Long enough to have a target but not to rain, so both charges remain when the cloud is taken
    // away.
    Wait(0.3);
    DropCloudOn({0, 0});
    Wait(1);
    EXPECT_EQ(Charges(), 2);
}

TEST_F(Growth, ACloudRainsOnThePlantThatItCoversOnTheScreen) {
    cloud.altitude = 1.8f;  // its shadow falls two cells lower
    // The seed lies two columns and two rows from the cell where the cloud is. Dropped or clicked,
    // the cloud must end up in the seed's cell with one charge spent.
    for (const bool isClicked : {false, true}) {
        board.Start(". . .\n . . .\n . . seed");
        board.Put("cloud", {0, 0});
        if (isClicked) Click("cloud");
        else DropCloudOn({0, 0});
        Wait(1);
        EXPECT_NEAR(TimeLeft(), 4, 0.2) << isClicked;
        EXPECT_EQ(Charges(), 1);
        EXPECT_EQ(board.First("cloud").GetCell(), board.First("seed").GetCell());
    }
}

TEST_F(Growth, AClickOnACloudGivesItsDropAlsoWithoutRoom) {
    board.Start(".");
    board.Put("cloud", {0, 0});
    // The cloud takes no room on the ground, so the first b lands in the only cell. The second
    // finds it full and comes in an orb, and with both charges spent the cloud is gone.
    EXPECT_TRUE(Click("cloud"));
    EXPECT_TRUE(Click("cloud"));
    EXPECT_EQ(board.Text(), Drawn("b"));
    EXPECT_EQ(board.Count(OrbType::Standard), 1);
    EXPECT_EQ(board.Count("cloud"), 0);
}

TEST_F(Growth, WhatCloudsHaveRainedIsMissingFromTheOneTheyMergeInto) {
    catalogue.AddChain("Clouds", {"small", "big"});
    for (const auto& [type, charges] : {std::pair("small", 3), {"big", 7}}) {
        catalogue[type].flying = catalogue[type].rain = true;
        catalogue[type].rainCharges = charges;
    }
    catalogue["small"].mergeableInto = DropFormula::Create("big*2");
    // Two big clouds hold 14 when full, and each charge that the small ones have spent is taken
    // off: one click leaves 13, three leave 11. Each click goes to a different cloud.
    for (const auto& [clicks, left] : {std::pair(0, 14), {1, 13}, {3, 11}}) {
        board.Start("small small small . . .");
        const Entities clouds = board.Layer().GetEntities(EntityType("small"));
        for (int click = 0; click < clicks; ++click)
            board.Manager().messages->SendMessage(EntityMessage::click, *clouds.at(click));
        Merges().StartRoutine(Merges().MergeAny(clouds.front(), 3, nullptr));
        Wait(2);
        int charges = 0;
        for (const GameEntity* merged : board.Layer().GetEntities(EntityType("big")))
            charges += merged->Get<Rain>()->charges;
        EXPECT_EQ(charges, left);
    }
}

TEST_F(Growth, ATraceFreesItsCellAndWaitsForRoom) {
    board.Start("trace . . c");
    EXPECT_TRUE(Click("trace"));
    EXPECT_FALSE(Click("trace"));
    EXPECT_EQ(board.Text(), Drawn(". . . c"));
    Wait(5);
    // Three cells are empty all this time, yet b comes only once c has left the fourth: not every
    // empty cell counts as room.
    EXPECT_EQ(board.Count("b"), 0);
    board.First("c").Remove();
    Wait(1);
    EXPECT_EQ(board.Count("b"), 1);
    EXPECT_EQ(board.Count("trace"), 0);
}

TEST_F(Growth, ATraceGivesItsGoodsOnceWheneverTheWorldIsLoaded) {
    // The times fall before the delay of 2 seconds, just after it and long after. The board of two
    // cells lacks the distant cell that the test above waits for, and the goods must come after
    // the load even so.
    for (const char* drawing : {"trace .", "trace . . . ."})
        for (const double seconds : {0.5, 2.2, 4.0}) {
            board.Start(drawing);
            Click("trace");
            Wait(seconds);
            board.Reload();
            Wait(3);
            EXPECT_EQ(board.Count("b"), 1) << drawing << " after " << seconds;
            EXPECT_EQ(board.Count("trace"), 0);
        }
}

TEST_F(Growth, ATraceOnDryGroundStays) {
    // The longer board from the test above with only the :3 added, so it is not a lack of room
    // that refuses the click.
    board.Start("trace:3 . . . .");
    EXPECT_FALSE(Click("trace"));
}

}  // namespace
