#pragma once

#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"
#include "game/keepers/projectiles/BaseProjectileController.h"

namespace Game {

// The ring of an alarm clock flies to the nearest home with a sleeper, and wakes the strongest there that no other ring
// is heading for.
class AlarmProjectileController : public BaseProjectileController<AlarmProjectile> {
public:
    void Prepare() override;

private:
    bool HasComponent(const EntityDescription& description) const override;

    GameEntity* FindTarget(const EntityDescription& kind, Vector3 origin, const GameEntity* spawner) const override;
    bool IsSuitableFor(const GameEntity& keeper, const EntityDescription& kind) const override;
    float DelayBeforeShow() const override;
    bool Move(GameEntity& projectile, const GameEntity& keeper, float deltaTime) const override;
    void Execute(GameEntity& keeper, const AlarmProjectile& projectile) override;
};

struct AlarmClock : GameEntityComponent {};

// A click uses an alarm clock up, unless there is nobody to wake.
class AlarmClockController : public GameSystem<AlarmClock>, public IEntityMessageHandler {
public:
    bool OnMessage(const Message& message, GameEntity& entity) override;

    Event<GameEntity&> TapEvent;  // it has rung, and is removed next

private:
    bool HasComponent(const EntityDescription& description) const override { return description.alarmClock; }
};

}  // namespace Game
