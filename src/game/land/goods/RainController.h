#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Rain clouds. Dropped over a growing plant, or clicked near one in the garden, a cloud spends a charge on shortening
// the growth; clicked elsewhere, it spends one on its own drop. It vanishes with its last charge. Cloud and plant are
// busy while it rains. What sleeps under a dropped cloud tells that it needs dew first. What clouds have rained is
// missing from the one into which they merge.
class RainController : public GameSystem<Rain>, public IEntityMessageHandler {
public:
    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Prepare() override;
    void Activate() override;

    // The plant on which a tap on this cloud rains; none where that spends its own drop.
    const GameEntity* FindPlantNear(const GameEntity& cloud) const { return FindTarget(CellNear(cloud)); }

    Event<GameEntity*> TargetChangedEvent;        // what the dragged cloud would rain on, or none
    Event<GameEntity&, GameEntity&> ShowerEvent;  // a cloud has spent a charge on a plant
    Event<GameEntity&> RainAppliedEvent;          // a click has spent a charge

private:
    bool HasComponent(const EntityDescription& description) const override { return description.rain; }
    void UpdateProperties(Rain& rain, const EntityDescription& description) override;
    void SetInitialState(Rain& rain, const EntityDescription& description) override;
    void OnItemAdded(Rain& rain) override;

    void OnDragStart(Rain& rain);
    void OnDragUpdate(Rain& rain);
    void OnDragComplete(Rain& rain);
    void Aim(Rain& rain);
    Cell AimedCell(const GameEntity& cloud) const;
    template <class Condition>
    std::optional<Cell> CoveredCell(const GameEntity& cloud, Condition isMeant) const;
    GameEntity* FindTarget(Cell cell) const;
    Cell CellNear(const GameEntity& cloud) const;
    bool RainOn(Cell cell, Rain& rain);

    Routine Shower(Ref<GameEntity> cloud);
    Routine RemoveNextFrameIfEmpty(Ref<GameEntity> cloud);
    void RemoveIfEmpty(GameEntity& cloud) const;

    EntitiesLockObserver itemsLock;
    int rainedBeforeMerge = 0;  // charges
};

}  // namespace Game
