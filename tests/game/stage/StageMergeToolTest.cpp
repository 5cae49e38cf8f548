/*
 * Checks how a saved world is carried over into a new design of the same stage. The tests draw
 * one-row worlds as text, put things and mists on them, pass both worlds to StageMergeTool::Merge
 * and compare the merged state with short lists or with JSON. Land the player has explored keeps
 * the player's things, while dry or misty land takes what the design puts there. Several tests
 * feed a merged state into another merge, because heal, opened mists and revived landmarks have to
 * survive a design that lacks their ground.
 */
#include "game/stage/StageMergeTool.h"

#include <numeric>
#include <random>

#include "app/AppManager.h"
#include "engine/data/Json.h"
#include "game/land/FogOfWarManager.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/support/FrameTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Worlds of one row. Its cells are "spent/required"; "~" before that is decorative, "!" super-dry, and "-" no cell.
struct StageMerge : FrameTest {
    StageMerge() {
        catalogue.Add("rose");
        // A thing two cells wide also covers the cell to the left of its position, so a bench at 9
        // stands on 8 and 9.
        catalogue.Add("bench").size = {2, 1};
        catalogue.Add("keeper").flying = true;
        catalogue.Add("gazebo").territoryKey = "Gazebo";
    }

    static GameWorldState Row(const std::vector<std::string>& cells) {
        GameWorldState state;
        for (int x = 0; x < std::ssize(cells); ++x) {
            const std::string& text = cells[x];
            if (text == "-") continue;
            // The digits are read right beside the slash, so a leading "~" or "!" does not disturb
            // them, and each number has to be a single digit.
            const std::size_t slash = text.find('/');
            state.terrain.models.push_back({.healRequired = text[slash + 1] - '0',
                                            .healSpent = text[slash - 1] - '0',
                                            .position = {x, 0, 0},
                                            .isDecorative = text[0] == '~',
                                            .superDry = text[0] == '!'});
        }
        return state;
    }

    void Put(GameWorldState& state, std::string_view id, EntityType type, int x) {
        state.AddEntity(id, catalogue[type], {x, 0, 0});
    }

    // The mist entity itself stands at 0 whatever it covers; only the influence says which cells
    // are hidden. The reference points into the given state, so a caller can still set opened on
    // it.
    MistGenerator& PutMist(GameWorldState& state, const std::string& name, const std::vector<int>& covered) {
        Put(state, name, "Mist", 0);
        MistGenerator& mist = state.entities.mist.map[name];
        mist.name = name;
        mist.influence.clear();
        for (const int x : covered) mist.influence.push_back({x, 0, 0});
        return mist;
    }

    // "id@x"
    static Lines Things(const GameWorldState& state) {
        Lines things;
        for (const auto [id, type] : state.layer.map) {
            const Cell cell = state.entities.layerInteraction.map.Find(id)->SnapTarget();
            // Where a thing is drawn and the cell it belongs to must agree after a merge. This is
            // checked for mists too, though they are left out of the returned list.
            EXPECT_EQ(CellAt(state.entities.position.map.Find(id)->Position()), Cell(cell.x, cell.y, 0)) << id;
            if (type != EntityType("Mist")) things.push_back(fmt::format("{}@{}", id, cell.x));
        }
        return things;
    }

    MadeUpCatalogue catalogue;
};

// In the third case 5 was spent on a cell that now needs 2, which leaves 3. The begun cell at 1/3
// takes 2 of them and the untouched first cell gets the last one, hence "123". In the second case
// the healed cell is topped up from 3 to 8, because it must not turn dry again, while its
// neighbour keeps its 2.
TEST_F(StageMerge, KeepsTheHealThatWasSpent) {
    const struct {
        const char* rule;
        Lines saved, design;
        std::string spent;
    } cases[] = {
        {"unchanged", {"3/3", "1/3", "0/3"}, {"0/3", "0/3", "0/3"}, "310"},
        {"healed stays healed", {"3/3", "2/3"}, {"0/8", "0/8"}, "82"},
        {"what is spare goes to begun cells first", {"0/3", "5/5", "1/3"}, {"0/3", "0/2", "0/3"}, "123"},
        {"a cell that is gone", {"4/4", "0/9"}, {"-", "0/9"}, "-4"},
        {"never into decorative or super-dry cells", {"2/2", "3/3", "0/9"}, {"~0/2", "!0/3", "0/9"}, "005"},
        {"no dry cell is left", {"9/9", "0/2"}, {"-", "0/2"}, "-2"},
    };
    for (const auto& row : cases) {
        // Columns without a cell in the merged world keep their dash, and writing by position
        // makes the order of the models irrelevant.
        std::string spent(row.design.size(), '-');
        const auto merged = StageMergeTool::Merge(Row(row.saved), Row(row.design));
        for (const CellTerrainModel& cell : merged.state.terrain.models) spent[cell.position.x] = '0' + cell.healSpent;
        EXPECT_EQ(spent, row.spent) << row.rule;
    }
}

// Cells 0 and 1 are explored, 2 is dry and 3 lies under mist. So new0 and new1 stay out, while
// new2 replaces oldDry and new3 comes in. An id the player already has is not added a second time,
// wherever the design puts it. The player's keeper flies, so it stays over dry ground, and the
// design's own keeper is not added.
TEST_F(StageMerge, ExploredLandIsThePlayersAndTheRestTheDesigns) {
    GameWorldState saved = Row({"0/0", "3/3", "1/3", "0/0", "0/3"}), design = Row({"0/0", "0/3", "0/3", "0/0", "0/3"});
    PutMist(saved, "north", {3});
    PutMist(design, "north", {3});
    Put(saved, "mine", "rose", 1);
    Put(saved, "oldDry", "rose", 2);
    Put(saved, "takenFromTheDesign", "rose", 0);
    Put(saved, "myKeeper", "keeper", 2);
    saved.AddEntity("stored", catalogue["rose"], GameContentLayer::buffer);
    saved.entities.meta.map["myKeeper"].name = "Tavi";
    for (const int x : {0, 1, 2, 3}) Put(design, fmt::format("new{}", x), "rose", x);
    Put(design, "takenFromTheDesign", "rose", 4);
    Put(design, "firstKeeper", "keeper", 0);

    auto merged = StageMergeTool::Merge(saved, design);
    EXPECT_EQ(merged.state.entities.meta.map["myKeeper"].name, "Tavi");
    // Removing it proves that the stored thing survived, and also keeps it out of the list of
    // things on cells.
    EXPECT_TRUE(merged.state.layer.map.Remove("stored"));
    EXPECT_THAT(Things(merged.state), ElementsAre("mine@1", "takenFromTheDesign@0", "myKeeper@2", "new2@2", "new3@3"));
    EXPECT_THAT(merged.state.layer.homeless, IsEmpty());
}

// The bench stood on 0 and 1 and loses 0. Cell 2 is super-dry, 4 and 5 are dry, and 6 and 7 are
// under the new mist, so 8 and 9 are the first pair that will do. That frees cell 1 for the rose.
// Nothing is left for the last one, which keeps its old position and is listed as homeless.
TEST_F(StageMerge, WhatLosesItsGroundMovesWhereItIsSafeOrIsHandedBack) {
    GameWorldState saved = Row({"0/0", "0/0", "0/0", "0/0"});
    GameWorldState design = Row({"-", "0/0", "!0/0", "-", "0/5", "0/5", "0/0", "0/0", "0/0", "0/0"});
    Put(saved, "bench", "bench", 1);
    Put(saved, "rose", "rose", 2);
    Put(saved, "last", "rose", 3);
    PutMist(design, "new", {6, 7});

    const auto merged = StageMergeTool::Merge(saved, design);
    EXPECT_THAT(Things(merged.state), ElementsAre("bench@9", "rose@1", "last@3"));
    EXPECT_EQ(WriteJson(merged.state.layer.homeless), R"([{"type":{"typeId":"rose"},"id":"last"}])");
    // Merging the result with the same design again must not move what has already found a place.
    EXPECT_THAT(Things(StageMergeTool::Merge(merged.state, design).state),
                testing::IsSupersetOf({"bench@9", "rose@1"}));
}

// The landmark takes cell 0 from the rose, which moves to 3 because the bench covers 1 and 2. An
// ordinary new thing gets no such right: newRose is dropped, although its cell is dry, since half
// of the bench lies there.
TEST_F(StageMerge, NothingNewComesOntoTheCellOfSomethingOld) {
    GameWorldState saved = Row({"0/0", "0/0", "0/3", "0/0"}), design = Row({"0/0", "0/0", "0/3", "0/0"});
    Put(saved, "rose", "rose", 0);
    Put(saved, "halfAwake", "bench", 2);
    Put(design, "newKey", "gazebo", 0);
    Put(design, "newRose", "rose", 2);
    EXPECT_THAT(Things(StageMergeTool::Merge(saved, design).state), ElementsAre("rose@3", "halfAwake@2", "newKey@0"));
}

// A mist whose whole ground is already explored arrives opened, and one that reaches over explored
// ground keeps only the rest, here cell 3 of 1 and 3. The two keys have different ids, so the work
// done passes from one to the other through the territory they share. Territories follow the
// design's order, with those only the save knows at the end.
TEST_F(StageMerge, MistsAndLandmarksComeFromTheDesignWithThePlayersProgress) {
    GameWorldState saved = Row({"0/0", "0/0", "0/3", "0/3"}), design = Row({"0/0", "0/0", "0/3", "0/3"});
    PutMist(saved, "lifted", {2}).opened = true;
    PutMist(design, "lifted", {2});
    PutMist(design, "overHome", {0});
    PutMist(design, "grown", {1, 3});
    Put(saved, "oldKey", "gazebo", 0);
    saved.entities.territoryKeys.map["oldKey"].jobDone = 7;
    Put(design, "newKey", "gazebo", 3);
    saved.territories = {{"Gazebo", true}, {"ElsewhereOnly", true}};
    design.territories = {{"Mill", false}, {"Gazebo", false}};

    GameWorldState merged = StageMergeTool::Merge(saved, design).state;
    auto& mists = merged.entities.mist.map;
    EXPECT_TRUE(mists["lifted"].opened);
    EXPECT_TRUE(mists["overHome"].opened);
    EXPECT_FALSE(mists["grown"].opened);
    EXPECT_THAT(mists["grown"].influence, ElementsAre(Cell(3, 0, 0)));
    EXPECT_THAT(Things(merged), ElementsAre("newKey@3"));
    EXPECT_EQ(merged.entities.territoryKeys.map["newKey"].jobDone, 7);
    EXPECT_EQ(
        WriteJson(merged.territories),
        R"([{"name":"Mill","revived":false},{"name":"Gazebo","revived":true},{"name":"ElsewhereOnly","revived":true}])");
}

// An earlier version took both where no mist opened.
TEST_F(StageMerge, ALostGateComesBackWithItsKeyWhileItsMistIsClosed) {
    // The manager is reached through a global pointer, which is reset at the end so that it does
    // not outlive the object of this test.
    App::AppManager::fogOfWar = &object.Add<App::FogOfWarManager>();
    App::AppManager::fogOfWar->AddTable("Name,Territory,ForceRequired,Premium,KeyRequired\nislet,T,99,False,gate",
                                        "mists");
    catalogue.Add("key");
    catalogue.Add("gate").keyEntityType = "key";
    GameWorldState saved = Row({"0/0", "0/0", "0/0"}), design = Row({"0/0", "0/0", "0/0"});
    MistGenerator& islet = PutMist(saved, "islet", {2});
    PutMist(design, "islet", {2});
    Put(saved, "rose", "rose", 0);
    // Cell 0 is explored, so an ordinary thing of the design would stay away. The gate comes all
    // the same, since its mist is closed and the save has none, and the rose makes room for it.
    Put(design, "lock", "gate", 0);

    const GameWorldState merged = StageMergeTool::Merge(saved, design).state;
    EXPECT_THAT(Things(merged), ElementsAre("lock@0", "rose@1"));
    EXPECT_EQ(WriteJson(merged.layer.homeless), R"([{"type":{"typeId":"key"},"id":""}])");
    EXPECT_THAT(StageMergeTool::Merge(merged, design).state.layer.homeless, testing::SizeIs(1)) << "once is enough";

    // The reference still points into the saved state, so this opens the mist there. Then neither
    // the gate nor a reason to move the rose is left.
    islet.opened = true;
    EXPECT_THAT(Things(StageMergeTool::Merge(saved, design).state), ElementsAre("rose@0"));
    App::AppManager::fogOfWar = nullptr;
}

// Cell 1 is still dry in the save, so the mist cannot be opened because of explored ground; the
// merge has to remember the mist itself.
TEST_F(StageMerge, ALiftedMistStaysLiftedThoughADesignInBetweenLacksIt) {
    GameWorldState saved = Row({"0/0", "0/3"}), design = Row({"0/0", "0/3"});
    PutMist(saved, "lifted", {1}).opened = true;
    PutMist(design, "lifted", {1});
    const GameWorldState between = StageMergeTool::Merge(saved, Row({"0/0", "0/3"})).state;
    EXPECT_TRUE(StageMergeTool::Merge(between, design).state.entities.mist.map["lifted"].opened);
}

// Reviving it once more would also give its reward once more.
TEST_F(StageMerge, ARevivedLandmarkStaysSoThoughADesignInBetweenLacksIt) {
    GameWorldState saved = Row({"0/0"}), design = Row({"0/0"});
    Put(design, "key", "gazebo", 0);
    design.territories = {{"Gazebo", false}};
    // The save has no key entity in either round, so the flag can come only from its list of
    // territories.
    for (const bool revived : {false, true}) {
        saved.territories = {{"Gazebo", revived}};
        EXPECT_EQ(StageMergeTool::Merge(saved, design).state.entities.territoryKeys.map["key"].revived, revived);
    }
}

// Of the 9 the first merge can place 2, and the other 7 wait as spare until the later design
// offers a cell for them. The last merge shows that they are not handed out again.
TEST_F(StageMerge, HealThatFindsNoDryCellIsSpentInALaterDesign) {
    const GameWorldState between = StageMergeTool::Merge(Row({"9/9", "0/2"}), Row({"-", "0/2"})).state;
    const GameWorldState later = StageMergeTool::Merge(between, Row({"-", "0/2", "0/9"})).state;
    EXPECT_EQ(later.terrain.models[0].healSpent + later.terrain.models[1].healSpent, 9);
    EXPECT_EQ(StageMergeTool::Merge(later, Row({"-", "0/2", "0/9"})).state.terrain.spareHeal, 0);
}

// Without cells 1 to 4 the 18 spent on 1 and 2 goes into 5 and 6. When the land returns, 1 and 2
// have their 9 each again and 5 and 6 keep theirs, which makes 37 with the 1 of cell 0. Going
// round three times shows that the same heal is not paid out once more on each visit.
TEST_F(StageMerge, ExploredLandThatADesignInBetweenLacksComesBackAsItWas) {
    const std::vector<std::string> land{"0/1", "0/9", "!0/9", "0/0", "0/9", "0/9", "0/9"};
    const GameWorldState without = Row({"0/1", "-", "-", "-", "-", "0/9", "0/9"});
    GameWorldState saved = Row({"1/1", "9/9", "9/9", "0/0", "0/9", "0/9", "0/9"}), design = Row(land);
    for (const int x : {1, 3, 4}) Put(design, fmt::format("usedUp{}", x), "rose", x);
    for (int visits = 0; visits < 3; ++visits) {
        saved = StageMergeTool::Merge(saved, without).state;
        saved = StageMergeTool::Merge(saved, design).state;
        int spent = 0;
        for (const CellTerrainModel& cell : saved.terrain.models) {
            spent += cell.healSpent;
            EXPECT_EQ(cell.IsHealed(), cell.position.x != 4) << cell.position.x;
        }
        EXPECT_EQ(spent, 1 + 2 * 9 + 2 * 9) << "what the others got in between came once";
        // Cells 1 and 3 were explored before they went, so the design's things there stay used up;
        // cell 4 never was.
        EXPECT_THAT(Things(saved), ElementsAre("usedUp4@4"));
    }
}

// With no cell to take it, the 9 stays spare and goes back to cell 0, not to cell 1, which is just
// as dry.
TEST_F(StageMerge, HealThatNobodyNeededMeanwhileComesBackWithItsLand) {
    GameWorldState saved = Row({"9/9"});
    for (int visits = 0; visits < 3; ++visits) {
        saved = StageMergeTool::Merge(saved, Row({"-"})).state;
        EXPECT_EQ(saved.terrain.spareHeal, 9);
        saved = StageMergeTool::Merge(saved, Row({"0/9", "0/9"})).state;
        EXPECT_EQ(saved.terrain.models[0].healSpent, 9);
        EXPECT_EQ(saved.terrain.models[1].healSpent, 0);
    }
}

TEST_F(StageMerge, OlderSavesKnowOnlyWhichOfTheFormerGroundWasExplored) {
    GameWorldState saved = Row({"0/0"});
    // Such a save lists the position of the lost cell but not how much was spent on it. The first
    // merge must carry both entries along, so that the second can give the 9 to cell 1 and not to
    // its equal neighbour.
    saved.terrain.spareHeal = 9;
    saved.terrain.knownElsewhere = {{1, 0, 0}};
    saved = StageMergeTool::Merge(saved, Row({"0/0"})).state;
    saved = StageMergeTool::Merge(saved, Row({"0/0", "0/9", "0/9"})).state;
    int spent[3] = {};
    for (const CellTerrainModel& cell : saved.terrain.models) spent[cell.position.x] = cell.healSpent;
    EXPECT_THAT(spent, ElementsAre(0, 9, 0));
    EXPECT_EQ(saved.terrain.spareHeal, 0);
}

// The player works on the land, while design after design takes some of it away or makes scenery of it.
TEST_F(StageMerge, HealStaysOnItsLandAndIsNeverLostOrDoubledWhateverTheDesignsTakeAndGiveBack) {
    std::mt19937 random(testing::UnitTest::GetInstance()->random_seed());
    constexpr int land = 6;
    for (int game = 0; game < 300; ++game) {
        GameWorldState saved = Row(std::vector<std::string>(land, "0/9"));
        int spent[land] = {};
        std::string story;
        for (int step = 0; step < 12; ++step) {
            std::vector<std::string> design(land, "0/9");
            // Half of the draws leave a cell as it is, a quarter remove it and a quarter make it
            // decorative. The last step gives the whole land back, so that what is still owed has
            // to come out right.
            if (step < 11)
                for (std::string& cell : design) cell = std::array{"0/9", "0/9", "-", "~0/9"}[random() % 4];
            // Each result goes through JSON into an emptied state, so whatever the next merge
            // needs to remember has to be part of the save.
            const std::string save = WriteJson(StageMergeTool::Merge(saved, Row(design)).state);
            ReadJson(saved = {}, save, "a save");
            // The spare heal goes below zero when land returns with its heal after that heal was
            // used elsewhere. If 9 moved from one cell to another and the first comes back with
            // its 9, 18 lie on the land and the spare is -9, so the sum is still the 9 that was
            // given.
            std::int64_t sum = saved.terrain.spareHeal;
            story += fmt::format("\n{}: {} spare,", fmt::join(design, " "), sum);
            for (const CellTerrainModel& cell : saved.terrain.models) {
                sum += cell.healSpent;
                story += fmt::format(" {} has {},", cell.position.x, cell.healSpent);
                if (cell.isDecorative) continue;
                EXPECT_GE(cell.healSpent, spent[cell.position.x]) << story;
                // While heal is owed, a cell that is not healed may hold only what the player gave
                // it, as any surplus there would have to pay the debt first.
                if (saved.terrain.spareHeal < 0 && !cell.IsHealed())
                    EXPECT_EQ(cell.healSpent, spent[cell.position.x]) << "has what came back twice" << story;
            }
            ASSERT_EQ(sum, std::accumulate(spent, spent + land, 0)) << story;
            for (CellTerrainModel& cell : saved.terrain.models) {
                // About two times in three a cell gets nothing. Otherwise it gets 0 to 4, but no
                // more than it still needs.
                const int given = cell.isDecorative || random() % 3 ? 0 : std::min<int>(random() % 5, cell.HealLeft());
                spent[cell.position.x] += given;
                if (given) story += fmt::format(" {} gets {},", cell.position.x, given);
                cell.healSpent += given;
            }
        }
    }
}

// Once a design has dropped the explored ground, a new mist on it stays closed and its gift can be
// found, unlike a new mist over ground that never went away. The old mist was lifted by the
// player, so it stays open and its gift stays away.
TEST_F(StageMerge, ANewAreaWhereExploredLandHasGoneHasItsMistAndWhatLiesInIt) {
    GameWorldState saved = Row({"0/0", "3/3", "3/3"}), design = Row({"0/0", "0/3", "0/3"});
    PutMist(saved, "old", {2}).opened = true;
    PutMist(design, "old", {2});
    PutMist(design, "new", {1});
    for (const int x : {1, 2}) Put(design, fmt::format("gift{}", x), "rose", x);

    saved = StageMergeTool::Merge(saved, Row({"0/0"})).state;
    for (int visits = 0; visits < 2; ++visits) saved = StageMergeTool::Merge(saved, design).state;
    EXPECT_FALSE(saved.entities.mist.map["new"].opened);
    EXPECT_TRUE(saved.entities.mist.map["old"].opened);
    EXPECT_THAT(Things(saved), ElementsAre("gift1@1"));
}

TEST_F(StageMerge, WhatTheCatalogueLacksStaysThePlayersUntilItHasItAgain) {
    catalogue.Add("swing").size = {2, 1};
    catalogue.Add("kite").flying = true;
    const std::vector<std::string> land{"0/0", "0/0", "0/0", "0/0", "0/3", "0/3"};
    GameWorldState saved = Row(land);
    Put(saved, "stays", "swing", 1);
    Put(saved, "losesItsGround", "swing", 3);
    Put(saved, "ofTheOldDesign", "swing", 5);
    Put(saved, "flies", "kite", 5);
    const auto isThere = ElementsAre("stays@1", "losesItsGround@0", "flies@5");
    {
        // Merge is not handed a catalogue, so this one, which lacks swing and kite, stands in for
        // the fixture's during the block. Loading twice shows that unknown things do not wear away
        // with each save.
        const MadeUpCatalogue without;
        for (int loads = 0; loads < 2; ++loads)
            saved = StageMergeTool::Merge(saved, Row({"0/0", "0/0", "-", "0/0", "0/3", "0/3"})).state;
        EXPECT_THAT(Things(saved), isThere);
    }
    saved = StageMergeTool::Merge(saved, Row(land)).state;
    EXPECT_THAT(Things(saved), isThere);
    EXPECT_EQ(WriteJson(saved.layer.homeless), R"([{"type":{"typeId":"swing"},"id":"losesItsGround"}])");
}

// AddHidden changes the saved world in place. Only a design thing under a closed mist is added,
// and only if the save does not know its id: moved is at 3 already, usedUp lay under a lifted
// mist, and a flying keeper is not tied to the cell.
TEST_F(StageMerge, AWorldThatGoesOnAsSavedStillHasWhatItsMistHides) {
    GameWorldState saved = Row({"0/0", "0/0", "0/0", "0/0"}), design = Row({"0/0", "0/0", "0/0", "0/0"});
    PutMist(saved, "closed", {1});
    PutMist(saved, "lifted", {2}).opened = true;
    Put(saved, "moved", "rose", 3);
    for (const auto& [id, x] : {std::pair("moved", 1), {"hidden", 1}, {"usedUp", 2}}) Put(design, id, "rose", x);
    Put(design, "flownAway", "keeper", 1);

    StageMergeTool::AddHidden(saved, design);
    EXPECT_THAT(Things(saved), ElementsAre("moved@3", "hidden@1"));
}

TEST_F(StageMerge, WhatNoDesignHoldsIsThePlayers) {
    GameWorldState saved = Row({"0/0"});
    saved.quests.progress["garden"] = {.chainProgress = 3, .questProgress = 2};
    ReadJson(saved.scenarios, R"({"map":{"intro":{"progress":4}}})", "test");
    saved.statistics.playerActionsState.data = {.allActionAmount = 7};

    const GameWorldState merged = StageMergeTool::Merge(saved, Row({"0/0", "0/1"})).state;
    EXPECT_EQ(WriteJson(merged.quests), WriteJson(saved.quests));
    EXPECT_EQ(WriteJson(merged.statistics), WriteJson(saved.statistics));
    EXPECT_EQ(WriteJson(merged.scenarios), R"({"map":{"intro":{"progress":4}}})");
}

TEST_F(StageMerge, ABrokenEntityCostsOnlyItselfAndUnknownMembersStay) {
    GameWorldState saved = Row({"0/0", "0/0"});
    ReadJson(saved, R"({"fromTheFuture":[1]})", "test");
    Put(saved, "fine", "rose", 0);
    // An entry in the layer without any component leaves an entity that has a type but no
    // position. The merge has to drop it, report it and carry on with the rest.
    saved.layer.map["placeless"] = "rose";

    const auto merged = StageMergeTool::Merge(saved, Row({"0/0", "0/0"}));
    EXPECT_THAT(Things(merged.state), ElementsAre("fine@0"));
    EXPECT_THAT(WriteJson(merged.state), HasSubstr(R"("fromTheFuture":[1])"));
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Invalid entities state: no required components data. For: rose",
                                              "Exclude broken entity from save file: rose"));
}

}  // namespace
