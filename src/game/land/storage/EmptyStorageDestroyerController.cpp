#include "game/land/storage/EmptyStorageDestroyerController.h"

#include <algorithm>

#include "game/data/StageUtils.h"
#include "game/data/TextHash.h"
#include "game/land/storage/ManufactureController.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {
namespace {

// A disabled process may still be switched on.
bool IsExhausted(const EmptyStorageDestroyer& destroyer) {
    const auto mayGoOn = [](const ManufactureProcess* process) { return process->isDisabled || process->CanProduce(); };
    return std::ranges::all_of(destroyer.entitySources, &IEntitySource::IsEmpty) &&
           std::ranges::none_of(destroyer.manufactureProcesses, mayGoOn);
}

}  // namespace

WORLD_CONTROLLER(EmptyStorageDestroyerController)

void EmptyStorageDestroyerController::Prepare() {
    untilDisposed += manager->Get<ManufactureController>()->ProcessEnabledEvent.Subscribe([this] { checkedAt = 0; });
}

void EmptyStorageDestroyerController::UpdateProperties(EmptyStorageDestroyer& destroyer,
                                                       const EntityDescription& description) {
    for (const std::string& name : description.emptyStorageDestroyerManufactures)
        destroyer.manufactures.push_back(TextHash(name));
    for (const std::string& name : description.emptyStorageDestroyerStorages)
        destroyer.storages.push_back(TextHash(name));
}

void EmptyStorageDestroyerController::OnItemAdded(EmptyStorageDestroyer& destroyer) {
    checkedAt = 0;
    const GameEntity& entity = *destroyer.entity;
    const ManufactureController& manufactures = *manager->Get<ManufactureController>();
    const StorehouseController& storehouses = *manager->storehouseController;
    if (destroyer.manufactures.empty() && destroyer.storages.empty()) {
        destroyer.manufactureProcesses = manufactures.GetProcesses(entity);
        destroyer.entitySources = storehouses.GetSources(entity);
        return;
    }
    for (const int name : destroyer.storages) destroyer.entitySources.push_back(&storehouses.GetSource(entity, name));
    for (const int name : destroyer.manufactures) {
        ManufactureProcess* process = manufactures.GetProcess(entity, name);
        if (!process) continue;
        destroyer.manufactureProcesses.push_back(process);
        destroyer.entitySources.push_back(process->storage);
    }
}

void EmptyStorageDestroyerController::OnWorldUpdate() {
    // In the editor nothing has storages, and yet everything stays.
    if (StageUtils::CurrentLevelType() == GameLevelType::Editor) return;
    const std::uint64_t version = manager->storehouseController->ContentVersion();
    if (std::exchange(checkedAt, version) == version) return;
    // What waits in an orb stays, for the orb would give out a new one, full again.
    ForEachInverse([this](const EmptyStorageDestroyer& destroyer) {
        if (!IsExhausted(destroyer) || manager->storehouseController->IsEntityBusy(*destroyer.entity)) return;
        DestroyEvent.Raise(*destroyer.entity);
        destroyer.entity->RemoveWithAnimation();
    });
}

}  // namespace Game
