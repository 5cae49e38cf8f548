#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Gives entities the storages that their table names, and fills those of new ones. An entity that is put into a
// storage waits off the board, unseen and busy, with all that it has.
class StorehouseController : public GameSystem<Storehouse> {
public:
    // None when the entity has no such storage.
    EntityStorage* FindStorage(const GameEntity& entity, int nameHash) const;
    EntityStorage* AnySource(const GameEntity& entity) const;  // its first
    std::optional<int> TryGetFirstSourceName(const GameEntity& entity) const;
    // Returns an always empty source when the entity has no such storage.
    IEntitySource& GetSource(const GameEntity& entity, int nameHash) const;
    std::vector<IEntitySource*> GetSources(const GameEntity& entity) const;

    // The entity in whose storage this one waits, or none.
    GameEntity* FindHolder(const GameEntity& stored) const;

    // Adds it as the next to come out, if there is room.
    bool TryAdd(const GameEntity& entity, int nameHash, EntityPack items) const;

    // Takes out what the entity has gathered since it was new. Storages that are full at first do not count, for those
    // of a merge's result are full again.
    EntityPack TakeGathered(const GameEntity& entity) const;

    void SetStorageContentOverride(const GameEntity& entity, int nameHash, std::vector<EntityPack> packs);
    void ClearStorageContentOverride(const GameEntity& entity, int nameHash);

    // Grows whenever the content of any storage changes. While it stays the same, there is no need to look at them.
    std::uint64_t ContentVersion() const { return contentVersion; }

    // For the editor. Returns whether any entity had a storage.
    bool RemoveStorages();

    std::string AnalyticsName() const override { return "storehouse"; }
    void Activate() override;

private:
    bool HasComponent(const EntityDescription& description) const override { return !description.storages.IsEmpty(); }
    void UpdateProperties(Storehouse& storehouse, const EntityDescription& description) override;
    void OnItemRemoved(Storehouse& storehouse) override { Unhook(storehouse); }

    void Hook(Storehouse& storehouse, EntityStorage& storage);
    void Unhook(Storehouse& storehouse);
    void Park(const EntityPack& pack);
    void Release(const EntityPack& pack);

    std::uint64_t contentVersion = 1;
};

}  // namespace Game
