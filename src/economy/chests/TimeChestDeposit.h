#pragma once

#include "engine/core/Clock.h"
#include "game/data/EntityType.h"
#include "game/data/Price.h"

namespace App {

ENUM(TimeChestState, Locked, Unlocking, Unlocked, Opened)

// One time chest that the player holds. Times are milliseconds.
struct TimeChestDeposit {
    Game::EntityType ChestType() const;
    TimeChestState State() const;

    std::int64_t TimeToUnlock() const;
    // Milliseconds until it opens: the full duration before its clock is started, negative once the time has passed.
    std::int64_t TimeLeft() const;
    float TimeProgress() const;
    Price ForceOpenPrice() const;

    UnixMoment unlockTimestamp;  // set only while its clock runs
    bool unlocked = false;
    int tier = 0;
    int level = 0;
    bool opened = false;
    bool paid = false;        // the rest of its time was bought
    bool isTutorial = false;  // the first of its level, which unlocks sooner
    bool dirty = false;       // the change has not been announced yet

    FIELDS(TimeChestDeposit, unlockTimestamp, unlocked, tier, level, opened, paid, isTutorial, dirty)
};

using SharedDeposit = std::shared_ptr<TimeChestDeposit>;

struct SavedChests {
    std::vector<TimeChestDeposit> deposites;
    // Of which level the player has had a chest. None is empty, but std::vector<bool> has no places to read into.
    std::vector<std::optional<bool>> levelsAchieved;

    FIELDS(SavedChests, deposites, levelsAchieved)
};

}  // namespace App
