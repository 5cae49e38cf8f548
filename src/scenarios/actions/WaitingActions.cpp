/*
 * Holds scenario steps until game events have been counted or the world has reached some state.
 * Event waits share one counting routine, which keeps its progress in the scenario context so that
 * a restarted step goes on from there. State waits ask the world again, each frame or each second.
 * Where the awaited event may become impossible, the wait is raced against a routine that notices
 * this, and the first to finish ends the step.
 */
#include "scenarios/actions/WaitingActions.h"

#include <algorithm>
#include <list>

#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/ScopeExit.h"
#include "game/actions/GameConditionTracker.h"
#include "game/actions/GameEventHandler.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/EntityFactory.h"
#include "game/land/MistController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "scenarios/GameScenarioController.h"

using namespace Game;

namespace App {
namespace {

// The wanted count is not part of the key, so conditions of one step with equal action and filter
// share one saved number.
std::string KeyOf(const GameCondition& condition) { return condition.action + " " + condition.filter; }

Routine Count(std::vector<GameCondition> conditions, std::string positionKey, GameScenarioContext* context) {
    // A list, because its elements keep their addresses while it grows, and subscriptions are made
    // on trackers already in it.
    std::list<GameConditionTracker> trackers;
    // Declared after the trackers, so it is destroyed first and no update reaches a tracker that
    // is gone.
    Subscriptions updates;
    const auto remember = [&](GameConditionTracker& tracker) {
        // Each update with a known cell overwrites the one before, so the last cell stays.
        // WaitForAction passes an empty key and saves none.
        if (const std::optional<Cell> cell = tracker.TryGetLastPosition(); cell && !positionKey.empty())
            context->state.contentHolder.savedObjectsPositionsMap[positionKey] = Vector3(*cell);
        // Progress that mirrors a state is saved only once complete, while counted events are
        // saved at each update. At 2 of 3, an event leaves 2 behind and a state leaves nothing.
        if (tracker.IsComplete() || !GameActionSources::CountsState(tracker.Action()))
            context->SetCounted(KeyOf(tracker.Condition()), tracker.Progress());
    };
    for (const GameCondition& condition : conditions) {
        GameConditionTracker& tracker = trackers.emplace_back(condition);
        // With 2 of 3 saved, one more is enough. A condition without a saved number starts at 0.
        tracker.Start(context->Counted(KeyOf(tracker.Condition())).value_or(0));
        updates += tracker.UpdateEvent.Subscribe(remember);
    }
    // Asked before the first frame passes, so conditions that are met from the start, or an empty
    // list, end the wait at once.
    co_await AsSoonAs([&] { return std::ranges::all_of(trackers, &GameConditionTracker::IsComplete); });
}

// One open neighbour on the four sides is enough, and diagonals do not count. Open means neither
// locked nor under mist.
bool HasGreenLandBeside(const GameEntity* thing, const GameManager& world) {
    constexpr Cell sides[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}};
    return std::ranges::any_of(sides, [&](Cell side) {
        const Cell beside = thing->GetCell() + side;
        return !world.terrainLayer->IsLocked(beside) && !world.mistController->IsMisted(beside);
    });
}

// Dry things that another of their kind can be laid beside. All others are out of reach.
int CountDryInReach(EntityType type, const GameManager& world) {
    const Entities things = world.contentLayer->GetEntities(type);
    return static_cast<int>(std::ranges::count_if(things, [&](const GameEntity* thing) {
        return world.gameFieldController->IsEntityLocked(*thing) && HasGreenLandBeside(thing, world);
    }));
}

// Adds what lies healed on the board to what is inside storages there: 2 on the board and 3 in a
// storehouse make 5. The contents of a locked storage are left out.
int CountWithStored(EntityType type, const GameManager& world) {
    int count = world.contentLayer->HealedEntitiesCount(type);
    for (const GameEntity* entity : world.contentLayer->GetEntities()) {
        if (world.gameFieldController->IsEntityLocked(*entity)) continue;
        for (const IEntitySource* storage : world.storehouseController->GetSources(*entity))
            for (const auto [stored, amount] : storage->GetEntitiesAmount({type})) count += amount;
    }
    return count;
}

bool HasAHome(const GameManager& world) { return !world.contentLayer->GetItems<RestPlace>().empty(); }

Routine UntilTiredWithoutAHome(const GameManager* world) {
    const auto isTired = [](const HasStamina* stamina) { return stamina->current == 0; };
    for (;; co_await Seconds(1)) {
        const std::vector<HasStamina*> keepers = world->contentLayer->GetItems<HasStamina>();
        // Without the check for an empty list, a world with no keepers would count as tired. A
        // home that appears during the wait closes this way out.
        if (!HasAHome(*world) && !keepers.empty() && std::ranges::all_of(keepers, isTired)) co_return;
    }
}

Routine UntilOneIsWokenForGems() {
    bool isWoken = false;
    // Only purchases made after this point are noticed. The |= keeps a later purchase of another
    // kind from clearing the flag.
    const Subscription purchases = AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe(
        [&](const IProduct& product) { isWoken |= product.Action().starts_with("WakeUp"); });
    co_await Until([&] { return isWoken; });
}

Routine UntilNothingBears(EntityFilter plants, const GameManager* world) {
    // With no matching plant on the board nothing bears, so the wait is over at the first look.
    const auto bears = [&](const GameEntity* one) { return plants.CheckEntity(*one) && CanBeHarvested(*one, *world); };
    while (std::ranges::any_of(world->contentLayer->GetEntities(), bears)) co_await Seconds(1);
}

}  // namespace

Routine WaitForAction::Execute(GameScenarioContext* context) const { return Count(conditions, {}, context); }

bool WaitForAction::WasMet(const GameScenarioContext& context) const {
    // A condition that has no saved number compares as less than any count, so it is not met.
    return std::ranges::all_of(conditions,
                               [&](const GameCondition& one) { return context.Counted(KeyOf(one)) >= one.count; });
}

Routine PositionSavingAction::Execute(GameScenarioContext* context) const {
    return Count(conditions, savedPositionKey, context);
}

Routine WaitAction::Execute(GameScenarioContext* context) const {
    if (seconds <= 0) co_return;
    if (!lockEverything) co_return co_await GameYield::WaitFor(seconds);

    // The world may be destroyed during the wait, so the white list is removed through a Ref that
    // can tell.
    const Ref world = &context->manager;
    const Contribution cameraLock = world->gameScenarioController->GetFlag(WorldFlag::CameraLock).Hold(true, this);
    // The step itself is the key of the white list, and the same key takes it away again.
    world->SetControllerWhiteList(GameControllerId::None, this);
    const ScopeExit unlock([&] {
        if (world) world->RemoveControllerWhiteList(this);
    });
    co_await GameYield::WaitFor(seconds);
}

Routine WaitUntilAction::Execute(GameScenarioContext*) const { return AsSoonAs(condition); }

Routine WaitForScenarioProgress::Execute(GameScenarioContext* context) const {
    const GameScenarioController* scenarios = context->manager.gameScenarioController;
    // The names are read through this in each check, so the step must outlive the routine. The
    // same holds for the wait below.
    return AsSoonAs([=, this] { return scenarios->CheckScenarioProgress(scenarioName, actionLabel); });
}

Routine WaitForScenarioIsCompleteAction::Execute(GameScenarioContext* context) const {
    const GameScenarioController* scenarios = context->manager.gameScenarioController;
    return AsSoonAs([=, this] { return scenarios->IsScenarioComplete(scenarioName); });
}

Routine WaitAllTiredAction::Execute(GameScenarioContext* context) const {
    return AsSoonAs([layer = context->manager.contentLayer] {
        // Asks for keepers that still have stamina. With no keepers at all the list is empty and
        // the wait ends, unlike in UntilTiredWithoutAHome.
        return layer->GetItems<HasStamina>([](const HasStamina& stamina) { return stamina.current > 0; }).empty();
    });
}

Routine WaitUntilAllSleep::Execute(GameScenarioContext* context) const {
    co_await FirstOf(Run(wait, context), UntilTiredWithoutAHome(&context->manager), UntilOneIsWokenForGems());
}

Routine IfKeepersHaveAHome::Execute(GameScenarioContext* context) const {
    // Asked once, at the start: a home that is built or lost later does not change which steps
    // run.
    if (!HasAHome(context->manager)) co_return;
    for (const auto& step : actions) co_await step->Execute(context);
}

bool CanBeHarvested(const GameEntity& plant, const GameManager& world) {
    const Harvestable* harvestable = plant.Get<Harvestable>();
    // The callable may be unset, so it is tested before it is called.
    return harvestable && harvestable->goodsLeft && harvestable->goodsLeft() > 0 &&
           !world.gameFieldController->IsEntityLocked(plant);
}

Routine WaitWhileHarvestable::Execute(GameScenarioContext* context) const {
    co_await FirstOf(Run(wait, context), UntilNothingBears(EntityFilter::Create(entityFilter), &context->manager));
}

bool CanStillMerge(EntityType type, const GameManager& world) {
    const MergeRules* rules = world.mergeController->TryGetMergeRules(type);
    // The rules get one sum: 2 healed, 1 stored and 2 dry things in reach are judged as 5. A type
    // without rules cannot merge.
    return rules && rules->CheckCombination(CountWithStored(type, world) + CountDryInReach(type, world)).drop > 0;
}

Routine UntilMergeIsImpossible(EntityType type, GameScenarioContext* context) {
    // The count walks over the whole board, so after the first look it is repeated only when
    // something was removed. The exchange clears the flag, and several removals between two looks
    // cost one count.
    bool somethingLeft = false;
    const Subscription removals =
        context->manager.contentLayer->EntityRemovedEvent.Subscribe([&](auto&) { somethingLeft = true; });
    while (CanStillMerge(type, context->manager)) co_await Until([&] { return std::exchange(somethingLeft, false); });
}

}  // namespace App
