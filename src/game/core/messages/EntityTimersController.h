#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/MergeComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Runs the clocks of entities, which say "timer" and "timerSleep" to them in turn. They stand still while the player
// is away.
class EntityTimersController : public GameSystem<EntityTimers> {
public:
    void OnFastForward(float seconds) override;
    void OnWorldUpdate() override;

private:
    bool HasComponent(const EntityDescription& description) const override { return description.timers.has_value(); }
    void UpdateProperties(EntityTimers& timers, const EntityDescription& description) override;

    void Tick(EntityTimer& timer, GameEntity& entity);
};

}  // namespace Game
