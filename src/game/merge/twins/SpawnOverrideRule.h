#pragma once

#include "game/data/EntityType.h"

namespace Game {

// Regular: by one chance. GuaranteedFree: a free one whenever the player has two of the type. Extended: by chances that
// depend on how many of the type the player has, and now and then for free.
ENUM(ProbabilitySolverType, Regular, GuaranteedFree, Extended)

// How a scenario wants the domes of one type decided. It is saved with the scenario.
struct SpawnOverrideRule {
    EntityType type;
    ProbabilitySolverType solverType = ProbabilitySolverType::Regular;
    bool otherEntitiesProhibited = false;  // no dome appears unless a rule gives it

    FIELDS(SpawnOverrideRule, type, solverType, otherEntitiesProhibited)
};

}  // namespace Game
