#include "app/AppManager.h"
#include "game/core/EntityMetaDataController.h"
#include "game/data/TextHash.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeComboController.h"
#include "game/merge/MergeComboManager.h"
#include "game/merge/ScoreController.h"
#include "tests/fixtures/Allocations.h"
#include "tests/support/MergeTest.h"

using namespace Game;
using testing::IsSupersetOf;

TEST(MergeRules, SplitAGroupLargestMergeFirst) {
    // Items; then used, drop, bonus, merges.
    const std::pair<int, std::array<int, 4>> cases[] = {{2, {0, 0, 0, 0}}, {4, {3, 1, 0, 1}},   {6, {5, 2, 1, 1}},
                                                        {8, {8, 3, 1, 2}}, {12, {10, 4, 2, 2}}, {13, {13, 5, 2, 3}}};
    for (const auto& [items, expected] : cases) {
        const MergeSplit split = CommonMergeRules().CheckCombination(items);
        EXPECT_EQ((std::array{split.used, split.drop, split.bonus, split.count}), expected) << items;
    }
}

TEST_F(MergeTest, ADropMergesThreeOrFiveThatTouch) {
    const struct {
        const char *what, *before;
        Vector2 to;
        const char* after;
        bool autoMerge = true;
    } cases[] = {
        {"onto its like", "a . a a", {2, 0}, ". . A ."},
        {"beside its like", "a . a a", {1, 0}, ". A . ."},
        {"beside, where that is off", "a . a a", {1, 0}, ". a a a", false},
        {"onto, where that is off", "a . a a", {2, 0}, ". . A .", false},
        {"two are too few", "a . a b", {1, 0}, ". a a b"},
        {"corners do not touch", "a . a\n. . .\n. . a", {1, 1}, ". . a\n. a .\n. . a"},
        {"the fourth is left", "a b a a a", {2, 0}, ". b A a ."},
        {"five give two", "a b a a\n_ _ _ a\n_ _ _ a", {2, 0}, ". b A A\n_ _ _ .\n_ _ _ ."},
        {"dry members join and are healed", "a . a:9 a!", {1, 0}, ". A . ."},
        {"but not what is pushed aside", "a . c c c\n_ _ b . b\n_ _ c b c", {2, 1}, ". . c c c\n_ _ a b b\n_ _ c b c"},
        {"nor a drop that finds no room there", "b b b _ a a", {5, 0}, "b b b _ a a"},
        {"and the drop merges on", "a . a a\n_ A A _", {1, 0}, ". AA . .\n_ . . _"},
    };
    for (const auto& [what, before, to, after, autoMerge] : cases) {
        board.Start(before);
        Merges().autoMerge = autoMerge;
        Drag({0, 0}, to);
        EXPECT_EQ(board.Text(), Drawn(after)) << what;
        EXPECT_EQ(Merges().NumBusyItems(), 0) << what;
    }
}

TEST_F(MergeTest, TheGroupIsFoundDepthFirstAndWithoutAllocating) {
    board.Start(R"(
        a a .
        a a a
        . a . )");
    std::optional<MergeCombination> group = Merges().TryCreateCombination(board.At({1, 1}));
    Lines order;
    for (const GameEntity* member : group->items) order.push_back(member->id);
    EXPECT_EQ(order, (Lines{"a@1,1", "a@1,0", "a@0,0", "a@0,1", "a@1,2", "a@2,1"}));

    const auto rebuild = [&] { Merges().CombinationHandler().UpdateCombination(*group, MergeType::automatic); };
    EXPECT_EQ(Allocations::During(rebuild).count, 0u);
}

TEST_F(MergeTest, EventsComeInOrderAndPointsAreCounted) {
    catalogue["A"].level = 3;
    catalogue["a"].mergeableSpawnHealPower = Orvalib::IntRange(4);
    board.Start("a a a a a a . .");
    MergeController& merges = Merges();
    const auto hear = [this](auto... parts) {
        heard.push_back(fmt::format("{}", fmt::join(Lines{fmt::to_string(parts)...}, " ")));
    };
    subscriptions += merges.MergeBeginEvent.Subscribe([&](const Entities& all) { hear("begin", all.size()); });
    subscriptions += merges.MergeBeforeRemoveEvent.Subscribe(
        [&](const auto& all) { hear("remove", all.used.size(), all.lefts.size()); });
    subscriptions += merges.MergeEvent.Subscribe([&](const MergeResultInfo& merge) {
        hear("merge", merge.drop.FullCount(), merge.bonusDrop.FullCount(), merge.healPower, board.Count("a"));
    });
    subscriptions += merges.MergeSpawnEvent.Subscribe([&](const auto& spawn) { hear("spawn", spawn.fullDrop.size()); });

    Drag({0, 0}, {1, 0});
    EXPECT_EQ(heard, (Lines{"begin 6", "remove 5 1", "merge 1 1 8 1", "spawn 2"}));
    EXPECT_EQ(board.Manager().Get<ScoreController>()->TotalScore(), 2 * 30 + 8)
        << "heal that finds no dry cell counts too";
    EXPECT_TRUE(merges.ProcessLock().GetLockedEntities().empty());
}

TEST_F(MergeTest, WhatFindsNoPlaceGoesIntoOneOrb) {
    catalogue["a"].mergeableInto = DropFormula::Create("c*5");
    board.Start("a a a");
    int noPlace = 0;
    subscriptions += board.Field().NoPlaceEvent.Subscribe([&](GameEntity&) { ++noPlace; });
    Drag({0, 0}, {1, 0});
    EXPECT_EQ(board.Text(), Drawn("c c c"));
    EXPECT_EQ(board.Count("Orb"), 1);
    EXPECT_EQ(board.Manager().storehouseController->NumBusyItems(), 2);
    EXPECT_EQ(noPlace, 1);
}

TEST_F(MergeTest, WhatTheMembersHeldComesOutAndElseIntoAnOrb) {
    catalogue["a"].storages["inside"] = {.size = 1};
    for (const auto& [drawing, result, orbs] : {std::tuple("a a a . .", "c A c c .", 0), {"a a a", "c A c", 1}}) {
        board.Start(drawing);
        for (int x = 0; x < 3; ++x)
            ASSERT_TRUE(board.Manager().storehouseController->TryAdd(board.At({x, 0}), TextHash("inside"),
                                                                     PackOf(EntityTypeList{"c"})));
        Drag({0, 0}, {1, 0});
        EXPECT_EQ(board.Text(), Drawn(result));
        EXPECT_EQ(board.Count("Orb"), orbs);
    }
}

TEST_F(MergeTest, AMemberOfARunningMergeIsNotPackedAwayForLackOfRoom) {
    board.Start("a a a");
    board.Field().minEmptyCellCount = 5;
    Drag({0, 0}, {1, 0});
    EXPECT_EQ(board.Text(), Drawn(". A ."));
    EXPECT_EQ(board.Count("Orb"), 0);
}

TEST_F(MergeTest, ThingsDroppedOnTheirLikeComeTogetherHoweverFullTheBoardIs) {
    catalogue.AddChain("Houses", {"h", "H"});
    catalogue.AddChain("Barns", {"n", "N"});
    for (const char* type : {"h", "H", "n", "N"}) catalogue[type].size = {2, 2};
    const struct {
        const char *what, *before;
        std::vector<std::pair<Vector2Int, Vector2>> drops;
        const char* after;
    } cases[] = {
        {"the free cell is far", "a c b a\nrock A c a\nc b B .", {{{3, 0}, {0, 0}}}, "a a b c\nrock A c a\nc b B ."},
        {"and the third merges",
         "a c b a\nrock A c a\nc b B .",
         {{{3, 0}, {0, 0}}, {{3, 1}, {0, 0}}},
         "A . b c\nrock A c .\nc b B ."},
        {"no cell is free", "a c b a a", {{{3, 0}, {0, 0}}, {{4, 0}, {0, 0}}}, "A . b c ."},
        {"a pair makes way together", "a b b c a", {{{4, 0}, {0, 0}}}, "a a b b c"},
        {"no house fits elsewhere", "+ + a\n+ house c", {{{2, 0}, {1, 1}}}, "+ + a\n+ house c"},
        {"nor does its neighbour", "+ + + +\n+ h + house", {{{1, 1}, {2, 1}}}, "+ + + +\n+ h + house"},
        {"a house makes way by one cell", ". + + + +\n. + house + h", {{{4, 1}, {3, 1}}}, "+ + + + .\n+ house + h ."},
        {"neighbours that push each other move once",
         ". + + .\na + h .\n+ + + +\n+ h + n\na + + .\nb + n .\n. . . b",
         {{{3, 6}, {1, 3}}},
         ". + + .\na + h .\n+ + + +\n+ h + n\na + + b\nb + n .\n. . . ."},
        {"one neighbour moves by one, and no pair flies away",
         "c a a b . _ . .",
         {{{0, 0}, {1, 0}}},
         ". c a a b _ . ."},
        {"a small neighbour makes way, and no house",
         "+ + b . . a\n+ house a c . .",
         {{{5, 0}, {2, 1}}},
         "+ + a b . .\n+ house a c . ."},
        {"the middle one of three", "c a a a c\n_ . . . _", {{{2, 0}, {1, 0}}}, "c A . . c\n_ . . . _"},
        {"the middle one, where no cell is free", "c a a a c", {{{2, 0}, {3, 0}}}, "c . . A c"},
    };
    for (const auto& [what, before, drops, after] : cases) {
        board.Start(before);
        for (const auto& [from, to] : drops) Drag(from, to);
        EXPECT_EQ(board.Text(), Drawn(after)) << what;
        EXPECT_EQ(board.Count("Orb"), 0) << what;
    }
}

TEST_F(MergeTest, TwoQuickDropsOnAFullBoardMergeLikeSlowOnes) {
    board.Start("a c b a\nrock A c a\nc b B .");
    for (const Vector2Int from : {Vector2Int(3, 0), {3, 1}}) {
        Carry(board.At(from), {{0, 0}});
        Drags().StopDragging(false);
    }
    Wait(1);
    EXPECT_EQ(board.Count("A"), 2);
}

struct FullBoardTest : MergeTest {
    FullBoardTest() {
        catalogue.AddChain("Houses", {"h", "H"});
        for (const char* type : {"h", "H"}) catalogue[type].size = {2, 2};
        for (int kind = 0; kind < 21; ++kind)
            catalogue.AddChain(Symbol(fmt::format("Kind{}", kind)),
                               {fmt::format("k{}", kind), fmt::format("K{}", kind)});
    }

    GameEntity* PutAnywhere(EntityType type) const {
        const std::optional<Cell> place = board.Field().FindPlaceFor(type, *board.Field().TryGetRandomEmptyCell());
        return place ? &board.Put(type, {place->x, place->y}) : nullptr;
    }
    void FillWithPairs(int freeCells) const {
        const auto& field = board.Field();
        for (int kind = 0; field.EmptyCellCount() > freeCells; ++kind) {
            const EntityType type(fmt::format("k{}", kind));
            const GameEntity& first = *PutAnywhere(type);
            if (field.EmptyCellCount() > freeCells) {
                const Cell second = *field.FindPlaceFor(type, first.GetCell());
                board.Put(type, {second.x, second.y});
            }
        }
    }
    // Of the kinds that the board is filled with.
    std::set<std::string> Pairs() const {
        std::set<std::string> pairs;
        for (const GameEntity* one : board.Layer().GetEntities())
            for (const GameEntity* other : board.Layer().GetEntities(one->Type()))
                if (const Cell way = other->GetCell() - one->GetCell(); std::abs(way.x) + std::abs(way.y) == 1)
                    if (one->Type().ToString().starts_with('k')) pairs.insert(one->Type().ToString());
        return pairs;
    }
};

TEST_F(FullBoardTest, ThreeMergeOnItWhereverTheyLieAndNoPairIsParted) {
    for (const int freeCells : {0, 1, 3, 6, 12})
        for (const EntityType type : {"a", "h"})
            for (int round = 0; round < 6; ++round) {
                board.Start(". . . . . . .\n. . . . . . .\n. . . . . . .\n. . . . . . .\n. . . . . . .\n. . . . . . .");
                std::vector<Ref<GameEntity>> three;
                while (three.size() < 3)
                    if (GameEntity* one = PutAnywhere(type)) three.push_back(one);
                    else break;
                if (three.size() < 3) continue;
                FillWithPairs(freeCells);
                const std::string before = board.Text();
                const std::set<std::string> pairs = Pairs();
                for (const int next : {1, 2}) {
                    if (!three[next]) break;  // they lay side by side, and have merged
                    const Cell from = three[next]->GetCell(), to = three[0]->GetCell();
                    Drag({from.x, from.y}, {to.x, to.y});
                }
                EXPECT_EQ(board.Count(type), 0) << freeCells << before << "\n" << board.Text();
                EXPECT_TRUE(std::ranges::includes(Pairs(), pairs)) << freeCells << before << "\n" << board.Text();
                EXPECT_EQ(board.Count("Orb"), 0) << before;
            }
}

TEST_F(MergeTest, ALargerDropMakesRoomOrLooksForIt) {
    catalogue["a"].mergeableInto = DropFormula::Create("house");
    board.Start("a b . .\na a . .");
    Drag({0, 0}, {1, 1});
    EXPECT_EQ(board.Text(), Drawn("+ + b .\n+ house . ."));

    board.Start("a a a\nb . .");
    Drag({0, 0}, {1, 0});
    EXPECT_EQ(board.Text(), Drawn(". + +\nb + house")) << "of the places that cover the root it takes the free one";

    catalogue["c"].size = {2, 2};
    board.Start("+ + a _ . b\n+ c a _ . .\n_ _ a _ _ _");
    Drag({2, 0}, {2, 1});
    EXPECT_EQ(board.Text(), Drawn(". + + _ + +\n. + house _ + c\n_ _ b _ _ _"))
        << "a small thing makes way for a large one";

    board.Start(". . . . . . a a a");
    Drag({6, 0}, {7, 0});
    EXPECT_EQ(board.Text(), Drawn(". . . . . . . . ."));
    EXPECT_LT(glm::distance(Vector2(board.First("Orb").Position()), Vector2(7, 0)), 3);
}

TEST_F(MergeTest, AMergeThatLosesAMemberIsCalledOff) {
    board.Start("a a a");
    Carry(board.At({0, 0}), {{1, 0}});
    Drags().StopDragging(false);
    Step(3);
    EXPECT_FALSE(Drags().StartDragging(board.At({2, 0}), {}));
    board.At({2, 0}).Remove();
    Wait(1);
    EXPECT_EQ(board.Text(), Drawn("a a ."));
    EXPECT_EQ(Merges().NumBusyItems(), 0);
}

TEST_F(MergeTest, ASaveInAnyFrameHoldsTheGroupOrItsDrop) {
    for (int frames = 0; frames < 30; ++frames) {
        board.Start("a a a");
        Carry(board.At({0, 0}), {{1, 0}});
        Drags().StopDragging(false);
        Step(frames);
        board.Reload();
        Wait(0.1);
        EXPECT_EQ(board.Count("a") + 3 * board.Count("A"), 3) << frames;
    }
}

TEST_F(MergeTest, AnOverrideHoldsUntilItIsRemoved) {
    board.Start("a a a . a a a");
    const std::string rule = Merges().OverrideRules.AddRule(EntityFilter::Create("a"), DropFormula::Create("c"));
    Drag({0, 0}, {1, 0});
    Merges().OverrideRules.RemoveRule(rule);
    Drag({4, 0}, {5, 0});
    EXPECT_EQ(board.Text(), Drawn(". c . . . A ."));
}

TEST_F(MergeTest, FlyingThingsMergeInTheAirAndPassTheirNamesOn) {
    catalogue.AddChain("Keepers", {"k", "K"});
    for (const char* type : {"k", "K"}) catalogue[type].flying = catalogue[type].canHaveName = true;
    board.Start(". b . .");
    for (const int x : {0, 2, 3})
        board.Manager().Get<EntityMetaDataController>()->ApplyName(board.Put("k", {x, 0}), "Fig");
    Carry(board.First("k"), {{1.2f, 0.1f}});
    Drags().StopDragging(false);
    Wait(1);
    EXPECT_EQ(board.Count("k"), 0);
    EXPECT_EQ(board.First("K").metaData->name, "Fig");
    EXPECT_EQ(board.First("K").Position(), Vector3(1, 0, 0));
    EXPECT_EQ(board.Text(), Drawn(". b . ."));
}

TEST_F(MergeTest, TheBookMergesExactlyTheCountFromAnywhere) {
    board.Start("a . a . a . a:1 . a");
    Merges().StartRoutine(Merges().MergeAny(&board.At({0, 0}), 5));
    Wait(1);
    EXPECT_EQ(log.TakeWarnings(), Lines{"Couldn't find entities to merge: a * 5"});
    Merges().StartRoutine(Merges().MergeAny(&board.At({0, 0}), 3));
    Wait(1);
    EXPECT_EQ(board.Text(), Drawn("A . . . . . a:1 . a"));
}

TEST_F(MergeTest, WhomThePlayerHasNamedMergesLastAndPassesThatNameOn) {
    catalogue.AddChain("Keepers", {"k", "K"});
    for (const char* type : {"k", "K"}) catalogue[type].flying = catalogue[type].canHaveName = true;
    board.Start(". . . . .");
    for (const char* name : {"Luna", "Bob"})
        board.Manager().Get<EntityMetaDataController>()->ApplyName(board.Put("k", {0, 0}), name);
    const auto mergeWithThreeMore = [&](std::size_t place) {
        for (int count = 0; count < 3; ++count) board.Put("k", {2, 0});
        Merges().StartRoutine(Merges().MergeAny(board.Layer().GetEntities(EntityType("k"))[place], 3));
        Wait(1);
        std::vector<std::string> names;
        for (const GameEntity* keeper : board.Layer().GetEntities()) names.push_back(keeper->metaData->name);
        return names;
    };
    EXPECT_THAT(mergeWithThreeMore(2), IsSupersetOf({"Luna", "Bob"}));
    EXPECT_THAT(mergeWithThreeMore(1), IsSupersetOf({"Luna", "Bob"}));
}

TEST_F(MergeTest, AmongNamesOfChanceThatOfTheEldestLivesOn) {
    catalogue.AddChain("Keepers", {"k", "K"});
    for (const char* type : {"k", "K"}) catalogue[type].flying = catalogue[type].canHaveName = true;
    for (const int eldest : {0, 1, 2}) {
        board.Start(". . . . .");
        for (const int x : {0, 2, 4}) {
            GameEntity& keeper = board.Put("k", {x, 0});
            const bool isEldest = x == 2 * eldest;
            keeper.metaData->creationTimestamp = UnixMoment(isEldest ? 1 : 2);
            board.Manager().Get<EntityMetaDataController>()->ApplyName(keeper, isEldest ? "Tavi" : "Fig", true);
        }
        Merges().StartRoutine(Merges().MergeAny(&board.First("k"), 3));
        Wait(1);
        EXPECT_EQ(board.First("K").metaData->name, "Tavi");
    }
}

TEST_F(MergeTest, TheBookLeavesAloneWhatLiesInAnOrb) {
    catalogue.AddChain("Keepers", {"k", "K"});
    catalogue["k"].flying = true;
    board.Start(". . . . .");
    for (const int x : {0, 2, 4}) board.Put("k", {x, 0});
    board.Layer().packIntoOrb("Orb", {LazyEntity::Create(*board.Layer().GetEntities(EntityType("k")).back())}, {});
    Merges().StartRoutine(Merges().MergeAny(&board.First("k"), 3));
    Wait(1);
    EXPECT_EQ(board.Count("k"), 3) << "the orb would give a new one in its place";
    EXPECT_EQ(log.TakeWarnings(), Lines{"Couldn't find entities to merge: k * 3"});
}

TEST_F(MergeTest, RestrictionsKeepEntitiesOutOfGroups) {
    catalogue["a"].zones["near"] = {1, EntityZoneShape::diamond};
    catalogue["a"].mergeRestrictions = {
        *MergeRestriction::FromJson(R"({"type": "zone", "zone": "near", "filter": "rock"})")};
    board.Start("a a a rock");
    EXPECT_EQ(Merges().TryCreateCombination(board.At({0, 0}))->Count(), 2);
    EXPECT_FALSE(Merges().TryCreateCombination(board.At({2, 0})));

    EXPECT_EQ(MergeRestriction::FromJson(R"({"type": "storageMatch"})")->target, MergeRestrictionTarget::neighbours);
    EXPECT_EQ(MergeRestriction::FromJson(R"({"type": "zone", "target": "root"})")->target,
              MergeRestrictionTarget::root);
    EXPECT_EQ(MergeRestriction::FromJson(R"({"type": "zone", "target": 2})")->target,
              MergeRestrictionTarget::neighbours);
    EXPECT_FALSE(MergeRestriction::FromJson(R"({"type": "Zone"})"));
    EXPECT_FALSE(MergeRestriction::FromJson("3"));
    EXPECT_THROW(MergeRestriction::FromJson("{}"), DataError);
}

TEST_F(MergeTest, MergingUpAChainInTimeEarnsAnOrb) {
    catalogue.Add("ComboRewardOrb");
    catalogue["ComboRewardOrb"].flying = true;
    catalogue["ComboRewardOrb"].storages = catalogue["Orb"].storages;
    catalogue["ComboRewardOrb"].orb = true;
    MergeComboManager& tables = modules.Blank(App::AppManager::mergeComboManager);
    tables.AddRewards("group,1,2,3\ntreats,c,rock,", "rewards");
    EXPECT_FALSE(tables.TryGetReward(1, "Plants"));
    EXPECT_EQ(log.TakeErrors().size(), 1u);
    tables.AddGroups("chainGroup,rewardGroup\nDEFAULT,treats", "groups");
    EXPECT_EQ(tables.TryGetReward(7, "Plants")->GetPreview(), EntityType("rock"));

    for (const auto& [pause, levels, orbs] : {std::tuple(0, Lines{"1"}, 1), {5, Lines{"0", "0"}, 0}}) {
        board.Start("a a a . A A A");
        subscriptions += board.Manager().Get<MergeComboController>()->ComboGotEvent.Subscribe(
            [this](int level) { heard.push_back(std::to_string(level)); });
        Drag({0, 0}, {1, 0});
        Wait(pause);
        Drag({4, 0}, {5, 0});
        Wait(5);
        EXPECT_EQ(std::exchange(heard, {}), levels);
        EXPECT_EQ(board.Count("ComboRewardOrb"), orbs);
    }

    board.Start("a a a . A A A");  // the player leaves before the time is over
    Drag({0, 0}, {1, 0});
    Drag({4, 0}, {5, 0});
    for (int visit = 0; visit < 2; ++visit) {
        board.Reload();
        Wait(0.1);
        EXPECT_EQ(board.Count("ComboRewardOrb"), 1);
    }
}

TEST_F(MergeTest, AStorageMatchKeepsOutNeighboursThatHoldTheSame) {
    catalogue["a"].mergeRestrictions = {
        *MergeRestriction::FromJson(R"({"type": "storageMatch", "storage": "inside"})")};
    const auto hold = [this](std::string_view formula, int x) {
        catalogue["a"].storages["inside"] = {.formula = DropFormula::Create(formula), .initialFill{1, 1}};
        board.Put("a", {x, 0});
    };
    for (const auto& [last, members] : {std::pair("c", 4), {"b", 3}}) {
        board.Start(". . . .");
        for (int x = 0; const char* formula : {"b", "c", "c", last}) hold(formula, x++);
        EXPECT_EQ(Merges().TryCreateCombination(board.At({0, 0}))->Count(), members) << last;
    }
}

TEST_F(MergeTest, NothingMergesAfterADragWasAbortedOnTopOfAnEqualThing) {
    board.Start("a . a a .");
    Carry(board.At({0, 0}), {{1, 0}, {2, 0}});
    Drags().DragAbort();
    Wait(2);
    EXPECT_EQ(board.Count("a"), 3);
}

TEST_F(MergeTest, ADropMergesOnlyWhileMergesAreAllowed) {
    for (const auto& [allowed, after] : {std::pair(true, "A . ."), {false, "a a a"}}) {
        board.Start("a a a");
        if (!allowed) board.Manager().SetControllerWhiteList(~GameControllerId::Merge, this);
        Drag({1, 0}, {0, 0});
        EXPECT_EQ(board.Text(), Drawn(after));
    }
}
