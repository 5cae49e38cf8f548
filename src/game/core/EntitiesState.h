#pragma once

#include "engine/data/UnknownMembers.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/components/LandComponents.h"
#include "game/core/components/MergeComponents.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/components/ProductionComponents.h"
#include "game/core/components/ProjectileComponents.h"
#include "game/core/components/StorageComponents.h"

namespace Game {

// The saved components of one kind, by the ids of their entities.
class IGameSystemState {
public:
    virtual const TypeInfo& ComponentType() const = 0;
    virtual std::vector<std::string> Ids() const = 0;
    virtual const GameEntityComponent* GetState(std::string_view id) const = 0;
    // Keeps a copy of the component, which must be of this kind.
    virtual GameEntityComponent& SetState(std::string_view id, const GameEntityComponent* component) = 0;
    virtual void RemoveId(std::string_view id) = 0;

protected:
    ~IGameSystemState() = default;

    // A world asks for its components in the order in which it saved them, so the entry that was found last and the
    // one after it are tried before the hash table.
    const void* FindInOrder(const void* map, std::string_view id) const;

private:
    mutable int lastFound = EntryTable::None;
};

template <class T>
struct GameSystemState final : IGameSystemState {
    OrderedMap<std::string, T> map;

    FIELDS(GameSystemState, map)

    const TypeInfo& ComponentType() const override { return typeOf<T>; }
    std::vector<std::string> Ids() const override {
        std::vector<std::string> ids;
        for (auto [id, component] : map) ids.push_back(id);
        return ids;
    }
    const T* GetState(std::string_view id) const override { return static_cast<const T*>(FindInOrder(&map, id)); }
    T& SetState(std::string_view id, const GameEntityComponent* component) override {
        T& kept = map[id];
        Copy(kept, static_cast<const T&>(*component));
        return kept;
    }
    void RemoveId(std::string_view id) override { map.Remove(id); }
};

// The components of all entities as they are saved. A kind is saved by having a member here and in FIELDS.
// Members of a save that are not here, such as those of a newer version, are kept as they stand.
struct EntitiesState {
    GameSystemState<IsometricTransform> position;
    GameSystemState<GameEntityMetaData> meta;
    GameSystemState<Constructable> constructable;
    GameSystemState<Currency> currency;
    GameSystemState<LayerInteractionComponent> layerInteraction;
    GameSystemState<MistGenerator> mist;
    GameSystemState<Growing> growing;
    GameSystemState<RestPlace> restPlace;
    GameSystemState<HasStamina> stamina;
    GameSystemState<HealPower> healPower;
    GameSystemState<Harvester> harvest;
    GameSystemState<Engineer> engineer;
    GameSystemState<DoubleMergeContainer> doubleMergeContainer;
    GameSystemState<PayLock> entityLock;
    GameSystemState<TerritoryKey> territoryKeys;
    GameSystemState<EntityTimers> timers;
    GameSystemState<Storehouse> storage;
    GameSystemState<Manufacture> manufacture;
    GameSystemState<CrypticTrace> crypticTrace;
    GameSystemState<AlarmProjectile> alarmProjectile;
    GameSystemState<ProductionItem> production;
    GameSystemState<NotFit> notFit;
    GameSystemState<Rain> rain;
    GameSystemState<Experience> experience;
    GameSystemState<Butterfly> butterfly;
    UnknownMembers unknown;

    FIELDS(EntitiesState, position, meta, constructable, currency, layerInteraction, mist, growing, restPlace, stamina,
           healPower, harvest, engineer, doubleMergeContainer, entityLock, territoryKeys, timers, storage, manufacture,
           crypticTrace, alarmProjectile, production, notFit, rain, experience, butterfly, unknown)

    std::vector<IGameSystemState*> States();
    // The one for components of this type, or none.
    IGameSystemState* Find(const TypeInfo& componentType);
    const IGameSystemState* Find(const TypeInfo& componentType) const;

    // These copy or remove all components of one entity.
    void CopyEntity(std::string_view id, const EntitiesState& from);
    void RemoveId(std::string_view id);
};

}  // namespace Game
