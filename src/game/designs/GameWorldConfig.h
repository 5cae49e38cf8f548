#pragma once

#include "game/core/GameWorldState.h"
#include "game/designs/EnvironmentState.h"
#include "game/designs/GameQuestData.h"

namespace Game {

// A world as it was designed: what a world file holds.
struct GameWorldConfig {
    // Asserts that its goals are sound.
    void Validate() const;

    Rect bounds{{-12, -9}, {12, 9}};  // of what the camera may show: by default as much as most levels have
    EnvironmentState environment;
    GameWorldState initialState;
    GameQuestChain mainQuest{.id = "main"};
    std::vector<GameQuestChain> quests;
    UnknownMembers unknown;

    FIELDS(GameWorldConfig, bounds, environment, initialState, mainQuest, quests, unknown)
};

namespace DataLimits {

// Throws DataError if its land, its things or its scenery lie farther away than any cell may, and for things that no
// world has room for.
void CheckPlaces(const GameWorldConfig& world);

}  // namespace DataLimits
}  // namespace Game
