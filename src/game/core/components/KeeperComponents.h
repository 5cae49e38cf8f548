#pragma once

#include "framework/utils/Ranges.h"
#include "game/core/GameEntity.h"
#include "game/data/EntityFilter.h"
#include "game/data/formulas/DropFormula.h"

// What keepers are and do, and what they work on and sleep in.
namespace Game {

class DragonLook;
class IEntitySource;
class RestPlaceProgressBar;

// Something that keepers work on, several at a time.
struct IJobTarget : GameEntityComponent {
    virtual bool HasJobPlace() const { return WorkersCount() < maxWorkers; }
    virtual void AddWorker(GameEntity& worker) { workers.Add(&worker); }
    virtual void RemoveWorker(GameEntity& worker) { workers.Remove(&worker); }
    // Whether a keeper works here that the player may order to begin anew, at a faster speed.
    virtual bool HasWorker(GameEntity& worker) const { return workers.Contains(&worker); }
    int WorkersCount() const { return workers.Count(); }

    int maxWorkers = 0;

private:
    OrderedSet<const GameEntity*> workers;
};

// A keeper that builds.
struct Engineer : GameEntityComponent {
    int constructSpeed = 1;
    int staminaConsumption = 1;
    std::optional<EntityFilter> targetFilter;
    bool engineering = false;

    FIELDS(Engineer, constructSpeed, staminaConsumption, targetFilter)
    void OnSaved() override { staminaConsumption = 1; }
};

// A building site. The work is lost when the last engineer leaves it.
struct Constructable : IJobTarget {
    bool IsFullyConstructed() const { return jobDone >= static_cast<float>(jobAmount); }
    bool UnderConstruction() const { return WorkersCount() > 0; }
    // Never, so that no builder is sent again: it would lose its work.
    bool HasWorker(GameEntity&) const override { return false; }
    void RemoveWorker(GameEntity& worker) override;

    int jobAmount = 0;
    const DropFormula* resultFormula = nullptr;
    float jobDone = 0;

    FIELDS(Constructable, jobDone)
};

// A keeper that harvests.
struct Harvester : GameEntityComponent {
    int harvestSpeed = 1;
    int staminaConsumption = 1;
    int storageHash = 0;  // into which it takes the goods
    bool harvesting = false;

    FIELDS(Harvester, harvestSpeed, staminaConsumption, storageHash)
    void OnSaved() override { storageHash = 0; }
};

// What keepers harvest from. No more of them come than it has goods.
struct Harvestable : IJobTarget {
    bool HasJobPlace() const override { return IJobTarget::HasJobPlace() && goodsLeft && WorkersCount() < goodsLeft(); }
    void AddWorker(GameEntity& worker) override;

    int harvestDistance = 0;
    IEntitySource* source = nullptr;
    std::function<int()> goodsLeft;  // in the source
    Event<Harvestable&> WorkerAdded;
};

struct Carrier : GameEntityComponent {
    IEntitySource* storage = nullptr;  // what it carries
    bool isAwaited = false;            // the player has sent it for that
    bool owesAnswer = false;           // and is still to be told if there is no room
};

// Where a keeper stands while it works on `root`.
struct WorkPlace {
    Vector3 AbsolutePosition() const { return root->Position() + relativePosition; }
    Vector3 GroundedPosition() const { return root->Position() + Vector3(Vector2(relativePosition), 0); }
    float Distance(Vector3 to) const { return glm::distance(AbsolutePosition(), to); }

    Vector3 relativePosition{};
    Ref<GameEntity> root;
};

struct WorkerLayout : GameEntityComponent {
    OrderedMap<const GameEntity*, WorkPlace> reserved;  // by worker
    std::vector<WorkPlace> available;
};

// One guest of a rest place.
struct RestPlaceResident {
    std::int64_t RestTimeLeft() const;  // ms until it leaves its bed; negative once that is over
    std::int64_t SleepLeft() const;     // ms that it still has to sleep, in a bed or not
    float RestProgress() const;

    std::string guestId;
    std::int64_t restRequired = 0;  // ms, when it checks in
    bool resting = false;           // in a bed
    UnixMoment checkInTimestamp;
    UnixMoment checkOutTimestamp;
    std::string wakeUpCause;
    bool forceWakeUp = false;
    bool isNotFit = false;
    EntityType guestType;

    // The two values above at the moment of saving, for people who read a save. The game never reads them.
    std::int64_t savedTimeLeft = 0;
    float savedProgress = 0;

    FIELDS(RestPlaceResident, guestId, restRequired, resting, checkInTimestamp, checkOutTimestamp, wakeUpCause,
           forceWakeUp, isNotFit, guestType, Named("RestTimeLeft", savedTimeLeft), Named("RestProgress", savedProgress))
};

// A home in which keepers sleep.
struct RestPlace : GameEntityComponent {
    int Resting() const;     // those in the beds
    int TiredCount() const;  // those who came to rest, in a bed or not

    // How long, in milliseconds, a keeper sleeps here that has had this share of a full rest; and the other way round,
    // the share it has had when it would still sleep this long. Whatever makes a sleep longer or shorter belongs here.
    std::int64_t SleepAfter(float restProgress) const;
    float ProgressBefore(std::int64_t sleep) const;

    // The returned residents stay valid until the list changes.
    RestPlaceResident* TryFindResident(std::string_view guestId);
    RestPlaceResident& AddResident(std::string guestId, EntityType guestType, float restProgress, bool isNotFit);
    RestPlaceResident& AddResident(const GameEntity& guest, float restProgress, bool isNotFit);
    void RemoveResident(std::string_view guestId);
    // Moves a keeper that has slept but may not work out of its bed, to the end of the list.
    void MoveFromBed(std::string_view guestId);

    std::int64_t restTime = 1000;  // ms of a full rest
    int bedsCount = 1;
    // In the order in which they get a bed: that of their arrival. But who was called out of its bed owes less sleep
    // than those who come fresh from work, and goes before them.
    std::vector<RestPlaceResident> residents;
    Ref<RestPlaceProgressBar> progressBar;
    Event<> ResidentsChangedEvent;

    FIELDS(RestPlace, restTime, bedsCount, residents)
    void OnSaved() override;
};

// How many jobs a keeper can still do before it must sleep.
struct HasStamina : GameEntityComponent {
    bool NeedsToRest() const { return maxAmount >= 1 && current == 0; }
    bool NeedsToCheckIn() const { return NeedsToRest() || isNotFit; }

    void Decrease(int amount);
    void Set(int value);
    void Restore() { Set(currentMax); }
    void SyncRestProgressValue();

    int maxAmount = 1;   // 0: it never tires
    int currentMax = 1;  // what a full rest gives
    float speedToRestPlace = 1;
    int current = 1;
    float restProgress = 0;
    bool isNotFit = false;
    Ref<GameEntity> restPlace;  // the one chosen for it
    RoutineRef routine;

    FIELDS(HasStamina, maxAmount, currentMax, speedToRestPlace, current, restProgress, isNotFit)
};

// Only so many keepers may work at a time.
struct NotFit : GameEntityComponent {
    // Sort key of tired keepers: the time of the last rest, or of creation if it never rested.
    UnixMoment SortingAttribute() const { return lastRestTime.IsSet() ? lastRestTime : entity->CreationTime(); }

    bool isNotFit = false;
    UnixMoment lastRestTime;

    FIELDS(NotFit, isNotFit, lastRestTime)
};

struct Wings : GameEntityComponent {
    float altitude = 1.5f;
    float baseSpeed = 1;
};

// A keeper that finds something to do by itself.
struct FreeBehaviour : GameEntityComponent {
    Orvalib::FloatRange cooldownRange;
    const FreeBehaviourFormula* tasks = nullptr;
    bool forceFindTask = false;
    RoutineRef routine;
};

struct FreeFlight : GameEntityComponent {
    float maxTravel = 10;
    float minTravel = 5;
    Vector3 targetPosition{};
    RoutineRef routine;
};

struct LookAtUser : GameEntityComponent {
    bool forceLook = false;
    float overriddenTime = 0;
    Ref<DragonLook> dragonLook;
    RoutineRef routine;
};

// It drifts through the air.
struct Fluff : GameEntityComponent {};

}  // namespace Game
