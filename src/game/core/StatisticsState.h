#pragma once

#include "game/data/EntityType.h"

namespace Game {

struct PlayerActionsCounts {
    OrderedMap<std::string, int> actions;
    int allActionAmount = 0;

    FIELDS(PlayerActionsCounts, actions, allActionAmount)
};

struct ResourcesAndLevelCounts {
    OrderedMap<std::string, int> startResourcesAmount;  // by currency

    FIELDS(ResourcesAndLevelCounts, startResourcesAmount)
};

struct ObjectsAndEntitiesCounts {
    OrderedMap<EntityType, int> createdObjects, createdKeepers;

    FIELDS(ObjectsAndEntitiesCounts, createdObjects, createdKeepers)
};

struct TimeCounts {
    std::string levelStartTime;  // local time, ISO 8601
    float levelTimeCounter = 0;  // seconds of game time

    FIELDS(TimeCounts, levelStartTime, levelTimeCounter)
};

// The counts of one statistics module; none until its first save.
template <class T>
struct StatisticsModuleState {
    std::optional<T> data;

    FIELDS(StatisticsModuleState, data)
};

// What was counted while a level was played, as it is saved with its world.
struct StatisticsState {
    StatisticsModuleState<PlayerActionsCounts> playerActionsState;
    StatisticsModuleState<ResourcesAndLevelCounts> resourcesAndLevelState;
    StatisticsModuleState<ObjectsAndEntitiesCounts> objectsAndEntitiesState;
    StatisticsModuleState<TimeCounts> timeState;

    FIELDS(StatisticsState, playerActionsState, resourcesAndLevelState, objectsAndEntitiesState, timeState)
};

}  // namespace Game
