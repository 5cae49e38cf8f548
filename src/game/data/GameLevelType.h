/*
 * Defines the kinds of stage as bits of one int, so that a set of kinds is itself a GameLevelType.
 */
#pragma once

#include "engine/data/Types.h"

namespace Game {

// The kinds of stage, as flags.
ENUM(GameLevelType, None = 0, Garden = 1, Level = 2, TimeLevel = 4, EventLocation = 8, Editor = 16,
     EditorTestLevel = 32, TestLocation = 64, TutorialLevel = 128, All = -1)

constexpr GameLevelType operator|(GameLevelType a, GameLevelType b) {
    return static_cast<GameLevelType>(static_cast<int>(a) | static_cast<int>(b));
}
// Adding what a set already holds changes nothing. A flag of several bits therefore needs all of
// them present, and None is in every set.
constexpr bool HasFlag(GameLevelType set, GameLevelType flag) { return (set | flag) == set; }

}  // namespace Game
