#pragma once

#include <span>

#include "game/core/GameEntity.h"
#include "game/data/EntityMessage.h"
#include "game/data/EntityTimer.h"
#include "game/data/EntityZoneInfo.h"
#include "game/data/MergeRestriction.h"

// What merges, and how entities reach those around them.
namespace Game {

class DropFormula;
class MergeRules;
class DoubleMergeContainerProgressBar;

struct Mergeable : GameEntityComponent {
    bool IsMergeRestrictedBy(MergeRestrictionTarget target, const Mergeable& other) const;
    bool IsMergeRestrictedByRoot() const { return IsMergeRestrictedBy(MergeRestrictionTarget::root, *this); }
    bool IsMergeRestrictedByNeighbour(const Mergeable& other) const {
        return IsMergeRestrictedBy(MergeRestrictionTarget::neighbours, other);
    }

    const DropFormula* mergeInto = nullptr;
    const MergeRules* mergeRules = nullptr;
    bool canBeMergedInFly = false;
    int spawnHealPower = 0;
    std::span<const MergeRestriction> mergeRestrictions;
    std::uint64_t foundIn = 0;  // the latest search for a group that took it
};

// Offers a second result of a merge for a while. Times are milliseconds.
struct DoubleMergeContainer : GameEntityComponent {
    std::int64_t TimeRemains() const;  // negative once it is over
    bool TimeExpired() const { return TimeRemains() <= 0; }
    float Progress() const;  // from 1 down to 0
    // Sets the container to end this many milliseconds from now.
    void AddAdditionalTime(std::int64_t time);

    void DispatchInit() { InitEvent.Raise(); }
    void DispatchWarning();

    std::int64_t lifetime = 0;
    UnixMoment destroyTimestamp{-1};
    UnixMoment intendedDestroyTimestamp;  // while the clock shows a time before the container appeared
    bool additionalTimeAdded = false;
    bool warningWasShown = false;
    EntityType contentType;
    bool isBought = false;
    bool isFree = false;
    bool isDestroying = false;
    Ref<DoubleMergeContainerProgressBar> progressBar;
    Event<> WarningEvent;
    Event<> InitEvent;

    FIELDS(DoubleMergeContainer, lifetime, destroyTimestamp, additionalTimeAdded, warningWasShown, contentType,
           isBought, isFree, UnlessDefault(intendedDestroyTimestamp))
};

// The named clocks of an entity. They start anew in every session.
struct EntityTimers : GameEntityComponent {
    // Matches the timers to the list. A timer that exists already takes the new intervals and keeps running.
    void UpdateTimersProperties(const std::vector<EntityTimer>& configured);

    OrderedMap<int, EntityTimer> timersMap;  // by the hash of the name

    FIELDS(EntityTimers, timersMap)
    void OnSaved() override;
};

// Both by the hash of the zone's name.
struct EntityZones : GameEntityComponent {
    OrderedMap<int, EntityZoneInfo> zoneMap;
    OrderedMap<int, Cells> cells;
};

struct EntityMessageTransmitter : GameEntityComponent {
    OrderedMap<EntityMessage, EntityMessageTransmitRule> rules;  // by what it hears
};

}  // namespace Game
