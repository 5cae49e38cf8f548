#pragma once

#include <limits>

#include "framework/utils/Ranges.h"
#include "game/data/EntityFilter.h"
#include "game/data/EntityMessage.h"
#include "game/data/SfxFwd.h"
#include "game/data/formulas/DropFormula.h"

// What the entity table says about how a type holds, makes and gives out other things.
namespace Game {

// A place inside an entity. It holds packs, each one roll of a formula.
struct StorageConfig {
    static constexpr int Unlimited = std::numeric_limits<int>::max();

    int size = Unlimited;
    std::optional<DropFormula> formula;  // of what a new entity holds
    Orvalib::IntRange initialFill;
};

// Fills a storage as time passes.
struct ManufactureProperties {
    Orvalib::FloatRange interval;  // seconds
    std::optional<DropFormula> formula;
    Orvalib::IntRange limit;  // how many packs in all
    std::string storage;
    bool disabledByDefault = false;
};

// Takes a pack out of a storage and puts it on the board.
struct ExtractionProperties {
    std::optional<EntityMessage> message;  // without one it happens by itself
    std::string storage;
    std::string zone;           // where the things land; without one, around the entity
    bool forceExtract = false;  // what finds no place goes into an orb
    bool extractBeforeRemove = false;
    Sfx sfx{};
    bool useSpecialAnimation = false;
    bool usePositionNoise = false;
    bool packInOrb = false;
};

// Turns something that lies in a zone of the entity into something else.
struct ProductionConfig {
    std::string name;
    float productionTime = 0;  // seconds of game time
    DropFormula resultFormula;
    int zoneHash = 0;
    float delayBeforeProduction = 0;
    bool selfDestroyAfterProduce = false;
    bool destroyResources = false;
    bool spawnOnProduciblePos = false;
    EntityFilter whiteListFilter;
    EntityFilter blackListFilter;  // stops the work, unless it is empty
    int storageHash = 0;
    float productionTimeToReturnResource = 0;
    SfxN producingSound{-1};
    bool useProgressBar = false;
    bool showTooltip = false;
};

}  // namespace Game
