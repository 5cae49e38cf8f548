#include "game/land/storage/StorehouseController.h"

#include "game/core/GameContentLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/StageUtils.h"
#include "game/data/TextHash.h"
#include "game/land/TerrainController.h"

namespace Game {
namespace {

std::vector<EntityPack> InitialContent(const StorageConfig& config, const std::string* formulaOverride) {
    if (formulaOverride) return {PackOf(DropFormula::Create(*formulaOverride))};
    std::vector<EntityPack> content(config.formula ? config.initialFill.GetRandomValue() : 0);
    for (EntityPack& pack : content) pack = PackOf(*config.formula);
    return content;
}

}  // namespace

WORLD_CONTROLLER(StorehouseController, storehouseController)

EntityStorage* StorehouseController::FindStorage(const GameEntity& entity, int nameHash) const {
    Storehouse* storehouse = GetItem(entity);
    return storehouse ? storehouse->storageMap.Find(nameHash) : nullptr;
}

EntityStorage* StorehouseController::AnySource(const GameEntity& entity) const {
    Storehouse* storehouse = GetItem(entity);
    return storehouse ? storehouse->First() : nullptr;
}

std::optional<int> StorehouseController::TryGetFirstSourceName(const GameEntity& entity) const {
    const EntityStorage* first = AnySource(entity);
    return first ? std::optional(first->nameHash) : std::nullopt;
}

IEntitySource& StorehouseController::GetSource(const GameEntity& entity, int nameHash) const {
    if (EntityStorage* storage = FindStorage(entity, nameHash)) return *storage;
    return EmptyEntitySource::Instance();
}

std::vector<IEntitySource*> StorehouseController::GetSources(const GameEntity& entity) const {
    std::vector<IEntitySource*> sources;
    if (Storehouse* storehouse = GetItem(entity))
        for (auto [nameHash, storage] : storehouse->storageMap) sources.push_back(&storage);
    return sources;
}

GameEntity* StorehouseController::FindHolder(const GameEntity& stored) const {
    if (!IsEntityBusy(stored)) return nullptr;
    const auto holds = [&](const Storehouse& storehouse) {
        for (const auto& [nameHash, storage] : storehouse.storageMap)
            for (const EntityPack& pack : storage.content)
                if (std::ranges::count(pack, stored.id, &LazyEntity::id) > 0) return true;
        return false;
    };
    const Storehouse* holder = Find(holds);
    return holder ? holder->entity : nullptr;
}

bool StorehouseController::TryAdd(const GameEntity& entity, int nameHash, EntityPack items) const {
    IEntitySource& source = GetSource(entity, nameHash);
    if (!source.HasFreeSpace()) return false;
    source.Restore(std::move(items));
    return true;
}

EntityPack StorehouseController::TakeGathered(const GameEntity& entity) const {
    EntityPack gathered;
    for (const auto [name, config] : entity.description.storages) {
        if (config.initialFill.max > 0) continue;
        while (const std::optional<EntityPack> pack = GetSource(entity, TextHash(name)).TryExtract())
            std::ranges::copy(*pack, std::back_inserter(gathered));
    }
    return gathered;
}

void StorehouseController::SetStorageContentOverride(const GameEntity& entity, int nameHash,
                                                     std::vector<EntityPack> packs) {
    ++contentVersion;
    if (EntityStorage* storage = FindStorage(entity, nameHash)) storage->SetOverride(std::move(packs));
}

void StorehouseController::ClearStorageContentOverride(const GameEntity& entity, int nameHash) {
    ++contentVersion;
    if (EntityStorage* storage = FindStorage(entity, nameHash)) storage->ClearOverride();
}

bool StorehouseController::RemoveStorages() {
    const auto filled = GetItems([](const Storehouse& storehouse) { return !storehouse.storageMap.IsEmpty(); });
    for (Storehouse* storehouse : filled) {
        Unhook(*storehouse);
        storehouse->storageMap.Clear();
    }
    return !filled.empty();
}

// A save may list a container before what is in it.
void StorehouseController::Activate() {
    GameSystem::Activate();
    ForEach([this](const Storehouse& storehouse) {
        for (const auto [nameHash, storage] : storehouse.storageMap)
            for (const EntityPack& pack : storage.content) Park(pack);
    });
}

void StorehouseController::UpdateProperties(Storehouse& storehouse, const EntityDescription& description) {
    if (StageUtils::CurrentLevelType() == GameLevelType::Editor) return;
    for (const auto [name, config] : description.storages) {
        const int nameHash = TextHash(name);
        const bool isNew = !storehouse.storageMap.Contains(nameHash);
        EntityStorage& storage = storehouse.storageMap[nameHash];
        if (isNew) storage.content = InitialContent(config, storehouse.contentFormulaOverrides.Find(name));
        std::erase_if(storage.content, [this](EntityPack& pack) {
            const bool wasFilled = !pack.empty();
            layer->SetUnknownAside(pack);
            return wasFilled && pack.empty();
        });
        storage.nameHash = nameHash;
        storage.limit = config.size;
        storage.Init();
        Hook(storehouse, storage);
    }
}

void StorehouseController::Hook(Storehouse& storehouse, EntityStorage& storage) {
    for (const EntityPack& pack : storage.content) Park(pack);
    storehouse.hooks += storage.AddedEvent.Subscribe([this](const EntityPack& pack) { Park(pack); });
    storehouse.hooks += storage.RemovedEvent.Subscribe([this](const EntityPack& pack) { Release(pack); });
}

void StorehouseController::Unhook(Storehouse& storehouse) {
    storehouse.hooks.Clear();
    for (const auto [nameHash, storage] : storehouse.storageMap)
        for (const EntityPack& pack : storage.content) Release(pack);
}

void StorehouseController::Park(const EntityPack& pack) {
    ++contentVersion;
    for (const LazyEntity& item : pack) {
        GameEntity* entity = item.id.empty() ? nullptr : layer->GetEntity(item.id);
        if (!entity) continue;
        entity->layerInteraction->SetSnapTarget(GameContentLayer::buffer);
        MakeBusy(*entity);
        if (!entity->layerInteraction->LayerChild()) continue;
        // Off the board no dry ground holds it, and it comes out awake.
        entity->SetPosition(GameContentLayer::buffer);
        manager->Get<TerrainController>()->UpdateEntity(*entity, false);
    }
}

void StorehouseController::Release(const EntityPack& pack) {
    ++contentVersion;
    for (const LazyEntity& item : pack)
        if (GameEntity* entity = layer->GetEntity(item.id)) MakeFree(*entity);
}

}  // namespace Game
