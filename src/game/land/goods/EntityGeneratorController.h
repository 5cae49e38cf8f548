#pragma once

#include <deque>

#include "game/core/BaseGameController.h"
#include "game/land/goods/EntityGeneratorsManager.h"

namespace Game {

// Lets things blow in by themselves. After each of its pauses a generator of the stage puts one roll of its formula
// just beyond the left edge of the screen, without what a handful of already waits in this world.
class EntityGeneratorController : public BaseGameController {
public:
    // These distances are in world units.
    static constexpr float MIN_X_SHIFT = 1, MAX_X_SHIFT = 2.5f, SPAWN_HEIGHT_MARGIN = 0.5f;

    // A generator that is locked at the end of its pause gives nothing, and begins the next pause once it is free.
    void Lock(Owner responsible, std::string_view generatorId);
    // Without an id, it removes the locks of the owner from all generators.
    void Unlock(Owner responsible, std::string_view generatorId = {});

    void LoadFrom(const GameWorldState& state) override;
    void Activate() override;
    void Deactivate() override;

private:
    struct GeneratorTask {
        App::EntityGeneratorConfig config;
        OrderedSet<Owner> locks;
    };

    Routine Generate(const GeneratorTask* task);
    void Spawn(const DropFormula& formula);
    Entities Waiting(EntityType type) const;
    void Restore(EntityType type);
    Vector3 DrawSpawnPosition(Rect screen, float altitude);
    float OverLand(float y) const;
    Routine BlowIn(Ref<GameEntity> entity, float targetX);

    std::deque<GeneratorTask> tasks;
    bool invertShift = false;
};

}  // namespace Game
