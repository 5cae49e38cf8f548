#pragma once

#include "engine/data/Types.h"

namespace Game {

// The kinds of stage. Each is a bit, so that a setting can name several.
ENUM(GameLevelType, None = 0, Garden = 1, Level = 2, TimeLevel = 4, EventLocation = 8, Editor = 16,
     EditorTestLevel = 32, TestLocation = 64, TutorialLevel = 128, All = -1)

}  // namespace Game
