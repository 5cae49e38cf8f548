#include "engine/core/Random.h"
#include "game/core/EntityCreator.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/land/MistController.h"
#include "tests/support/BoardTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct FieldTest : BoardTest {
    GameFieldContentController& Field() { return board.Field(); }
    CellConflictSolver& Solver() { return *board.Manager().Get<CellConflictSolver>(); }
    void OpenMist(std::string_view name) {
        MistController& mists = *board.Manager().mistController;
        mists.OpenAtOnce(*mists.TryGetMist(name));
    }

    // An orb that only takes its items off the board, and writes them down.
    void UseOrbs() {
        board.Layer().packIntoOrb = [this](EntityType type, const std::vector<LazyEntity>& items, Cell cell) {
            for (const LazyEntity& item : items) {
                packed.push_back(item.type.ToString());
                if (item.instance) item.instance->layerInteraction->SetSnapTarget(GameContentLayer::buffer);
            }
            return board.Layer().Create(type, cell);
        };
    }

    Lines packed;
};

TEST_F(FieldTest, TellsObserversAndOtherMapsOfEveryMove) {
    board.Start("+ +     . \n + house a");
    CellEntityMapper houses([](const GameEntity& entity) { return entity.Type() == "house"; });
    Field().RegisterMapper(houses);
    EntityPositionObserver observer;
    observer.observeTypes.Add("house");
    Lines told;
    Subscriptions subscriptions;
    const auto note = [&](const char* what) {
        return
            [&, what](GameEntity&, const FieldArea& area) { told.push_back(fmt::format("{} {}", what, area.root.x)); };
    };
    subscriptions += observer.OnEntityPositionChangeFrom.Subscribe(note("from"));
    subscriptions += observer.OnEntityPositionChangeTo.Subscribe(note("to"));
    Field().RegisterPositionObserver(observer);

    board.First("house").layerInteraction->SetSnapTarget({2, 1, 0});
    EXPECT_EQ(board.Text(), Drawn(". + + \n . + a/house"));
    EXPECT_THAT(houses.GetEntities(Cell(2, 1, 0)), ElementsAre(&board.First("house")));
    board.First("a").Remove();
    board.First("house").Remove();
    EXPECT_THAT(told, ElementsAre("from 1", "to 2", "from 2"));
    EXPECT_THAT(houses.GetEntities(), IsEmpty());
}

TEST_F(FieldTest, AnEntityThatTakesOffIsInTheAirUntilItLands) {
    board.Start("a . .");
    const AirSpaceContentController& air = *board.Manager().Get<AirSpaceContentController>();
    GameEntity& entity = board.First("a");
    entity.layerInteraction->SetLayerChild(false);
    entity.SetPosition({1.6f, 0, 1});
    entity.layerInteraction->SetSnapTarget({1, 0, 0});
    EXPECT_EQ(Field().EmptyCellCount(), 3);
    EXPECT_THAT(air.GetEntities(Cell(2, 0, 0)), ElementsAre(&entity));
    entity.layerInteraction->SetLayerChild(true);
    EXPECT_EQ(board.Text(), Drawn(". a ."));
    EXPECT_THAT(air.GetEntities(), IsEmpty());
}

TEST_F(FieldTest, AnEntityIsLockedUntilAllItsCellsAreHealedAndClear) {
    board.Start("+:1 +~    a:1 \n +:1 house a");
    GameEntity& house = board.First("house");
    int unlocked = 0;
    const Subscription counts = Field().EntityUnlockedEvent.Subscribe([&](GameEntity&) { ++unlocked; });
    EXPECT_EQ(Field().GetEntitiesCount(board.First("a").ChainType()), 1);
    EXPECT_EQ(board.Layer().HealedEntitiesCount("a"), 1);

    board.Terrain().ForceHeal({0, 0, 0});
    OpenMist("mist");
    EXPECT_FALSE(Field().CellCanBeCleared({1, 1, 0}));
    board.Terrain().ForceHeal({0, 1, 0});
    EXPECT_FALSE(Field().IsEntityLocked(house));
    EXPECT_EQ(unlocked, 1);
}

TEST_F(FieldTest, ItsCountsAgreeWithTheBoardWhateverHappens) {
    board.Start(R"(
        .    .:2  .   .~    .~
        .!   .    .   .:1~  .~2
        .    .#   _   .:3   .:1~2
        .:1  .    .   .     . )");
    Random random(1);
    OrderedSet<Cell> everOpen;
    for (int turn = 0; turn < 400; ++turn) {
        const Cell cell(random.Range(0, 5), random.Range(0, 4), 0);
        const Entities all = Field().GetEntities();
        GameEntity* some = all.empty() ? nullptr : all[random.Range(0, static_cast<int>(all.size()))];
        if (const int what = random.Range(0, 8); what == 0)
            board.Put(turn % 5 ? "a" : turn % 2 ? "house" : "rock", cell);
        else if (what <= 2 && some) some->Remove();
        else if (what == 3 && some) some->layerInteraction->SetSnapTarget(cell);
        else if (what == 4) board.Terrain().SpendHeal(cell, 1);
        else if (what == 5) Solver().Solve(cell);
        else Step();
        if (turn == 100 || turn == 200) OpenMist(turn == 100 ? "mist" : "mist2");

        Cells empty, dry;
        for (auto [ground, model] : board.Terrain().GetAllCells()) {
            if (Field().IsCellEmptyAndUnlocked(ground)) empty.push_back(ground);
            if (Field().IsCellDry(ground) && !Field().IsMisted(ground)) dry.push_back(ground);
            const auto isRock = [](const GameEntity* each) { return each->Type() == "rock"; };
            if (Field().IsCellUnlocked(ground) && std::ranges::none_of(Field().In(ground), isRock))
                everOpen.Add(ground);
        }
        ASSERT_EQ(Field().UnlockedCellsLeft(false), everOpen.Count()) << turn << board.Text();
        ASSERT_THAT(Field().GetEmptyCells(), testing::UnorderedElementsAreArray(empty)) << turn << board.Text();
        ASSERT_EQ(Field().DryCells(), dry) << turn << board.Text();
        ASSERT_EQ(Field().DryCellsLeft(), std::ssize(dry));
        ASSERT_EQ(Field().ThirstyCellsLeft(), std::ranges::count_if(dry, [&](Cell cell) {
                      const CellTerrainModel& ground = *board.Terrain().GetCell(cell);
                      return !ground.isDecorative && !ground.superDry;
                  }));
    }
}

TEST_F(FieldTest, FindsTheNearestPlaceThatIsLargeEnough) {
    board.Start(R"(
        a .   a . .
        . .:1 . . . )");
    EXPECT_EQ(Field().FindPlaceFor("a", {0, 0, 0}), Cell(1, 0, 0));
    EXPECT_EQ(Field().FindPlaceFor("house", {0, 0, 0}), Cell(4, 1, 0));
    CandidateCells candidates = Field().GetSortedEmptyCells({});
    EXPECT_TRUE(Field().FindEmptyCellsForArea({{}, 2, 1}, candidates));
    EXPECT_THAT(candidates.cells, ElementsAre(Cell(3, 1, 0), Cell(4, 0, 0), Cell(4, 1, 0)));
    board.Put("a", {3, 0});
    EXPECT_EQ(Field().FindPlaceFor("house", {0, 0, 0}), std::nullopt);
}

// Keeps the first cell for itself.
struct Locker : BaseGameController, IEntityCreationLocker {
    bool MayCreateEntityAt(EntityType type, Cell cell) const override { return cell != Cell() || type == "b"; }
};

TEST_F(FieldTest, AControllerMayRefuseWhatIsSpawned) {
    board.beforeInit = [](GameManager& manager) { manager.AddController<Locker>(); };
    board.Start(". .");
    const SpawnResult spawned = EntityCreator{}.Spawn({"a", "bird", "a"});
    EXPECT_EQ(board.Text(), Drawn(". a"));
    EXPECT_EQ(spawned.lefts.size(), 2u);
    EntityCreator{}.SpawnSingle("b");
    EXPECT_EQ(board.Text(), Drawn("b a"));
}

TEST_F(FieldTest, SpawningLeavesTheReserveAndCarriersKeepTheirCells) {
    board.Start(". . a");
    Field().minEmptyCellCount = 2;
    CandidateCells candidates = Field().GetSortedEmptyCells({});
    EXPECT_FALSE(Field().FindPlaceInEmptyCells("a", candidates));
    EXPECT_TRUE(Field().FindPlaceFor("a", {}));

    const int one = 0, other = 0;
    for (const Owner carrier : {&one, &one, &other}) Field().SetBusyCell(carrier, {});
    Field().SetFreeCell(&one, {});
    EXPECT_THAT(Field().GetSortedEmptyAndNotBusyCells({}).cells, ElementsAre(Cell(1, 0, 0)));
    Field().SetFreeCells(&other);
    EXPECT_THAT(Field().GetBusyCells(), IsEmpty());
}

TEST_F(FieldTest, ConflictsAreSolvedAsTheCallerAsks) {
    const struct {
        const char *before, *after;
        SolveCellConflictSettings settings;
    } cases[] = {
        {"a/b . .", "b a ."},
        {"a/b/c . .", "c a b"},
        {"a/b/c . .", "a c b", {.topDown = true}},
        {"a/b . .", ". a b", {.keepLast = false}},
        {"rock/a/rock . .", "rock a rock"},
        {"a/b .:1 .~ .", "b .:1 .~ a"},
        {"a/b a:1 rock . .", "b a:1 rock a ."},
        {"a/b c rock .\n_ _ _ _\n. _ _ _", "b c rock a\n_ _ _ _\n. _ _ _"},
        {"a/b/c .", "b/c a", {.keepExtras = true}},
    };
    for (const auto& [before, after, settings] : cases) {
        board.Start(before);
        UseOrbs();
        Solver().Solve(Cell(), settings);
        EXPECT_EQ(board.Text(), Drawn(after)) << before;
    }
    EXPECT_THAT(packed, IsEmpty());

    board.Start("a/b/c/A .");
    UseOrbs();
    Solver().Solve(Cell(), {.keep = {&board.First("c")}});
    EXPECT_EQ(board.Text(), Drawn("c/A a"));
    EXPECT_THAT(packed, ElementsAre("b"));
}

TEST_F(FieldTest, ALargeEntityIsNeverGivenACellThatASmallOneWasGiven) {
    board.Start(R"(
        a/+ +     . . . .
        +   house . . . . )");
    board.Put("c", {0, 0});
    Solver().Solve(Cell());
    EXPECT_EQ(board.Text(), Drawn(R"(
        c . a + +     .
        . . . + house . )"));

    board.Start(". . .\n . . .");
    EntityCreator{.position = Vector3()}.Spawn({"house", "a"});
    EXPECT_EQ(board.Text(), Drawn("a + + \n . + house"));
}

TEST_F(FieldTest, NoTwoShareACellHoweverThingsOfAllSizesComeAndAreDropped) {
    catalogue.Add("bench").size = {3, 1};
    const EntityTypeList types{"c", "house", "c", "bench"};
    Random chance(8);
    const auto anyType = [&] { return types[chance.Range(0, 4)]; };
    for (int round = 0; round < 20; ++round) {
        board.Start(". . . . . . \n . . . . . .:1 \n .~ . . . . . \n . . . . . . \n . . _ . . .");
        for (int turn = 0; turn < 8; ++turn) {
            const Cell cell{chance.Range(3, 5), chance.Range(1, 4), 0};
            if (turn % 2) Solver().SolveNewEntity(board.Put(anyType(), cell));
            else EntityCreator{.position = cell, .useOrbForLefts = true}.Spawn({anyType(), anyType(), anyType()});
            ASSERT_THAT(board.Text(), testing::Not(testing::HasSubstr("/")));
        }
    }
}

TEST_F(FieldTest, AnEntityThatGrowsTakesItsNewCells) {
    board.Start("b . . \n . a .");
    board.Manager().Get<LayerInteractionController>()->ChangeSize(board.First("a"), {2, 2});
    EXPECT_EQ(board.Text(), Drawn("+ + b \n + a ."));
}

using EntityCreatorTest = FieldTest;

TEST_F(EntityCreatorTest, PlacesFromTheEndAndSaysWhenThereIsNoRoom) {
    board.Start(". rock .");
    int notices = 0;
    const Subscription counts = Field().NoPlaceEvent.Subscribe([&](GameEntity&) { ++notices; });
    const EntityCreator fromRock{.position = Vector3(1, 0, 0), .causeParams = {&board.First("rock")}};

    const SpawnResult spawned = fromRock.Spawn({"a", "A", "b", "c", "bird"});
    EXPECT_EQ(board.Text(), Drawn("c rock b"));
    EXPECT_EQ(board.First("b").Position(), Vector3(2, 0, 0));
    EXPECT_THAT(spawned.abstractResult.ToPlainList(), ElementsAre("bird", "c", "b"));
    ASSERT_EQ(spawned.lefts.size(), 2u);
    EXPECT_EQ(spawned.lefts[0].type, "a");

    const auto noticesAfter = [&](double seconds) {
        frame.Step(seconds);
        fromRock.SpawnSingle("a");
        return notices;
    };
    EXPECT_EQ(noticesAfter(3600), 1) << "the board is as full as before";
    for (const char* given : {"c", "b"}) {
        board.First(given).Remove();
        fromRock.SpawnSingle("a");
        EXPECT_EQ(noticesAfter(1), 2);
    }
    EXPECT_EQ(noticesAfter(30), 3);
    EntityCreator{.causeParams = {&board.First("rock"), true}}.SpawnSingle("a");
    EXPECT_EQ(notices, 4);
}

TEST_F(EntityCreatorTest, WhatIsGivenLandsTogetherAndNotAcrossWater) {
    board.Start(". a a a . _ . . .");
    EntityCreator().Spawn({"c", "c", "c"});
    EXPECT_EQ(board.Text(), Drawn(". a a a . _ c c c"));

    board.Start(". a a b _ .");
    EntityCreator{.position = Vector3(3, 0, 0)}.SpawnSingle("c");
    EXPECT_EQ(board.Text(), Drawn("c a a b _ ."));
}

TEST_F(EntityCreatorTest, KeepsToItsAreaAndPacksTheRest) {
    board.Start(". . c . .:1");
    UseOrbs();
    const Cells area{{2, 0, 0}, {3, 0, 0}, {4, 0, 0}};
    const SpawnResult spawned = EntityCreator{.dropArea = area, .useOrbForLefts = true}.Spawn({"a", "b"});
    EXPECT_EQ(board.Text(), Drawn(". . c b .:1"));
    EXPECT_THAT(packed, ElementsAre("a"));
    EXPECT_EQ(spawned.result.back()->Type(), OrbType::Standard);
    EXPECT_THAT(spawned.lefts, IsEmpty());
    EXPECT_THAT(EntityCreator().SpawnOrb({}).result, IsEmpty());
}

TEST_F(EntityCreatorTest, WhatFliesNeverHidesWhatHangsThere) {
    board.Start("a");
    UseOrbs();
    const EntityCreator chest{.position = Vector3(), .airDropPositionNoise = 0, .useOrbForLefts = true};
    const Entities flying = chest.Spawn({"b", "bird", "bird"}).result;
    ASSERT_EQ(flying.size(), 3u);
    for (const GameEntity* one : flying)
        for (const GameEntity* other : flying)
            EXPECT_TRUE(one == other || glm::distance(one->Position(), other->Position()) > 0.5f);
}

TEST_F(EntityCreatorTest, HealAndMoneyNeverStandOnTheBoard) {
    board.Start(". .");
    Lines handed;
    Subscriptions subscriptions;
    subscriptions += board.Layer().HealSpawnedEvent.Subscribe(
        [&](int amount, Cell cell) { handed.push_back(fmt::format("{} heal at {}", amount, cell.x)); });
    subscriptions += board.Layer().CurrencySpawnedEvent.Subscribe([&](const std::string& currency, int amount, Cell) {
        handed.push_back(fmt::format("{} {}", amount, currency));
    });

    const SpawnResult spawned =
        EntityCreator{.position = Vector3(0.8f, 0, 0)}.Spawn({"_Gems", "HealPower", "Empty", "_Coins", "HealPower"});
    EXPECT_THAT(handed, ElementsAre("2 heal at 1", "1 Coin", "1 Gem"));
    EXPECT_THAT(spawned.abstractResult.ToPlainList(), ElementsAre("HealPower", "HealPower"));
    EXPECT_TRUE(spawned.result.empty() && spawned.lefts.empty());
}

TEST_F(EntityCreatorTest, ATypeThatTheCatalogueHasLostKeepsNothingElseBack) {
    board.Start(". .");
    UseOrbs();
    const SpawnResult spawned = EntityCreator{.useOrbForLefts = true}.Spawn({"gone", "a", "gone"});
    EXPECT_EQ(board.Text(), Drawn("a ."));
    EXPECT_TRUE(spawned.lefts.empty() && packed.empty());
    EXPECT_EQ(log.TakeWarnings().size(), 2u);
}

TEST_F(EntityCreatorTest, WhatExistsIsMovedAndNotMadeAgain) {
    board.Start(". .");
    GameEntity& a = *board.Layer().Create("a", GameContentLayer::buffer);
    GameEntity& b = *board.Layer().Create("b", GameContentLayer::buffer);
    const std::vector<LazyEntity> items{LazyEntity::Create(a), {b.Type(), b.id}};
    EXPECT_THAT(EntityCreator().Spawn(items).result, ElementsAre(&b, &a));
    EXPECT_EQ(board.Text(), Drawn("b a"));
}

}  // namespace
