/*
 * Opens chests, hives and the like on drawn boards and compares what lies on the board, what is
 * still inside and which events came, in their order. Start builds the board and subscribes to its
 * controllers, so changes to the catalogue and to rule come before it, and a click or a wait after
 * it.
 */
#include "game/land/storage/ExtractionController.h"

#include "tests/game/land/storage/StorageTest.h"

using namespace Game;
using testing::ElementsAre;

namespace {

struct Extraction : StorageTest {
    // Subscribes after board.Start because the controllers are fetched from the board's manager.
    // All three events write into the same list, which is how their order can be checked.
    void Start(std::string_view drawing) {
        board.Start(drawing);
        ExtractionController& controller = *board.Manager().Get<ExtractionController>();
        listening += controller.ExtractionEvent.Subscribe([this](GameEntity&, ExtractionCause cause, auto) {
            heard.push_back(WriteText(typeOf<ExtractionCause>, &cause));
        });
        listening += controller.StillInProductionEvent.Subscribe([this](GameEntity&) { heard.push_back("wait"); });
        listening += board.Field().NoPlaceEvent.Subscribe([this](GameEntity&) { heard.push_back("no place"); });
    }

    EntityDescription& chest = AddChest("chest", "a*3");
    ExtractionProperties& rule = chest.extractors.front();
    Lines heard;
    // Declared after heard and so destroyed before it, as the handlers write into that list.
    Subscriptions listening;
};

TEST_F(Extraction, WhatFindsNoRoomStaysInsideAndComesFirstNextTime) {
    Start("chest . rock");
    // A second pack behind the chest's own three "a". After the first click the two that are left
    // stay in front of it, and the second click finds no room at all, so it is heard only as "no
    // place".
    Inside("chest").Add(PackOf(EntityTypeList{"b"}));
    Click("chest");
    Click("chest");
    Step();
    EXPECT_EQ(board.Text(), Drawn("chest a rock"));
    EXPECT_EQ(Held("chest"), "[a a] [b]");
    EXPECT_THAT(heard, ElementsAre("no place", "userHarvest", "no place"));
}

TEST_F(Extraction, AForcedRulePutsTheRestIntoAnOrb) {
    rule.forceExtract = true;
    Start("chest .");
    Click("chest");
    Step();
    // The chest is gone as well, since it was emptied by force: one "a" took the free cell and two
    // are in the orb.
    EXPECT_EQ(board.Text(), Drawn(". a"));
    EXPECT_EQ(Held("Orb"), "[a a]");
}

TEST_F(Extraction, ARuleMayPackAllIntoAnOrb) {
    rule.packInOrb = true;
    // There would be room for all three, so the orb comes from the rule and not from want of
    // space.
    Start("chest . . .");
    Click("chest");
    EXPECT_EQ(board.Count("a"), 0);
    EXPECT_EQ(Held("Orb"), "[a a a]");
    EXPECT_THAT(heard, ElementsAre("userHarvest"));
}

TEST_F(Extraction, AZoneTakesOnlyItsFreeCells) {
    chest.zones["near"] = {.size = 1};
    rule.zone = "near";
    // Within one cell of the chest there are a rock and a single free cell; the free cells further
    // off must stay empty.
    Start(". rock chest . .");
    Click("chest");
    EXPECT_EQ(board.Text(), Drawn(". rock chest a ."));
    EXPECT_EQ(Held("chest"), "[a a]");
}

TEST_F(Extraction, AnAutomaticRuleGivesAPackNowAndThenWhileTheWorldRuns) {
    AddChest("trace", "b", 3).extractors.front().message.reset();
    Start("trace . . . .");
    // The 2 locked seconds must not count: 0.45 seconds after unlocking there is still nothing, at
    // 0.8 the first "b" is out, and by 2.4 all three.
    clocks.gameLocked = true;
    Wait(2);
    clocks.gameLocked = false;
    Wait(0.45);
    EXPECT_EQ(board.Count("b"), 0);
    Wait(0.35);
    EXPECT_EQ(board.Count("b"), 1);
    Wait(1.6);
    EXPECT_EQ(board.Text(), Drawn(". b b b ."));
    EXPECT_THAT(heard, ElementsAre("autoSpawn", "autoSpawn", "autoSpawn"));
}

TEST_F(Extraction, WhatComesOutAtRemovalMayHaveTheCellOfItsHolder) {
    AddChest("vase", "b", 2).extractors = {{.storage = "inside", .extractBeforeRemove = true}};
    // The only cell is the vase's own, so a "b" can lie there only if that cell counts as free
    // during the removal.
    Start("vase");
    Wait(1);
    board.First("vase").Remove();
    EXPECT_EQ(board.Text(), Drawn("b"));
    EXPECT_THAT(heard, ElementsAre("remove"));
}

TEST_F(Extraction, AClickIsTakenAlsoWhenNothingComesOut) {
    AddHive();
    Start("chest:1 hive . . .");
    EXPECT_TRUE(Click("chest"));
    EXPECT_TRUE(Click("hive"));
    EXPECT_FALSE(
        board.Manager().Get<ExtractionController>()->SimulateMessage(EntityMessage::bought, board.First("hive")));
    catalogue["hive"].productionConfigs["press"].showTooltip = true;
    // Only this click is heard as "wait"; the earlier one on the same empty hive passed silently,
    // as showTooltip was not set yet.
    Click("hive");
    EXPECT_EQ(board.Count("a"), 0);
    EXPECT_THAT(heard, ElementsAre("wait"));
}

}  // namespace
