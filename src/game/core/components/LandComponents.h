#pragma once

#include "game/core/EntityLocks.h"
#include "game/data/Price.h"
#include "game/data/formulas/DropFormula.h"

// What covers the land, heals it, grows on it and is worth something.
namespace Game {

class IEntitySource;
struct HealPowerAnimationConfig;
struct ManufactureProcess;

// A mist: it keeps its cells until the keepers' life force is enough, or its gate is unlocked.
struct MistGenerator : GameEntityComponent {
    Cells GetInfluence() const;  // the cells that it covers

    bool HasGate() const { return !keyRequired.empty(); }
    int ForceLeft() const { return power - removeForce; }
    bool IsOverpowered() const { return removeForce >= power && !missingProduct; }
    bool ReadyToRemove() const { return IsOverpowered() && isVisible; }
    bool IsReadyToAutoOpen() const { return ReadyToRemove() && !premium && !opened && !HasGate(); }

    std::string name;  // in the table of mists
    bool opened = false;
    Cells influence{Cell()};  // from the cell of its entity, each once

    std::string territory;
    int power = 0;  // the life force needed
    bool premium = false;
    std::string keyRequired;  // the type of its gate

    Vector3 iconOffset{};         // in the world, from its entity
    bool missingProduct = false;  // premium, but not on sale
    bool isVisible = false;       // offered to the player
    int removeForce = 0;          // the life force that there is
    bool isWarned = false;

    FIELDS(MistGenerator, name, opened, influence, territory, iconOffset, missingProduct)
    void OnSaved() override;
};

// The landmark of a territory, which keepers restore once the mist is gone.
struct TerritoryKey : GameEntityComponent {
    bool ReadyToRevive() const { return jobDone >= jobRequired && !revived; }
    bool Locked() const { return locked || lockedWithInfo; }
    float Progress() const;

    std::string territory;
    int jobDone = 0;
    int jobRequired = 0;
    bool revived = false;
    bool isManuallyLocked = false;  // by a scenario
    bool locked = false;
    bool lockedWithInfo = false;
    UnixMoment constructionStartTime;

    FIELDS(TerritoryKey, territory, jobDone, Named("JobRequired", jobRequired), revived, isManuallyLocked, locked,
           lockedWithInfo, constructionStartTime)
    void OnSaved() override;
};

// It turns into something else after a while.
struct Growing : GameEntityComponent {
    float GetProgress() const { return totalTime > 0 ? Clamp01(1 - timeRemaining / totalTime) : 1; }

    const DropFormula* result = nullptr;
    bool workOffline = false;
    bool pausable = false;
    float timeRemaining = 0;  // seconds
    float totalTime = 0;
    bool reincarnating = false;
    EntityLockObserver lockObserver;

    FIELDS(Growing, workOffline, pausable, timeRemaining, totalTime, reincarnating)
};

// A spark of heal on its way to a dry cell.
struct HealPower : GameEntityComponent {
    // Flies to the point, starting at an angle and steering ever harder. Ends on arrival, or when the entity is
    // removed.
    Routine Move(Vector3 point, HealPowerAnimationConfig flight);
    Routine PlayDisappear();

    int healAmountLeft = 1;
    Cell target{};
    Vector3 velocity{};  // cells a second
    float size = 1;
    RoutineRef routine;

    FIELDS(HealPower, healAmountLeft, target, velocity, size)
};

struct HealSource : GameEntityComponent {
    int healAmount = 1;
};

// It counts towards opening mists.
struct LifeForceSource : GameEntityComponent {
    int force = 0;
};

struct Gate : GameEntityComponent {
    EntityType keyEntityType;
};

struct Rain : GameEntityComponent {
    float amount = 0;
    const DropFormula* dropFormula = nullptr;
    int charges = 0;
    Cell lastHighlightCell{};
    RoutineRef routine;

    FIELDS(Rain, charges)
};

// It is of no use until its price has been paid.
struct PayLock : GameEntityComponent {
    App::Price price;
    bool open = false;

    FIELDS(PayLock, open)
};

struct Sellable : GameEntityComponent {
    App::Price price;
    bool allowLast = false;  // also when it is the last of its chain
};

struct Currency : GameEntityComponent {
    int amount = 0;

    FIELDS(Currency, amount)
};

// With it on the board the purse holds more.
struct CurrencyStorageExpander : GameEntityComponent {
    OrderedMap<std::string, int> influence;  // by currency
};

// It vanishes when these, named by their hashes, have nothing left to give.
struct EmptyStorageDestroyer : GameEntityComponent {
    std::vector<int> manufactures;
    std::vector<int> storages;
    std::vector<ManufactureProcess*> manufactureProcesses;
    std::vector<IEntitySource*> entitySources;
};

// Points in a live event.
struct Experience : GameEntityComponent {
    std::string eventId;
    int amount = 0;

    FIELDS(Experience, eventId, amount)
};

struct Orb : GameEntityComponent {};

}  // namespace Game
