/*
 * Puts presses beside resources on small drawn boards, lets time pass, and reads back the board or
 * the state of the line for "a". The tests change the catalogue first and start a board
 * afterwards. A line goes from ExpectationState through PreparingState to ProducingState and back,
 * 2 + 10 = 12 seconds in all, unless its resource goes away; with a full storage it does not set
 * out at all.
 */
#include "game/land/goods/ProductionController.h"

#include "game/data/TextHash.h"
#include "game/land/storage/StorehouseController.h"
#include "tests/support/MergeTest.h"

using namespace Game;

namespace {

// The press prepares for 2 seconds and then turns an "a" beside it into a "c" in 10.
struct Production : MergeTest {
    Production() { press.zones["near"] = {.size = 1}; }

    ProductionConfig& AddLine(const char* resource, const char* result) {
        return press.productionConfigs[resource] = {.name = resource,
                                                    .productionTime = 10,
                                                    .resultFormula = DropFormula::Create(result),
                                                    .zoneHash = TextHash("near"),
                                                    .delayBeforeProduction = 2,
                                                    .destroyResources = true,
                                                    .whiteListFilter = EntityFilter::Create(resource),
                                                    .productionTimeToReturnResource = 3};
    }

    // Looks only at the first press and its line for "a"; a second press or a line for "b" has to
    // be judged by the board.
    std::string State() const {
        return board.First("press").Get<ProductionItem>()->productionProcessMap[TextHash("a")].controllerState->stateId;
    }

    EntityDescription& press = catalogue.Add("press");
    // Must stay below press: members are initialised in order of declaration, and AddLine writes
    // into press.
    ProductionConfig& line = AddLine("a", "c");
};

TEST_F(Production, ALinePreparesProducesAndWaitsAgain) {
    board.Start("press a a");
    Wait(1.8);
    EXPECT_EQ(State(), "PreparingState");
    // 1.8 + 10 = 11.8 seconds, just short of the 12 at which the result comes. Afterwards the line
    // rests, as the second "a" lies two cells away, outside the zone of size 1.
    Wait(10);
    EXPECT_EQ(State(), "ProducingState");
    Wait(0.5);
    EXPECT_EQ(State(), "ExpectationState");
    EXPECT_EQ(board.Text(), Drawn("press c a"));
}

TEST_F(Production, ALineWaitsWithoutAnAwakeResourceAndBesideAForbiddenThing) {
    // "press" is on the white list so that the last drawing shows two presses not using each other
    // up. In the others the "a" is too far off, it or the press is on unhealed ground, or a
    // forbidden "b" is near.
    line.whiteListFilter = EntityFilter::Create("a,press");
    line.blackListFilter = EntityFilter::Create("b");
    for (const char* drawing : {"press . a", "press a:3", "press:3 a", "a press b", "press press"}) {
        board.Start(drawing);
        Wait(0.2);
        EXPECT_EQ(State(), "ExpectationState") << drawing;
    }
}

TEST_F(Production, AWaitingLineNoticesEveryChangeOfItsZone) {
    line.blackListFilter = EntityFilter::Create("b");
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"press .", [&] { board.Put("a", {1, 0}); }},
        {"press . a", [&] { Drag({2, 0}, {1, 0}); }},
        {"press . a", [&] { Drag({0, 0}, {1, 0}); }},
        {"press a:3", [&] { board.Terrain().ForceHeal(Cell{1, 0, 0}); }},
        {"press:3 a", [&] { board.Terrain().ForceHeal(Cell{0, 0, 0}); }},
        {"a press b", [&] { board.First("b").Remove(); }},
        {". a", [&] { board.Put("press", {0, 0}); }},
    };
    for (const auto& [drawing, change] : changes) {
        board.Start(drawing);
        Wait(0.2);
        change();
        Wait(0.2);
        EXPECT_EQ(State(), "PreparingState") << drawing;
    }
}

TEST_F(Production, OneLineWorksAtATimeAndAResourceServesOneProducer) {
    AddLine("b", "c");
    board.Start("a press b");
    // One piece takes 12 seconds, so two lines working side by side would have made both by now.
    Wait(13);
    EXPECT_EQ(board.Count("c"), 1);
    Wait(12);
    EXPECT_EQ(board.Text(), Drawn("c press c"));

    // The empty cell gives a second "c" room to lie, so an "a" used by both presses would show.
    board.Start("press a press .");
    Wait(25);
    EXPECT_EQ(board.Text(), Drawn("press c press ."));
}

TEST_F(Production, AResourceMayBeAwayOnlyForTheGraceTime) {
    board.Start("press a .");
    Wait(3);
    Drag({1, 0}, {2, 0});
    Drag({2, 0}, {1, 0});
    EXPECT_EQ(State(), "ProducingState");
    Drag({1, 0}, {2, 0});
    Wait(2.2);
    EXPECT_EQ(State(), "ExpectationState");
    EXPECT_EQ(board.Manager().Get<ProductionController>()->NumBusyItems(), 0);
}

TEST_F(Production, AResourceThatGoesInTheLastSecondGivesNothing) {
    board.Start("press a");
    // Half a second before the end at 12. The next wait runs to 16.5, past that end and the 3
    // seconds of grace.
    Wait(11.5);
    board.First("a").Remove();
    Wait(5);
    EXPECT_EQ(board.Text(), Drawn("press ."));
}

TEST_F(Production, NothingPushesWhatTakesPartInIt) {
    const std::tuple<const char*, Vector2Int, Vector2, const char*> drops[] = {
        {"c . press a .", {0, 0}, {3, 0}, ". c press a ."},                        // onto the resource
        {"c . press a .", {0, 0}, {2, 0}, ". c press a ."},                        // onto the press
        {"press a b _ c\n_ _ b _ _", {4, 0}, {2, 1}, "press a b _ c\n_ _ b _ _"},  // onto one that wants its place
    };
    for (const auto& [before, from, to, after] : drops) {
        board.Start(before);
        Wait(3);
        Drag(from, to);
        EXPECT_EQ(board.Text(), Drawn(after));
        EXPECT_EQ(State(), "ProducingState");
    }
}

TEST_F(Production, AFullStorageBlocksUntilSomethingIsTaken) {
    press.storages["shelf"] = {.size = 1};
    line.storageHash = TextHash("shelf");
    board.Start("a press a");
    // The first "a" fills the shelf at 12 seconds; with room left, the second would be under way
    // by 15.
    Wait(15);
    EXPECT_EQ(State(), "ExpectationState");
    // This check also does the taking: without the call the shelf stays full and the line goes on
    // waiting.
    EXPECT_EQ(TypesOf(*board.Manager().storehouseController->AnySource(board.First("press"))->TryExtract()),
              EntityTypeList{"c"});
    Step();
    EXPECT_EQ(State(), "PreparingState");
}

TEST_F(Production, ASelfDestroyingLineLeavesItsNeighbourAlone) {
    line.selfDestroyAfterProduce = true;
    board.Start("press a press");
    Wait(13);
    // Both presses have become a "c" on their own cells, and the "a" is still there although
    // destroyResources is set.
    EXPECT_EQ(board.Text(), Drawn("c a c"));
}

TEST_F(Production, ALoadedLineGoesOnAndGivesItsResultOnce) {
    line.productionTime = line.delayBeforeProduction = 0.1f;
    // The total is 20 frames whenever the load happens, so the load moves through the work frame
    // by frame. A result given twice would show in the third cell.
    for (int frames = 0; frames < 20; ++frames) {
        board.Start("press a .");
        for (int i = 0; i < frames; ++i) Step();
        board.Reload();
        for (int i = frames; i < 20; ++i) Step();
        EXPECT_EQ(board.Text(), Drawn("press c .")) << "loaded after frame " << frames;
    }
}

}  // namespace
