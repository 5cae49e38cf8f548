#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"

namespace Game {

// Gives each keeper that works on an entity a place of its own around it: one that the entity's view declares, or else
// one on an ellipse.
class WorkersLayoutController : public GameSystem<WorkerLayout> {
public:
    // The free place nearest to the worker. `maxWorkers` 0 means no limit. When all places are taken, an error is
    // logged and the worker gets the target's own position.
    WorkPlace ReservePlace(const GameEntity& worker, GameEntity& workTarget, int maxWorkers);
    void ReleasePlace(const GameEntity& worker);

private:
    bool HasComponent(const EntityDescription& description) const override;
    void CreatePlaces(WorkerLayout& layout, int maxWorkers) const;

    OrderedMap<const GameEntity*, Ref<GameEntity>> workerToPlaceMap;  // the target at which each has a place
};

}  // namespace Game
