#include "game/land/TerritoryKeyController.h"

#include "framework/utils/TimeTools.h"
#include "game/land/MistController.h"
#include "game/land/TerritoriesController.h"

namespace Game {

WORLD_CONTROLLER(TerritoryKeyController)

TerritoryKey* TerritoryKeyController::TryGetTerritoryKey(std::string_view territory) const {
    return Find([territory](const TerritoryKey& key) { return key.territory == territory; });
}

void TerritoryKeyController::SetReadyToRevive(GameEntity& entity) {
    TerritoryKey* key = GetItem(entity);
    if (!key || key->ReadyToRevive() || key->revived) return;
    key->jobDone = key->jobRequired;
    TerritoryKeyUpdatedStateEvent.Raise(key->territory, TerritoryKeyState::ReadyToRevive);
    MakeBusy(entity);
}

bool TerritoryKeyController::TryRevive(const GameEntity& entity) {
    TerritoryKey* key = GetItem(entity);
    if (!key || !key->ReadyToRevive()) return key;
    key->revived = true;
    TerritoryKeyUpdatedStateEvent.Raise(key->territory, TerritoryKeyState::Revived);
    manager->territories->Revive(key->territory);
    return true;
}

bool TerritoryKeyController::OnMessage(const Message& message, GameEntity& entity) {
    return (message == EntityMessage::click || message == EntityMessage::longTap) && TryRevive(entity);
}

void TerritoryKeyController::Activate() {
    GameSystem::Activate();
    ForEach([this](TerritoryKey& key) {
        const TerritoryState state = manager->territories->GetState(key.territory);
        if (state != TerritoryState::Clean) MakeBusy(*key.entity);
        key.locked = state == TerritoryState::Locked || state == TerritoryState::Dirty;
        if (!key.locked && key.jobDone < key.jobRequired) StartConstruction(key);
    });
    UpdateLifeForceRequiredLabels();
    whileActive += manager->territories->TerritoryStateUpdateEvent.Subscribe(
        std::bind_front(&TerritoryKeyController::OnTerritoryUpdate, this));
    // The territories have subscribed before, so their states are the new ones by then.
    whileActive +=
        manager->mistController->VisibilityUpdatedEvent.Subscribe([this] { UpdateLifeForceRequiredLabels(); });
}

bool TerritoryKeyController::HasComponent(const EntityDescription& description) const {
    return !description.territoryKey.empty();
}

void TerritoryKeyController::UpdateProperties(TerritoryKey& key, const EntityDescription& description) {
    key.territory = description.territoryKey;
    key.jobRequired = description.territoryKeyReviveJob;
}

void TerritoryKeyController::OnItemAdded(TerritoryKey& key) {
    if (key.isManuallyLocked) MakeBusy(*key.entity);
}

void TerritoryKeyController::OnTerritoryUpdate(const std::string& name, TerritoryState state) {
    TerritoryKey* key = TryGetTerritoryKey(name);
    if (!key || state != TerritoryState::Clean) return;
    key->locked = key->lockedWithInfo = false;
    key->constructionStartTime = Orvalib::TimeTools::Now();
    TerritoryKeyUpdatedStateEvent.Raise(name, TerritoryKeyState::ReadyToBeFixed);
    StartConstruction(*key);
}

void TerritoryKeyController::StartConstruction(const TerritoryKey& key) {
    if (!key.isManuallyLocked) MakeFree(*key.entity);
}

void TerritoryKeyController::UpdateLifeForceRequiredLabels() {
    ForEach([this](TerritoryKey& key) {
        key.lockedWithInfo = key.locked && key.territory != TerritoriesController::FIRST_TERRITORY &&
                             manager->territories->GetState(key.territory) == TerritoryState::Dirty;
    });
}

}  // namespace Game
