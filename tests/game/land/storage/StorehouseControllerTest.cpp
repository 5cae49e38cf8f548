#include "game/core/EntityCreator.h"
#include "game/core/GameWorldState.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/land/storage/EmptyStorageDestroyerController.h"
#include "game/land/storage/EntityContainerController.h"
#include "tests/game/land/storage/StorageTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using Storages = StorageTest;

EntityPack Of(std::string_view formula) { return PackOf(DropFormula::Create(formula)); }

TEST_F(Storages, KeepTheirOrderAndTheirCountsAndMindTheLimitOnlyWhenAsked) {
    AddChest("chest", "a*2").storages["inside"].size = 3;
    board.Start("chest");
    EntityStorage& storage = Inside("chest");
    storage.Add(Of("b"));
    EXPECT_TRUE(Storehouses().TryAdd(board.First("chest"), inside, Of("c")));
    EXPECT_FALSE(Storehouses().TryAdd(board.First("chest"), inside, Of("c")));
    EXPECT_FALSE(Storehouses().TryAdd(board.First("chest"), TextHash("elsewhere"), Of("c")));
    storage.Add(Of("a"));
    EXPECT_EQ(Held("chest"), "[c] [a a] [b] [a]");

    EXPECT_THAT(TypesOf(*storage.TryExtractBonus()), ElementsAre("c"));
    EXPECT_THAT(TypesOf(*storage.TryExtract()), ElementsAre("c"));
    EXPECT_FALSE(storage.HasFreeSpace());
    EXPECT_EQ(storage.GetEntitiesAmount()["a"], 3);
    EXPECT_EQ(storage.GetEntitiesAmount({"b", "b"})["b"], 2);
    EXPECT_FALSE(storage.HasContentNotInBlacklist(EntityFilter::Create("a")));
    EXPECT_TRUE(storage.HasContentNotInBlacklist(EntityFilter::Create("b")));

    storage.Clear();
    EXPECT_FALSE(storage.TryExtract());
    EXPECT_TRUE(storage.HasFreeSpace());
}

TEST_F(Storages, AnOverrideHidesTheContentAndIsNeverSaved) {
    AddChest("chest", "a");
    board.Start("chest . .");
    Storehouses().SetStorageContentOverride(board.First("chest"), inside, {Of("b"), Of("c")});
    Click("chest");
    EXPECT_EQ(board.Text(), Drawn("chest b ."));
    EXPECT_EQ(Held("chest"), "[a]");
    EXPECT_EQ(Inside("chest").GetEntitiesAmount({"a"})["a"], 0) << "its picture shows what can be had";
    Storehouses().ClearStorageContentOverride(board.First("chest"), inside);
    EXPECT_EQ(Inside("chest").GetPreviewType(), "a");
    EXPECT_EQ(Inside("chest").GetEntitiesAmount({"a"})["a"], 1);
}

TEST_F(Storages, AnEndlessSourceRollsForEver) {
    InfiniteEntitySource source(DropFormula::Create("a,b"));
    int removed = 0;
    const Subscription counting = source.RemovedEvent.Subscribe([&](const EntityPack&) { ++removed; });
    OrderedSet<EntityType> seen;
    for (int i = 0; i < 40; ++i) seen.Add(source.TryExtract()->front().type);
    source.TryExtractBonus();
    EXPECT_EQ(seen.Count(), 2);
    EXPECT_EQ(removed, 40);
    EXPECT_TRUE(source.HasContentNotInBlacklist(EntityFilter::Create("a")));
}

TEST_F(Storages, AreFilledOnceAndLoadedWithTheSizeOfToday) {
    AddChest("chest", "a,b,c", 12);
    board.Start("chest");
    const std::string rolled = Held("chest");
    EXPECT_THAT(rolled, testing::AllOf(HasSubstr("[a]"), HasSubstr("[b]")));
    EXPECT_THAT(board.Save(), HasSubstr(fmt::format(R"("storageMap":{{"{0}":{{"nameHash":{0},"limit":)", inside)));

    catalogue["chest"].storages["inside"].size = 12;
    board.Reload();
    EXPECT_EQ(Held("chest"), rolled);
    EXPECT_FALSE(Inside("chest").HasFreeSpace());
}

TEST_F(Storages, TheDesignMayChooseWhatOneBeginsWith) {
    AddChest("chest", "a", 3);
    GameWorldState design = Board::Design("chest");
    design.entities.storage.map["chest@0,0"].contentFormulaOverrides["inside"] = "b*2";
    board.Start(std::move(design));
    EXPECT_EQ(Held("chest"), "[b b]");
}

TEST_F(Storages, WhatIsPushedOffAFullBoardWaitsInAnOrbAndComesBackAsItself) {
    board.Start(".:5 a");
    const std::string id = board.First("a").id;
    board.Manager().Get<CellConflictSolver>()->SolveNewEntity(board.Put("b", {1, 0}));
    board.Reload();
    EXPECT_EQ(board.Text(), Drawn(".:5 b"));
    EXPECT_TRUE(Storehouses().IsEntityBusy(board.First("a")));

    Click("Orb");
    EXPECT_EQ(Held("Orb"), "[a]");
    board.First("b").Remove();
    Click("Orb");
    Step();
    EXPECT_EQ(board.Text(), Drawn(".:5 a"));
    EXPECT_EQ(board.At({1, 0}).id, id);
    EXPECT_FALSE(Storehouses().IsEntityBusy(board.First("a")));
    EXPECT_FALSE(board.Field().IsEntityLocked(board.First("a")));
    EXPECT_EQ(board.Count("Orb"), 0);
}

TEST_F(Storages, WhatIsFinishedOrUsedUpInAnOrbIsSoOnceItIsBackOnTheBoard) {
    AddChest("chest", "a");
    catalogue.Add("site").constructableTo = DropFormula::Create("c");
    catalogue["site"].constructableJob = 5;
    for (const auto& [type, left] : {std::pair(EntityType("chest"), ".:5 ."), {"site", ".:5 c"}}) {
        board.Start(fmt::format(".:5 {}", type));
        if (type == "chest") Inside("chest").TryExtract();
        else board.First("site").Get<Constructable>()->jobDone = 5;
        board.Manager().Get<CellConflictSolver>()->SolveNewEntity(board.Put("b", {1, 0}));
        Step();
        board.First("b").Remove();
        Click("Orb");
        Step(2);
        EXPECT_EQ(board.Text(), Drawn(left));
        EXPECT_EQ(board.Layer().Count(), board.Count("c"));
    }
}

TEST_F(Storages, WhatIsYoungerThanItsContainerIsStillInsideAfterLoading) {
    AddChest("chest", "a");
    board.Start("chest b");
    Inside("chest").Add(PackOf(Entities{&board.First("b")}));
    board.Reload();
    EXPECT_TRUE(Storehouses().IsEntityBusy(board.First("b")));
}

TEST_F(Storages, WhatCannotHoldAnythingTakesNothing) {
    board.Start(".");
    EXPECT_FALSE(board.Manager().Get<EntityContainerController>()->CreateContainer("Orb", {}, {}));
    EXPECT_FALSE(board.Manager().Get<EntityContainerController>()->CreateContainer("c", Of("a"), {}));
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("c is no container")));
    EXPECT_EQ(board.Layer().Count(), 0);
}

TEST_F(Storages, OnlyTheNamedOnesDecideWhetherAThingIsUsedUp) {
    EntityDescription& chest = AddChest("chest", "a");
    chest.storages["lining"] = chest.storages["inside"];
    chest.emptyStorageDestroyerStorages = {"inside", "missing"};
    board.Start("chest .");
    int destroyed = 0;
    const Subscription counting = board.Manager().Get<EmptyStorageDestroyerController>()->DestroyEvent.Subscribe(
        [&](GameEntity& entity) { destroyed += !entity.destroyed; });
    Step();
    Click("chest");
    Step(2);
    EXPECT_EQ(board.Text(), Drawn(". a"));
    EXPECT_EQ(destroyed, 1);
}

TEST_F(Storages, OneThatTheTableNoLongerNamesKeepsNoEmptiedChestOnTheBoard) {
    EntityDescription& chest = AddChest("chest", "a");
    chest.storages["lining"] = chest.storages["inside"];
    board.Start("chest .");
    chest.storages.Remove("lining");
    board.Reload();
    EXPECT_EQ(Storehouses().TryGetFirstSourceName(board.First("chest")), inside);
    EXPECT_FALSE(Storehouses().TryAdd(board.First("chest"), TextHash("lining"), Of("b")));
    Click("chest");
    Step(2);
    EXPECT_EQ(board.Text(), Drawn(". a"));
}

TEST_F(Storages, OnlyAHundredOrbsAreSeen) {
    board.Start(".");
    Entities orbs;
    for (int i = 0; i < 103; ++i) orbs.push_back(EntityCreator().SpawnOrb(Of("a")).result.front());
    const auto seen = [&](int index) { return orbs[index]->Object().IsActive(); };
    EXPECT_THAT((std::array{seen(0), seen(2), seen(3), seen(102)}), ElementsAre(false, false, true, true));
    orbs[1]->Remove();
    EXPECT_FALSE(seen(2));
    orbs[50]->Remove();
    EXPECT_THAT((std::array{seen(0), seen(2)}), ElementsAre(false, true));
}

}  // namespace
