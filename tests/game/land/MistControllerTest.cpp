/*
 * Tests when a mist is offered, what opens it and how it clears. AddMists supplies rows of name,
 * territory, power, whether it is premium and the type of its gate; a board is then drawn in which
 * ~ and a number tell which mist lies on a cell. Opening has two stages: the mist counts as
 * removed at once, while its cells clear one after another over time, so tests read some results
 * directly and others after Wait. Events are collected as words in heard, which checks their order
 * as well.
 */
#include "game/land/MistController.h"

#include "game/core/board/MistLayer.h"
#include "game/data/AnimationsConfig.h"
#include "game/land/LifeForceController.h"
#include "game/touch/PickController.h"
#include "tests/support/LandTest.h"

using namespace Game;
using testing::ElementsAre;

namespace {

struct MistControllerTest : LandTest {
    // The names come in the order in which the controller holds its mists, and the ElementsAre
    // checks below depend on that.
    Lines Offered() const {
        Lines names;
        for (const MistGenerator* mist : Mists().GetItems(std::mem_fn(&MistGenerator::isVisible)))
            names.push_back(mist->name);
        return names;
    }
    bool Click(std::string_view name) const { return Mists().OnMessage(EntityMessage::click, *Mist(name).entity); }
    // Goes the way of a tap on the ground, not of a message to the mist's entity as Click does;
    // the two answer differently.
    void ClickCloud(int column) const {
        board.Manager().Get<PickController>()->PointClickEvent.Raise({column, 0, 0}, false);
    }
    LifeForceController& Force() const { return *board.Manager().Get<LifeForceController>(); }

    template <class... Args>
    void Hear(Event<Args...>& event, std::string word) {
        // The word is copied into the listener, because the parameter is gone by the time the
        // event is raised.
        listening += event.Subscribe([this, word](Args...) { heard.push_back(word); });
    }
};

TEST_F(MistControllerTest, TheLifeForceFollowsTheKeepersAndNeverOverflows) {
    board.Start("k3 k5 k5 a");
    // The force is the sum over the keepers, 3 + 5 + 5; a thing like a adds nothing.
    EXPECT_EQ(Force().TotalForce(), 13);
    EXPECT_EQ(Force().GetForce(board.First("a")), 0);
    listening += Force().DecreaseEvent.Subscribe([&](int force) { heard.push_back(std::to_string(force)); });
    Hear(Force().UpdateEvent, "update");
    board.First("k5").Remove();
    EXPECT_EQ(Force().TotalForce(), 8);
    // The loss is reported first, by its size, and the general update follows.
    EXPECT_THAT(heard, ElementsAre("5", "update"));

    Force().SetForceToMax();
    board.Put("k5", {0, 0});
    // Adding 5 to the largest int would overflow, so the total has to stay at the limit.
    EXPECT_EQ(Force().TotalForce(), std::numeric_limits<int>::max());
}

TEST_F(MistControllerTest, TheTwoThatAskLeastAreOfferedAndTheNextOnceOneHasCleared) {
    AddMists("mist1,T,99,False,\nmist2,T,10,False,\nmist3,T,20,False,\nmist1,T,30,False,");
    board.Start(".~1 .~2 .~2 .~3");
    // Of two rows with the same name the later one counts, 30 and not 99.
    EXPECT_EQ(Mists().TryGetMistPower("mist1"), 30);
    EXPECT_EQ(Mists().GetMaxMistName("T"), "mist1");
    Mists().OpenTerritory("mist2");
    // Mist 2 keeps its place among the two cheapest until its cells have cleared; only then does
    // mist1 move up.
    EXPECT_THAT(Offered(), ElementsAre("mist2", "mist3"));
    Wait(1);
    EXPECT_THAT(Offered(), ElementsAre("mist1", "mist3"));
}

TEST_F(MistControllerTest, PremiumMistsWithinReachAreOfferedBesideTwoBeyondIt) {
    AddMists("mist1,P,5,True,\nmist2,P,10,True,\nmist3,P,50,True,\nmist4,P,60,True,\nmist5,P,70,True,");
    board.Start(".~1 .~2 .~3 .~4 .~5 k5 k5");
    // A force of 10 reaches mist1 and mist2, and two more, mist3 and mist4, are shown beyond it.
    // With a force of 5 only mist1 is within reach, so the two beyond are mist2 and mist3.
    EXPECT_THAT(Offered(), ElementsAre("mist1", "mist2", "mist3", "mist4"));
    board.First("k5").Remove();
    EXPECT_THAT(Offered(), ElementsAre("mist1", "mist2", "mist3"));
}

TEST_F(MistControllerTest, ATapOpensOnlyWhatIsReadyAndOffersWhatIsForSale) {
    AddMists(
        "mist1,T,3,False,\nmist2,T,4,False,\nmist3,T,5,False,\nmist4,T,99,False,rock\n"
        "mist5,PremiumB,1,True,\nmist6,PremiumA,1,True,");
    const auto five = std::make_shared<App::Reward>("a", "five"), both = std::make_shared<App::Reward>("a", "both");
    fogs.AddProduct({"mist5"}, five);
    fogs.AddProduct({"mist5", "mist6"}, both);
    board.Start(".~1 .~2 .~3 .~4 .~5 .~6 k3");
    Hear(Mists().RefusedEvent, "no");
    listening += Mists().MistDialogEvent.Subscribe([&](const MistGenerator& mist) { heard.push_back(mist.name); });
    listening += fogs.PremiumOfferEvent.Subscribe(
        [&](const auto& offer) { heard.push_back(fmt::format("{} {}", offer.product.Id(), offer.dialog)); });

    EXPECT_TRUE(Click("mist2"));  // too weak
    board.Put("k5", {0, 0});
    // The force is now 8 and would pay for its 5, but mist1 and mist2 ask less and hold the two
    // places.
    EXPECT_TRUE(Click("mist3"));  // not offered
    EXPECT_FALSE(Click("mist4"));
    EXPECT_TRUE(Click("mist5") && Click("mist6") && Click("mist1"));
    // For mist5 the product with that mist alone is offered, not the one with both, and no refusal
    // follows. Opening mist1 is silent.
    EXPECT_THAT(heard,
                ElementsAre("mist2", "no", "mist3", "no", five->Id() + " PremiumTerritory2Dialog", "mist6", "no"));
    EXPECT_EQ(board.Text(), Drawn(". .~2 .~3 .~4 .~5 .~6 ."));

    heard.clear();
    // Column 0 has no mist any more and column 1 lifts mist2, for which the force now suffices.
    // The three refusals are left to columns 2, 3 and 4, whose mists stay.
    for (const int column : {0, 2, 3, 1, 4}) ClickCloud(column);
    EXPECT_THAT(heard, ElementsAre("no", "no", "no")) << "without the dialog or an offer";
    EXPECT_EQ(board.Text(), Drawn(". . .~3 .~4 .~5 .~6 ."));
}

TEST_F(MistControllerTest, AGateOpensAllThatLiesBehindIt) {
    AddMists("mist1,T,99,False,rock\nmist2,T,99,False,c\nmist3,T,99,False,rock");
    board.Start("rock .~1 .~2 .~3 .~4");
    const auto unlock = [&](Message::Data gate) {
        return Mists().OnMessage({EntityMessage::unlockMist, gate}, board.First("rock"));
    };
    // No data, an empty type and a type that is no gate here must all leave the mists shut.
    EXPECT_FALSE(unlock({}) || unlock(EntityType()) || unlock(EntityType("a")));
    EXPECT_TRUE(unlock(EntityType("rock")));
    // Mists 1 and 3 share the gate rock and open together. Mist 2 has another gate, and mist 4 has
    // no row at all.
    EXPECT_EQ(board.Text(), Drawn("rock . .~2 . .~4"));
}

TEST_F(MistControllerTest, AGateGoesOnlyWithTheMistThatItsKeyOpens) {
    catalogue["rock"].keyEntityType = "c";
    for (const bool isItsGate : {false, true}) {
        // The second round adds a row for mist1 again, which replaces the first.
        AddMists(fmt::format("mist1,T,99,False,{}", isItsGate ? "rock" : "house"));
        board.Start("rock . .~1");
        board.Put("c", {0, 0});
        Wait(1);
        // The key c fits rock in both rounds, but rock is used up only if it is the gate of a
        // mist.
        EXPECT_EQ(board.Count("rock"), isItsGate ? 0 : 1);
        EXPECT_EQ(Mists().IsMistRemoved("mist1"), isItsGate);
    }
}

TEST_F(MistControllerTest, ItClearsCellByCellAndFreesAThingWithItsLastCell) {
    AddMists("mist,T,0,False,");
    board.Start(R"(
        .~ .~     a~
        .~ house~ .~ )");
    Hear(Mists().FogClearedEvent, "territory");
    Hear(Mists().RemoveEvent, "removed");
    Hear(Mists().ClearingStartedEvent, "started");
    Hear(Mists().ClearedEvent, "cleared");
    Mists().OpenTerritory("mist");
    // Listens after the first cell has already cleared with the opening, which is why cell 01 is
    // missing from the words below.
    listening += board.Manager().mistLayer->OnCellUpdate.Subscribe([&](Cell cell) {
        const bool held = board.Field().IsEntityLocked(board.First("house"));
        heard.push_back(fmt::format("{}{}{}", cell.x, cell.y, held ? "" : " free"));
    });
    // A second order for a mist that is already opening changes nothing: the first three words are
    // heard once.
    Mists().OpenTerritory("mist");
    EXPECT_EQ(board.Text(), Drawn("+~ +~ a~ \n + house~ .~"));

    Wait(7 * (AnimationsConfig::Current().mistRemover.gap + frameTime));
    // The house covers four cells, of which 10 is the last to clear, and from that moment on it is
    // free.
    EXPECT_THAT(heard,
                ElementsAre("territory", "removed", "started", "11", "21", "00", "10 free", "20 free", "cleared"));
    EXPECT_EQ(board.Count("a"), 1);
}

TEST_F(MistControllerTest, TheConfirmedOfferOpensTheLeastAfterDialogsAndKeepers) {
    AddMists("mist1,T,5,False,\nmist2,T,3,False,");
    catalogue["k5"].category = EntityCategory::Creature;
    board.Start(".~1 a~2 k5");
    // Captured by reference below, so setting it to false later closes the dialog for the
    // controller as well.
    bool dialog = true;
    const Subscription holding = Mists().IsDialogOpenEvent.Subscribe([&] { return dialog; });
    Mists().OpenReadyTerritoryWithSmallestPower();
    // The force of 5 would do for either mist, and the one that asks 3 is taken. It counts as
    // removed although the dialog still holds back the clearing.
    EXPECT_TRUE(Mists().IsMistRemoved("mist2"));
    Wait(2);
    dialog = false;
    Wait(0.9);
    // Closing the dialog is not enough: 0.9 s later the cloud is still there, and it has cleared
    // after another 1.2 s.
    EXPECT_EQ(board.Text(), Drawn(".~1 a~2 ."));
    Wait(1.2);
    EXPECT_EQ(board.Text(), Drawn(".~1 a ."));
}

TEST_F(MistControllerTest, WhatIsMadeUnderMistIsHeldUntilItLeaves) {
    board.Start(".~ .");
    GameEntity& thing = board.Put("a", {0, 0});
    EXPECT_TRUE(board.Field().IsEntityLocked(thing));
    thing.layerInteraction->SetSnapTarget({1, 0, 0});
    // The lock ends as soon as the thing has a target outside the mist, without a frame being run.
    EXPECT_FALSE(board.Field().IsEntityLocked(thing));
}

TEST_F(MistControllerTest, AnUnknownNameOpensNothing) {
    board.Start(".~");
    Mists().OpenTerritory("elsewhere");
    EXPECT_THAT(log.TakeErrors(), ElementsAre("This world has no mist elsewhere to open"));
}

TEST_F(MistControllerTest, ARenamedMistTakesTheRowOfItsNewName) {
    AddMists("mist1,T,5,False,\nother,U,7,False,");
    board.Start(".~1 .~2");
    const GameEntity& entity = *Mist("mist1").entity;
    // Neither its own name nor one that another mist on the board bears is accepted.
    EXPECT_FALSE(Mists().TryUpdateName(entity, "mist1") || Mists().TryUpdateName(entity, "mist2"));
    EXPECT_TRUE(Mists().TryUpdateName(entity, "other"));
    EXPECT_EQ(Mist("other").power, 7);
    // The mist takes over the territory of the new row along with its power. T is left without a
    // mist and so counts as cleared, while U now has one.
    EXPECT_TRUE(Mists().IsFogCleared("T") && !Mists().IsFogCleared("U"));
}

}  // namespace
