// A player who does anything at any moment. Set MONKEY_SEEDS=FIRST-LAST to let more of them play than the suite does.

#include <fmt/ranges.h>

#include <map>
#include <numeric>
#include <ranges>

#include "app/AppManager.h"
#include "app/GameTime.h"
#include "economy/wallet/CurrencyManager.h"
#include "engine/core/Random.h"
#include "engine/input/Input.h"
#include "game/camera/CameraController.h"
#include "game/camera/InputTools.h"
#include "game/camera/PickController.h"
#include "game/core/EntityCreator.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/data/TechEntities.h"
#include "game/data/TextHash.h"
#include "game/land/HealItemController.h"
#include "game/land/goods/RainController.h"
#include "game/land/storage/EntitySaleController.h"
#include "game/land/storage/ManufactureController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/DragController.h"
#include "game/merge/MergeController.h"
#include "game/merge/SelectionController.h"
#include "game/merge/UserInteractionController.h"
#include "game/views/effects/BaseFx.h"
#include "game/views/marks/EntityHighlightController.h"
#include "game/views/marks/ProgressBars.h"
#include "tests/game/keepers/KeeperTest.h"
#include "tests/support/GameTest.h"
#include "tests/support/ViewTest.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using testing::IsEmpty;

namespace {

GameManager& World() { return *GameManager::current; }
bool IsStored(const GameEntity& entity) { return World().storehouseController->IsEntityBusy(entity); }

// What the player thinks of as things: neither mists, nor sparks, nor the orbs that come and go around them.
bool IsThing(const GameEntity& entity) {
    return entity.description.draggable && !entity.description.orb && entity.Type() != TechEntities::Mist &&
           entity.Type() != TechEntities::HealPower;
}

std::vector<int> Seeds() {
    int first = 1, last = 1;
    if (const char* wanted = std::getenv("MONKEY_SEEDS")) std::sscanf(wanted, "%d-%d", &first, &last);
    std::vector<int> seeds(last - first + 1);
    std::iota(seeds.begin(), seeds.end(), first);
    return seeds;
}

// Drags, taps, second fingers, dialogs and lost focus. It prefers to put like on like, or little would merge.
class Monkey {
public:
    explicit Monkey(int seed) : random(seed) {}

    bool OnceIn(int frames) { return random.Range(0, frames) == 0; }

    GameEntity* Any(const std::function<bool(const GameEntity&)>& accepts) {
        const Entities all =
            World().contentLayer->GetEntities([&](const GameEntity& one) { return !IsStored(one) && accepts(one); });
        return all.empty() ? nullptr : all[random.Range(0, static_cast<int>(all.size()))];
    }

    // Once a frame.
    void Play() {
        if (OnceIn(App::GameTime::Pause() ? 6 : 150)) TogglePause();
        if (OnceIn(200)) LoseFocus();
        if (OnceIn(100)) Input::Current().Press(1, Somewhere()), Input::Current().Release(1, finger);

        if (!down) Press();
        else if (OnceIn(3)) Release();
        else if (!OnceIn(3)) Input::Current().Move(0, finger = Somewhere());
    }

    void Rest() {
        Release();
        App::GameTime::RemoveTimeLock(this);
    }

private:
    void TogglePause() {
        if (App::GameTime::Pause()) App::GameTime::RemoveTimeLock(this);
        else App::GameTime::AddTimeLock(this);
    }

    static void LoseFocus() {
        for (const bool focused : {false, true}) Frame::Current().FocusEvent.Raise(focused);
    }

    void Press() {
        Input::Current().Press(0, finger = Somewhere());
        down = true;
    }

    void Release() {
        if (std::exchange(down, false)) Input::Current().Release(0, finger);
    }

    Vector2 Somewhere() {
        const GameEntity* carried = World().dragController->Target();
        const bool likeOnLike = carried && !OnceIn(3);
        const GameEntity* near = Any([&](const GameEntity& one) {
            if (likeOnLike) return &one != carried && one.Type() == carried->Type();
            return one.description.draggable && !World().gameFieldController->IsEntityLocked(one);
        });
        const Vector3 miss(random.InsideUnitCircle() * (OnceIn(3) ? 2.f : 0.3f), 0);
        return InputTools::WorldToScreen(
            IsometricWorld::current->GridToGlobal(miss + (near ? near->Position() : Vector3())));
    }

    Random random;
    Vector2 finger{};
    bool down = false;
};

// The ids of those that have been on the board.
Lines StoredIn(const Storehouse& storehouse) {
    Lines ids;
    for (const auto [name, storage] : storehouse.storageMap)
        for (const LazyEntity& item : storage.content | std::views::join)
            if (!item.id.empty()) ids.push_back(item.id);
    return ids;
}

int OrbsAround(const GameEntity& entity) {
    int orbs = 0;
    for (const Storehouse* storehouse : World().storehouseController->GetItems())
        orbs += std::ranges::count(StoredIn(*storehouse), entity.id);
    return orbs;
}

// What is wrong with it, in a world that has been left alone for a while.
Lines Complaints(const GameEntity& entity) {
    GameManager& world = World();
    Lines complaints;
    const auto check = [&](bool holds, const char* otherwise) {
        if (!holds) complaints.push_back(otherwise);
    };

    for (const IEntityLock* lock :
         std::initializer_list<IEntityLock*>{world.dragController, world.mergeController, world.cellConflictSolver,
                                             &world.mergeController->ProcessLock()})
        check(std::ranges::count(lock->GetLockedEntities(), &entity) == 0, "is still held");
    check(OrbsAround(entity) == IsStored(entity), "is not in as many orbs as it should be");
    check(entity.view->Visible() != IsStored(entity), "is stored and seen, or neither");
    check(entity.view->IsNotMoving(), "is still on its way");
    check(entity.view->SortingOffset() == 0, "is drawn as if carried");
    check(world.entityHighlightController->HighLightOf(entity).has_value() ==
              (world.selectionController->CurrentTarget() == &entity),
          "is highlighted and not selected, or the reverse");
    check(
        !entity.IsOnGround() || IsStored(entity) == (entity.layerInteraction->SnapTarget() == GameContentLayer::buffer),
        "is stored and has a cell, or neither");
    if (IsStored(entity)) return complaints;

    check(!entity.view->HasMergeAnimation(), "still leans towards a merge");
    check(std::abs(entity.view->View()->Scale() - 1) < 0.01f, "has another size");
    check(entity.Position().z >= 0, "is below the ground");
    if (!entity.IsOnGround()) return complaints;

    check(glm::distance(entity.Position(), Vector3(entity.layerInteraction->SnapTarget())) < 0.01f, "is off its cell");
    bool dry = false;
    for (const Cell cell : LayerInteractionController::GetAreaInField(entity)) {
        check(world.gameFieldController->HasCell(cell), "has no ground");
        check(world.gameFieldController->In(cell).size() == 1, "shares a cell");
        dry |= !world.gameFieldController->IsCellUnlocked(cell);
    }
    check(dry == world.gameFieldController->IsEntityLocked(entity), "disagrees with its ground about being locked");
    check(dry || !(entity.view->IsLocked() || entity.view->IsSuperDry()), "looks dry");
    return complaints;
}

Lines Disorder() {
    Lines found;
    for (const Storehouse* storehouse : World().storehouseController->GetItems())
        for (const std::string& id : StoredIn(*storehouse))
            if (!World().contentLayer->GetEntity(id)) found.push_back("an orb holds what is gone, and would double it");
    for (const GameEntity* entity : World().contentLayer->GetEntities(IsThing))
        for (const std::string& complaint : Complaints(*entity))
            found.push_back(
                fmt::format("{} at {}, {} {}", entity->Type(), entity->Position().x, entity->Position().y, complaint));
    return found;
}

// A small board that is kept crowded, with an account of all that should be on it.
struct MonkeyOnABoard : ViewTest, testing::WithParamInterface<int> {
    MonkeyOnABoard() {
        catalogue.AddChain("Birds", {"f", "F"});
        for (const char* type : {"f", "F"}) catalogue[type].flying = true;
        for (const char* type : {"A", "AA", "B", "BB", "c", "rock", "f", "F", "Orb"}) catalogue[type].view = "Rock_0";
        catalogue["BB"].size = {2, 2};
        catalogue["rock"].draggable = false;
        catalogue["a"].mergeableSpawnHealPower = {1, 1};
        catalogue["b"].healSource = 1;
        board.beforeInit = [this](GameManager&) { subscriptions.Clear(); };
        board.Start(R"(
            a   a   b   .   A   a:2 a:9
            .   b   B   a   +   +   A:3
            B   a   .   b   +   house b!
            B   rock A  .   a   c   .:4
            a:5 B:5 .   b   .~  _   .# )");
        board.Put("f", {1, 1});
        expected = Census();
        Watch();
    }
    ~MonkeyOnABoard() override { subscriptions.Clear(); }

    std::map<std::string, int> Census() const {
        std::map<std::string, int> census = expected;
        for (auto& [type, count] : census) count = 0;
        for (const GameEntity* entity : board.Layer().GetEntities(IsThing)) ++census[entity->Type().ToString()];
        return census;
    }

    void Watch() {
        stage = &ShowStage();
        // Outside a real stage nobody keeps the camera from following a drag.
        stage->GetInTree<CameraController>().at(0)->SetAllowInteraction(false);
        subscriptions += World().mergeController->MergeEvent.Subscribe([this](const MergeResultInfo& merge) {
            ++merges;
            expected[merge.fromEntityDescription.entityType.ToString()] -= merge.usedCount;
            for (const auto* drops : {&merge.drop, &merge.bonusDrop})
                for (const EntityType type : drops->ToPlainList()) ++expected[type.ToString()];
        });
        subscriptions += World().healItemController->ItemTapEvent.Subscribe(
            [this](HealSource& dew) { --expected[dew.entity->Type().ToString()]; });
    }

    // What else may happen in the game meanwhile.
    void Interfere() {
        for (const char* type : {"a", "a", "b", "f"})
            if (monkey.OnceIn(12) && board.Count(type) < 12) Add(type);
        if (monkey.OnceIn(60)) Remove(monkey.Any(IsThing));
        if (monkey.OnceIn(30)) Remove(monkey.Any([](const GameEntity& one) { return one.Level() > 0; }));
        if (monkey.OnceIn(80))
            Remove(monkey.Any([](const GameEntity& one) { return World().mergeController->IsEntityBusy(one); }));
        if (GameEntity* any = monkey.OnceIn(50) ? monkey.Any(IsThing) : nullptr)
            World().mergeController->StartRoutine(World().mergeController->MergeAny(any, 3));
        if (GameEntity* any = monkey.OnceIn(100) ? monkey.Any(IsThing) : nullptr) Pack(*any);
        if (GameEntity* chosen = World().selectionController->CurrentTarget();
            chosen && IsThing(*chosen) && monkey.OnceIn(80))
            Pack(*chosen);
    }

    void Reload() {
        stage->Destroy();
        board.Reload();
        Watch();
    }

    static void Pack(GameEntity& entity) {
        EntityCreator{.position = Vector3(2, 2, 0)}.SpawnOrb({LazyEntity::Create(entity)});
    }

    void Add(EntityType type) {
        const std::optional<Cell> cell = board.Field().TryGetRandomEmptyCell();
        if (cell) board.Put(type, Vector2Int(*cell)), ++expected[type.ToString()];
    }

    void Remove(GameEntity* entity) {
        if (!entity) return;
        --expected[entity->Type().ToString()];
        if (monkey.OnceIn(2)) entity->Remove();
        else entity->RemoveWithAnimation();
    }

    Monkey monkey{GetParam()};
    SceneObject* stage = nullptr;
    std::map<std::string, int> expected;
    int merges = 0;
    Subscriptions subscriptions;
};

// Keepers who work all the time, with an account of the goods that they have harvested. Those neither merge nor go.
struct MonkeyAmongKeepers : KeeperTest, testing::WithParamInterface<int> {
    MonkeyAmongKeepers() {
        board.views = GameManager::Views::Shown;
        catalogue["bush"].harvestableFormula = DropFormula::Create("c");
        catalogue["site"].constructableTo = DropFormula::Create("bush");
        catalogue["home"].restPlaceTime = 2;
        for (const char* type : {"bush", "site", "c", "Orb"}) catalogue[type].view = "Rock_0";
        catalogue["home"].view = "CreatureHome_0";
        for (const char* type : {"k", "K"}) {
            catalogue[type].view = "Keeper_1_2";
            catalogue[type].freeBehaviour = true;
            catalogue[type].freeBehaviourCooldown = {0.1f, 0.5f};
            catalogue[type].freeBehaviourFormula = FreeBehaviourFormula::Create("harvest,construct");
            catalogue[type].harvesterHarvestSpeed = catalogue[type].engineerConstructSpeed = 4;
            catalogue[type].stamina = catalogue[type].staminaInitial = 2;
        }
        board.beforeInit = [this](GameManager&) { subscriptions.Clear(); };
        board.Start(R"(
            k bush . . . home . .
            . . site . k . . .
            . . . bush . . k .
            home . . . . . . . )");
        Watch();
    }
    ~MonkeyAmongKeepers() override {
        subscriptions.Clear();
        board.End();
    }

    void Watch() {
        stage = &Template::Get("StageView").Instantiate(object);
        subscriptions += Harvests().HarvestSuccessEvent.Subscribe([this](auto&...) { ++harvested; });
        Step();
        stage->GetInTree<CameraController>().at(0)->SetAllowInteraction(false);
    }

    // On the board, or not yet created inside a keeper or an orb.
    int CountGoods() const {
        int count = board.Count("c");
        for (const Storehouse* storehouse : World().storehouseController->GetItems())
            for (const auto [name, storage] : storehouse->storageMap)
                for (const LazyEntity& item : storage.content | std::views::join)
                    count += item.type == EntityType("c") && item.id.empty();
        return count;
    }

    void Interfere() {
        for (const auto& [type, most] : {std::pair("k", 5), {"bush", 2}, {"site", 1}, {"home", 2}}) {
            const std::optional<Cell> cell = board.Field().TryGetRandomEmptyCell();
            if (cell && board.Count(type) < most && monkey.OnceIn(10)) board.Put(type, Vector2Int(*cell));
        }
        const auto isGoods = [](const GameEntity& one) { return one.Type() == EntityType("c"); };
        const auto isKeeper = [](const GameEntity& one) { return one.Get<Harvester>() != nullptr; };
        const auto maySell = [&](const GameEntity& one) { return IsThing(one) && !isGoods(one); };
        if (GameEntity* sold = monkey.OnceIn(40) ? monkey.Any(maySell) : nullptr) sold->RemoveWithAnimation();
        if (GameEntity* sold = board.Count("c") > 8 ? monkey.Any(isGoods) : nullptr) sold->Remove(), --harvested;
        if (GameEntity* keeper = monkey.OnceIn(80) ? monkey.Any(isKeeper) : nullptr)
            Merges().StartRoutine(Merges().MergeAny(keeper, 3));
        if (GameEntity* target = monkey.OnceIn(30) ? monkey.Any(IsThing) : nullptr)
            World().pickController->OnDoubleClickEntity.Raise(*target, false);
        App::AppManager::dialogManager->HideAll();
    }

    Monkey monkey{GetParam()};
    SceneObject* stage = nullptr;
    int harvested = 0;
};

// Things that hold, make or turn into goods, each of which sells for ten coins. So whatever is done with them, the
// player's wealth stays the same.
struct MonkeyAmongGoods : ViewTest, testing::WithParamInterface<int> {
    MonkeyAmongGoods() {
        wallet.configs["Coin"] = {.id = "Coin", .maxValue = 60};
        wallet.Populate(storages);
        for (const char* type : {"fruit", "jam", "seed", "coins", "CoinPile", "chest", "hive", "press", "cloud"})
            catalogue.Add(type).view = "Rock_0";
        catalogue["Orb"].view = "Rock_0";
        for (const char* type : {"fruit", "jam", "seed"}) catalogue[type].sellPrice = {"Coin", worth};
        for (const char* type : {"coins", "CoinPile"}) {
            catalogue[type].currencySourceType = "Coin";
            catalogue[type].currencySourceAmount = worth;
        }
        for (const char* type : {"chest", "hive"}) {
            catalogue[type].extractors = {{.message = EntityMessage::click, .storage = "inside"}};
            catalogue[type].emptyStorageDestroyer = true;
        }
        catalogue["chest"].storages["inside"] = {.formula = DropFormula::Create("fruit,coins"), .initialFill{2, 2}};
        catalogue["hive"].storages["inside"] = {.size = 2};
        catalogue["hive"].manufactures["work"] = {{1, 2}, DropFormula::Create("fruit"), {5, 5}, "inside"};
        catalogue["press"].zones["near"] = {.size = 1};
        catalogue["press"].productionConfigs["line"] = {.productionTime = 1,
                                                        .resultFormula = DropFormula::Create("jam"),
                                                        .zoneHash = TextHash("near"),
                                                        .delayBeforeProduction = 0.5,
                                                        .destroyResources = true,
                                                        .whiteListFilter = EntityFilter::Create("fruit"),
                                                        .productionTimeToReturnResource = 1};
        catalogue["seed"].growTo = DropFormula::Create("fruit");
        catalogue["seed"].growTime = Orvalib::FloatRange(2);
        catalogue["seed"].rainApplicable = true;
        catalogue["cloud"].flying = catalogue["cloud"].rain = true;
        catalogue["cloud"].rainCharges = 2;
        catalogue["cloud"].rainDropFormula = DropFormula::Create("fruit");
        board.beforeInit = [this](GameManager&) { subscriptions.Clear(); };
        board.Start(R"(
            hive  .     fruit .     seed  .
            .     press .     .     .     chest
            seed  .     coins press .     fruit:4
            chest .     fruit .     .~    hive )");
        expected = Wealth();
        Watch();
    }
    ~MonkeyAmongGoods() override { subscriptions.Clear(); }

    void Watch() {
        stage = &ShowStage();
        stage->GetInTree<CameraController>().at(0)->SetAllowInteraction(false);
        subscriptions += World().Get<RainController>()->ShowerEvent.Subscribe([this](auto&...) { expected -= worth; });
    }

    // With all that is in it, and all that it can still give.
    static int WorthOf(const GameEntity& entity) {
        int sum = entity.description.sellPrice.IntValue();
        if (const Currency* money = entity.Get<Currency>()) sum += money->amount;
        if (const Rain* rain = entity.Get<Rain>()) sum += rain->charges * worth;
        for (const ManufactureProcess* process : World().Get<ManufactureController>()->GetProcesses(entity))
            sum += (process->productionLimit - process->productionCount) * worth;
        if (const Storehouse* storehouse = entity.Get<Storehouse>())
            for (const auto [name, storage] : storehouse->storageMap)
                for (const LazyEntity& item : storage.content | std::views::join) sum += item.id.empty() ? worth : 0;
        return sum;
    }
    int Wealth() const {
        int sum = wallet.GetAmount("Coin");
        for (const GameEntity* entity : board.Layer().GetEntities()) sum += WorthOf(*entity);
        return sum;
    }

    void Interfere() {
        for (const auto& [type, most] : {std::pair("seed", 3), {"cloud", 2}, {"chest", 4}, {"hive", 2}, {"jam", 30}}) {
            const std::optional<Cell> cell = board.Field().TryGetRandomEmptyCell();
            if (cell && board.Count(type) < most && monkey.OnceIn(20))
                expected += WorthOf(board.Put(type, Vector2Int(*cell)));
        }
        const auto isGoods = [](const GameEntity& one) { return !one.description.sellPrice.IsZero(); };
        if (GameEntity* goods = monkey.OnceIn(10) ? monkey.Any(isGoods) : nullptr)
            World().Get<EntitySaleController>()->Sell(*goods);
        // A full purse would leave all money on the board.
        if (monkey.OnceIn(50)) expected -= wallet.GetAmount("Coin"), wallet.GetStorage("Coin").Write()->SetAmount(0);
    }

    static constexpr int worth = 10;
    App::CurrencyManager::Storages storages;
    App::CurrencyManager& wallet = modules.Blank(App::AppManager::currency);
    Monkey monkey{GetParam()};
    SceneObject* stage = nullptr;
    int expected = 0;
    Subscriptions subscriptions;
};

struct MonkeyInTheGame : GameTest, testing::WithParamInterface<int> {};

}  // namespace

TEST_P(MonkeyOnABoard, LosesNothingDoublesNothingAndLeavesNothingHeld) {
    // Short bursts, for more play would tidy up after a fault.
    for (int round = 0; round < 30; ++round) {
        for (int frames = 0; frames < 15 || !monkey.OnceIn(20); ++frames) {
            monkey.Play();
            Interfere();
            frame.Step(0.05);
            ASSERT_EQ(Census(), expected) << "round " << round << board.Text();
        }
        const std::string before = board.Text();
        const bool reloads = monkey.OnceIn(4);
        if (reloads) Reload();
        monkey.Rest();
        for (int frames = 0; frames < 20 || (frames < 200 && !Disorder().empty()); ++frames) frame.Step(0.1);
        ASSERT_THAT(Disorder(), IsEmpty())
            << "round " << round << (reloads ? ", loaded from" : ", from") << before << "\nto" << board.Text();
    }

    for (int frames = 0; frames < 100; ++frames) frame.Step(0.1);
    const auto objects = board.Layer().Object().GetInTree<GameEntity>(SceneObject::Inactive::Include);
    EXPECT_EQ(objects.size(), board.Layer().Count());
    EXPECT_THAT(World().Object().GetInTree<BaseFx>(), IsEmpty());
    EXPECT_GT(merges, 5);
}

TEST_P(MonkeyAmongKeepers, LosesNoGoodsAndLeavesNobodyStuck) {
    const auto isAtRest = [] {
        const BaseGameController* workers[] = {World().harvestController, World().engineerController,
                                               World().carrierController, World().staminaController,
                                               World().restController,    World().userCommand};
        return std::ranges::all_of(workers, [](auto* controller) { return controller->NumBusyItems() == 0; });
    };
    for (int round = 0; round < 8; ++round) {
        World().freeBehaviour->locked = false;
        for (int frames = 0; frames < 150; ++frames) {
            monkey.Play();
            Interfere();
            frame.Step(0.05);
            ASSERT_EQ(CountGoods(), harvested) << "round " << round << board.Text();
        }
        if (monkey.OnceIn(3)) stage->Destroy(), board.Reload(), Watch();
        monkey.Rest();
        frame.Step(0.1);
        App::AppManager::dialogManager->HideAll();
        World().selectionController->Deselect();
        World().freeBehaviour->locked = true;
        for (int frames = 0; frames < 20 || (frames < 400 && !(isAtRest() && Disorder().empty())); ++frames)
            frame.Step(0.1);

        ASSERT_TRUE(isAtRest()) << "round " << round << board.Text();
        ASSERT_THAT(Disorder(), IsEmpty()) << "round " << round;
        ASSERT_THAT(board.Field().GetBusyCells(), IsEmpty());
        ASSERT_THAT(World().Object().GetInTree<GameProgressBar>(), IsEmpty());
        for (const WorkerLayout* layout : board.Layer().GetItems<WorkerLayout>())
            ASSERT_TRUE(layout->reserved.IsEmpty());
        for (const Harvestable* bush : board.Layer().GetItems<Harvestable>()) ASSERT_EQ(bush->WorkersCount(), 0);
    }
    EXPECT_GT(harvested, 3);
}

TEST_P(MonkeyAmongGoods, BecomesNeitherRicherNorPoorer) {
    for (int round = 0; round < 8; ++round) {
        for (int frames = 0; frames < 150; ++frames) {
            monkey.Play();
            Interfere();
            frame.Step(0.05);
            ASSERT_EQ(Wealth(), expected) << "round " << round << board.Text();
        }
        if (monkey.OnceIn(3)) stage->Destroy(), board.Reload(), Watch();
        monkey.Rest();
        for (int frames = 0; frames < 20 || (frames < 200 && !Disorder().empty()); ++frames) frame.Step(0.1);
        ASSERT_EQ(Wealth(), expected) << "round " << round << board.Text();
        ASSERT_THAT(Disorder(), IsEmpty()) << "round " << round;
    }
}

TEST_P(MonkeyInTheGame, FindsEveryStageInOrderHoweverItWasLeft) {
    Monkey monkey(GetParam());
    Play("start");
    for (const char* then : {"", "garden", "away 60", "level 2", "", "garden"}) {
        for (int frames = 0; frames < 100; ++frames) {
            monkey.Play();
            Frame::Current().Step(0.05);
        }
        App::GameTime::RemoveTimeLock(&monkey);
        Play(then);
        monkey.Rest();
        for (int frames = 0; frames < 60; ++frames) Frame::Current().Step(0.1);
        ASSERT_THAT(Disorder(), IsEmpty()) << "after " << then;
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, MonkeyOnABoard, testing::ValuesIn(Seeds()), testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(Seeds, MonkeyAmongKeepers, testing::ValuesIn(Seeds()), testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(Seeds, MonkeyAmongGoods, testing::ValuesIn(Seeds()), testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(Seeds, MonkeyInTheGame, testing::ValuesIn(Seeds()), testing::PrintToStringParamName());
