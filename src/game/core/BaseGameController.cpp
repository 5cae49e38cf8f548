#include "game/core/BaseGameController.h"

#include "game/core/GameContentLayer.h"

namespace Game {

void BaseGameController::PreInit(GameManager& owner) {
    manager = &owner;
    layer = owner.contentLayer;
    fieldController = owner.gameFieldController;
    removals = layer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) { busy.Remove(&entity); });
}

void BaseGameController::Activate() {
    isActive = true;
    ActiveChangeEvent.Raise();
}

void BaseGameController::Deactivate() {
    whileActive.Clear();
    isActive = false;
    ActiveChangeEvent.Raise();
}

void BaseGameController::Dispose() {
    StopRoutines();
    if (isActive) Deactivate();
    untilDisposed.Clear();
    isInitialized = false;
}

void BaseGameController::MakeBusy(GameEntity& entity) {
    if (entity.destroyed || busy.Contains(&entity)) return;
    busy.Add(&entity);
    OnLocked.Raise(entity, *this);
}

void BaseGameController::MakeFree(GameEntity& entity) {
    if (busy.Remove(&entity)) OnUnlocked.Raise(entity, *this);
}

void BaseGameController::UnlockAll() {
    for (GameEntity* entity : GetLockedEntities()) MakeFree(*entity);
}

bool BaseGameController::IsEntityBusy(const GameEntity& entity) const { return busy.Contains(&entity); }

Entities BaseGameController::GetLockedEntities() const {
    Entities entities;
    for (GameEntity* entity : busy) entities.push_back(entity);
    return entities;
}

}  // namespace Game
