#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

// Before a mist clears, keepers fly to its heart and work there for a moment. It is busy with them from their choice
// until the end, which takes them from whatever they were doing, even from their beds.
class MistOpenController : public BaseGameController {
public:
    // Ends at once when there is no keeper. One that is removed on the way is not waited for.
    Routine MistUnlockCoroutine(Ref<GameEntity> mistEntity);

    std::vector<const GameEntity*> KeepersAtWork() const;

    void Prepare() override;

private:
    Entities GetDragons(int max) const;
    Routine FlyAndWork(Ref<GameEntity> keeper, Vector3 point, Vector3 heart);
    void Release(GameEntity& keeper);

    struct Helper {
        RoutineRef routine;
        bool working = false;
    };

    OrderedMap<const GameEntity*, Helper> helpers;
};

}  // namespace Game
