/*
 * Carries one line through waiting, preparing and producing, and keeps its state, remaining times
 * and claimed resource in a record that is saved. Run advances the timers and leads to
 * ChangeState, which sets the busy marks and raises the events that belong to a state. The search
 * and the check for a lost resource are repeated only when the controller's boardVersion has
 * moved. Finish hands out the results, and the line returns to waiting one run later.
 */
#include "game/land/goods/ProductionLine.h"

#include <algorithm>

#include "app/GameTime.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/EntityZoneController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/land/goods/ProductionController.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {
namespace {

// In the order of ProductionLine::State.
constexpr std::string_view stateIds[] = {ProducingStateIds::EXPECTATION_STATE, ProducingStateIds::PREPARING_STATE,
                                         ProducingStateIds::PRODUCING_STATE};

// Counts the timer down while something is amiss, and refills it when all is well.
bool RunsOut(float& timer, bool amiss, float graceTime) {
    // With a grace of 2 and frames of 0.5 seconds, the timer goes 1.5, 1, 0.5, 0 and runs out in
    // the fourth frame. A timer that was never refilled starts at 0 and runs out at once, so a
    // line loaded without the resource it had claimed gives up in its first run.
    timer = amiss ? timer - static_cast<float>(clocks.engineDelta) : graceTime;
    return amiss && timer <= 0;
}

}  // namespace

GameEntity* ProductionLine::TryGetResourceEntity() const {
    return record->resourceEntityId ? controller->layer->GetEntity(*record->resourceEntityId) : nullptr;
}

float ProductionLine::GetProgress() const {
    if (state != State::Producing) return 0;
    // 8 seconds with 2 left give 0.75. A production without duration counts as complete, which
    // also avoids a division by zero.
    return config->productionTime > 0 ? Clamp01(1 - record->producingTimeLeft / config->productionTime) : 1;
}

void ProductionLine::Start() {
    const auto saved = std::ranges::find(stateIds, record->stateId);
    // The position in stateIds is the value of the enum: ProducingState is at 2, which is
    // State::Producing.
    if (saved != std::end(stateIds)) return ChangeState(static_cast<State>(saved - stateIds), true);
    if (!record->stateId.empty()) LogError("State {} doesn't exist", record->stateId);
    ChangeState(State::Expectation);
}

void ProductionLine::ChangeState(State next, bool isLoading) {
    const State before = std::exchange(state, next);
    if (before == State::Producing) controller->ProducingEndedEvent.Raise(*this);
    record->stateId = stateIds[static_cast<int>(state)];
    finished = false;
    // Versions start at 1, so 0 forces a new check of the resource in the new state.
    checkedAt = 0;
    if (state == State::Expectation) {
        // Stopping a line that merely waits must not free the producer, which another line may
        // keep busy.
        if (before != State::Expectation) controller->MakeFree(*producer);
        return ReleaseResource();
    }

    controller->MakeBusy(*producer);
    if (GameEntity* resource = TryGetResourceEntity()) controller->MakeBusy(*resource);
    if (!isLoading && state == State::Preparing) record->preparingTimeLeft = config->delayBeforeProduction;
    if (!isLoading && state == State::Producing) record->producingTimeLeft = config->productionTime;
    if (state == State::Producing) controller->ProducingStartedEvent.Raise(*this);
}

void ProductionLine::Run(bool mayBegin) {
    switch (state) {
    case State::Expectation:
        if (mayBegin) TryBegin();
        return;
    case State::Preparing:
        if (GivesUp(preparingGrace)) return Stop();
        if (finished) return ChangeState(State::Producing);
        record->preparingTimeLeft -= App::GameTime::DeltaTime();
        finished = record->preparingTimeLeft <= 0;
        return;
    case State::Producing:
        // Here `finished` means that the previous run has handed out the results.
        if (GivesUp(producingGrace) || finished) return Stop();
        record->producingTimeLeft -= App::GameTime::DeltaTime();
        // Otherwise a resource that is merged or sold in the last seconds would be used twice.
        if (record->producingTimeLeft <= 0 && !IsResourceLost()) Finish();
        return;
    }
}

void ProductionLine::TryBegin() {
    const GameEntity* resource = FindResource();
    if (!resource) return;
    const EntityStorage* storage =
        controller->manager->storehouseController->FindStorage(*producer, config->storageHash);
    // The resource stays in `found`, so the line does not count as idle and keeps asking until
    // there is space.
    if (storage && !storage->HasFreeSpace()) return;
    // A producer that destroys itself needs a resource in its zone but does not claim it, so
    // IsResourceLost stays false for it.
    if (!config->selfDestroyAfterProduce) record->resourceEntityId = resource->id;
    ChangeState(State::Preparing);
}

bool ProductionLine::GivesUp(Grace& grace) {
    const float graceTime = config->productionTimeToReturnResource;
    // Both timers are updated before the results are joined; a short-circuit would leave the
    // second one standing.
    const bool noneFound = RunsOut(grace.noneFound, !FindResource(), graceTime);
    const bool lost = RunsOut(grace.resourceLost, IsResourceLost(), graceTime);
    return noneFound || lost;
}

void ProductionLine::Finish() {
    finished = true;
    GameEntity* resource = TryGetResourceEntity();
    // Resource and cell are read first, because releasing resets the id and a removal may follow.
    const Cell cell = (resource && !config->spawnOnProduciblePos ? *resource : *producer).Destination();
    ReleaseResource();
    if (resource && config->destroyResources) resource->Remove();
    if (config->selfDestroyAfterProduce) producer->Remove();

    if (config->storageHash != 0) {
        controller->manager->storehouseController->TryAdd(*producer, config->storageHash,
                                                          PackOf(config->resultFormula));
    } else {
        EntityCreator{.position = cell}.Spawn(config->resultFormula.GenerateResult());
        controller->SpawnedEvent.Raise(cell);
    }
}

GameEntity* ProductionLine::FindResource() {
    // A result, even an empty one, holds for one version. Removing something on the ground raises
    // the version, so a stale `found` is not handed out.
    if (std::exchange(searchedAt, controller->boardVersion) == controller->boardVersion) return found;
    const Cells* zone = controller->manager->Get<EntityZoneController>()->TryGetZoneCells(*producer, config->zoneHash);
    const auto counts = [this](const GameEntity& entity) {
        return entity.Type() != producer->Type() && !controller->locks.IsLocked(entity);
    };
    const auto wanted = [this, &counts](const GameEntity& entity) {
        // The line's own resource is busy as well and must still count, or else a working line
        // would give up on it.
        const bool takenByAnother = controller->IsEntityBusy(entity) && entity.id != record->resourceEntityId;
        return counts(entity) && !takenByAnother && config->whiteListFilter.CheckEntity(entity);
    };
    const auto forbidden = [this, &counts](const GameEntity& entity) {
        return !config->blackListFilter.IsEmpty() && counts(entity) && config->blackListFilter.CheckEntity(entity);
    };
    return found = zone ? controller->mapper.TryGetValidEntity(*zone, wanted, forbidden) : nullptr;
}

bool ProductionLine::IsResourceLost() {
    if (std::exchange(checkedAt, controller->boardVersion) != controller->boardVersion)
        resourceLost = !config->selfDestroyAfterProduce && IsResourceAway();
    return resourceLost;
}

bool ProductionLine::IsResourceAway() const {
    const GameEntity* resource = TryGetResourceEntity();
    if (!resource || controller->locks.IsLocked(*resource)) return true;
    const Cells* zone = controller->manager->Get<EntityZoneController>()->TryGetZoneCells(*producer, config->zoneHash);
    if (!zone) return false;
    // One shared cell is enough: a 2x2 resource with a single cell in the zone is still there.
    for (const Cell cell : LayerInteractionController::GetAreaInField(*resource))
        if (std::ranges::count(*zone, cell) > 0) return false;
    return true;
}

void ProductionLine::ReleaseResource() {
    // Freed first, since the lookup needs the id that is reset next.
    if (GameEntity* resource = TryGetResourceEntity()) controller->MakeFree(*resource);
    record->resourceEntityId.reset();
}

}  // namespace Game
