#pragma once

#include "game/core/BaseGameController.h"
#include "game/merge/twins/SpawnOverrideRule.h"

namespace Game {

ENUM(DoubleMergeContainerType, None, Regular, Free)

// Decides after each merge, in the garden and on an event's island, whether a twin of its result appears under a dome.
class DoubleMergeSpawnController : public BaseGameController {
public:
    // Each owner has one rule; the older rule is asked first. A rule without a type is ignored.
    void RegisterOverrideRule(Owner responsible, const SpawnOverrideRule& rule);
    void UnregisterOverrideRule(Owner responsible);

    // Draws whether a merge that gave this entity leaves a dome, and of which kind. It does not check the stage.
    DoubleMergeContainerType Decide(const GameEntity& result) const;

    void Prepare() override;
    void Activate() override;

    ProbabilitySolverType probabilitySolver = ProbabilitySolverType::Regular;

private:
    DoubleMergeContainerType Check(const GameEntity& result, ProbabilitySolverType solver) const;

    std::vector<std::pair<Owner, SpawnOverrideRule>> spawnOverrideRules;
};

}  // namespace Game
