#pragma once

#include "game/core/GameEntity.h"
#include "game/data/EntityFilter.h"

// Small fliers that a spawner sends to a target: butterflies, and the bell of an alarm clock.
namespace Game {

enum class ProjectileState { None, DelayBeforeShow, SearchingForTarget, FlyingToTarget, FlownToTarget, Locked };

struct BaseProjectile : GameEntityComponent {
    std::string targetId;
    std::string spawnerId;
    ProjectileState state = ProjectileState::None;
    ProjectileState stateBeforeLock = ProjectileState::None;

    FIELDS(BaseProjectile, targetId, spawnerId, state, stateBeforeLock)

    RoutineRef mainRoutine;
};

// It flies to something that can be harvested and shakes goods out of it.
struct Butterfly : BaseProjectile {
    int spawnZoneId = 0;
    int harvestCount = 0;
    int tapCount = 0;
    std::optional<EntityFilter> extractionBlacklist;

    FIELDS(Butterfly, Inherited<BaseProjectile>(*this))
};

// It flies to a sleeping keeper and wakes it.
struct AlarmProjectile : BaseProjectile {
    FIELDS(AlarmProjectile, Inherited<BaseProjectile>(*this))
};

}  // namespace Game
