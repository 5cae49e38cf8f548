#pragma once

#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"
#include "game/keepers/projectiles/BaseProjectileController.h"

namespace Game {

class IEntitySource;

// What a butterfly copies: what keepers would harvest from its target, or what a tap on that would give.
enum class ButterflyAction { Harvest, Tap };

// A butterfly flies to the nearest thing that has goods, circles it, and drops copies of one of those goods around it.
// The target loses nothing.
class ButterflyController : public BaseProjectileController<Butterfly> {
public:
    void Prepare() override;

    std::vector<ButterflyAction> targetActions{ButterflyAction::Harvest};  // one of those that suit is drawn

    // The phases of a butterfly's animation at its target, in their order.
    Event<GameEntity&> CirclingEvent;  // with the target
    Event<GameEntity&> FadingEvent;    // with the butterfly
    Event<GameEntity&> TouchEvent;     // with the target, a moment before it gives something

private:
    bool HasComponent(const EntityDescription& description) const override { return description.isButterfly; }
    void UpdateProperties(Butterfly& butterfly, const EntityDescription& description) override;

    GameEntity* FindTarget(const EntityDescription& kind, Vector3 origin, const GameEntity* spawner) const override;
    bool IsSuitableFor(const GameEntity& target, const EntityDescription& kind) const override;
    bool Move(GameEntity& butterfly, const GameEntity& target, float deltaTime) const override;
    Routine OnFlownToTargetRoutine(Butterfly* butterfly) override;
    void Execute(GameEntity& target, const Butterfly& butterfly) override;

    // None unless the action finds something there that this kind of butterfly may copy.
    const IEntitySource* FindSource(ButterflyAction action, const GameEntity& target,
                                    const EntityDescription& kind) const;
};

struct ButterflySpawner : GameEntityComponent {};

// A click on a butterfly bush lets one pack of its butterflies fly. Those that find no target stay inside.
class ButterflySpawnerController : public GameSystem<ButterflySpawner>, public IEntityMessageHandler {
public:
    bool TrySpawn(GameEntity& spawner);  // whether any flew off

    bool OnMessage(const Message& message, GameEntity& entity) override;

    Event<GameEntity&> TapEvent;                // a click has sent butterflies off
    Event<GameEntity&> StillInProductionEvent;  // it was asked too early

private:
    bool HasComponent(const EntityDescription& description) const override { return description.isButterflySpawner; }
};

}  // namespace Game
