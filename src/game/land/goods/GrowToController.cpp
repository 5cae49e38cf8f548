/*
 * Counts down the time of growing entities and replaces each with its rolled result when the time
 * is up. World updates, time spent offline and rain all draw on the same timeRemaining, while the
 * replacement is started from HandleItem alone. Listeners get the result through GrownEvent, after
 * conflicts over cells have been solved.
 */
#include "game/land/goods/GrowToController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/GameTime.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/CellConflictSolver.h"

using namespace App;

namespace Game {
namespace {

float DrawTime(const EntityDescription& description) {
    return description.growTime ? description.growTime->GetRandomValue() : 0;
}

}  // namespace

WORLD_CONTROLLER(GrowToController)

void GrowToController::Prepare() { itemsLock.AddDependencies(manager->LocksAgainst(EntityUse::Grow)); }

void GrowToController::UpdateProperties(Growing& growing, const EntityDescription& description) {
    growing.result = &*description.growTo;
    growing.workOffline = description.growOffline;
    growing.pausable = description.growPausable;
    // The time is random, so a total that is already set stays; a new draw would no longer fit
    // timeRemaining.
    if (growing.totalTime == 0) growing.totalTime = DrawTime(description);
    growing.lockObserver = {*growing.entity, itemsLock};
}

void GrowToController::SetInitialState(Growing& growing, const EntityDescription&) {
    growing.timeRemaining = growing.totalTime;
}

void GrowToController::OnFastForward(float seconds) {
    ForEachInverse([&](Growing& growing) {
        // The whole absence is one step: 100 seconds away with 30 left gives -70, and the plant
        // turns at the next update, without passing the surplus on.
        if (growing.workOffline) HandleItem(growing, seconds);
    });
}

void GrowToController::OnWorldUpdate() {
    const float gameDelta = GameTime::DeltaTime(), frameDelta = static_cast<float>(clocks.engineDelta);
    ForEachInverse([&](Growing& growing) { HandleItem(growing, growing.pausable ? gameDelta : frameDelta); });
}

void GrowToController::HandleItem(Growing& growing, float seconds) {
    if (growing.lockObserver.IsLocked()) return;
    if (growing.timeRemaining > 0) growing.timeRemaining -= seconds;
    else Reincarnate(growing);
}

void GrowToController::Reincarnate(const Growing& growing) {
    GameEntity& entity = *growing.entity;
    const EntityTypeList result = growing.result->GenerateResult();
    if (result.empty()) return entity.Remove();

    const Cell cell = entity.Destination();
    // The result is created while the plant still stands; the solver runs after the removal, so
    // that the plant is no longer part of the conflict.
    Entities grown = layer->Create(result, cell);
    std::erase_if(grown, [](const GameEntity* made) { return !made || made->destroyed; });
    PVAnalyticsEvent(AEvent::reincarnation, {{"item", entity.Type()}, {"result", result}, {"cell", cell}}).Send();
    entity.Remove();
    manager->Get<CellConflictSolver>()->SolveNewEntities(grown);
    GrownEvent.Raise(grown);
}

bool GrowToController::ApplyRain(GameEntity& entity, float amount) {
    Growing* growing = GetItem(entity);
    if (!growing) return false;
    const float before = growing->GetProgress();
    // This may fall below zero, but the plant is not replaced here, so the caller can go on using
    // the entity.
    growing->timeRemaining -= amount;
    RainedOnEvent.Raise(entity, before);
    return true;
}

bool GrowToController::OnMessage(const Message& message, GameEntity& entity) {
    if (message != EntityMessage::click || !HasItem(entity)) return false;
    ClickedEvent.Raise(entity);
    return true;
}

}  // namespace Game
