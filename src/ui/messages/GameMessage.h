#pragma once

#include "engine/data/Types.h"

namespace UI {

ENUM(GameMessage, EverybodySleeps, HealedEverything, LevelComplete, EverybodyTired, TerritoryKey_Revived, TimeDepleted,
     KeeperNewGradeReached)

}  // namespace UI
