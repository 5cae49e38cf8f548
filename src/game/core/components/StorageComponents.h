#pragma once

#include "game/core/components/EntitySource.h"
#include "game/data/WorkConfigs.h"

// What an entity holds, and how that fills up. Storages and processes are known by the TextHash of their names.
namespace Game {

struct Storehouse : GameEntityComponent {
    using Pack = EntityPack;

    // The first storage, which a bubble shows and a container fills; null without storages.
    EntityStorage* First() { return storageMap.IsEmpty() ? nullptr : &(*storageMap.begin()).value; }

    OrderedMap<int, EntityStorage> storageMap;
    // Formulas by storage name, set by a world's design: the storage starts with one roll of it instead of the table's
    // content.
    OrderedMap<std::string, std::string> contentFormulaOverrides;
    FIELDS(Storehouse, storageMap, contentFormulaOverrides)

    Subscriptions hooks;  // to the storages that the table names
};

// Puts one pack after another into a storage, by the wall clock.
struct ManufactureProcess {
    bool CanProduce() const { return !isDisabled && (productionLimit < 0 || productionCount < productionLimit); }

    UnixMoment productionTimestamp;  // when the next pack is due; unset before it has run
    int productionLimit = -1;        // over its whole life; negative for none
    int productionCount = 0;
    bool isDisabled = false;
    FIELDS(ManufactureProcess, productionTimestamp, productionLimit, productionCount, Named("IsDisabled", isDisabled))

    const ManufactureProperties* properties = nullptr;
    IEntitySource* storage = nullptr;
};

struct Manufacture : GameEntityComponent {
    OrderedMap<int, ManufactureProcess> processes;
    FIELDS(Manufacture, processes)

    std::vector<ManufactureProcess*> processList;  // the same, in the order of the table
    Event<Manufacture&> InitedEvent;               // the processes have their storages
};

}  // namespace Game
