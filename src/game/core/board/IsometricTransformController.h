#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/PlacementComponents.h"

namespace Game {

// Keeps the object of every entity at the point of the world where the middle of its cells is seen.
class IsometricTransformController : public GameSystem<IsometricTransform> {
public:
    void Prepare() override;

    Event<GameEntity&> MoveEvent;  // its object has followed

private:
    friend struct IsometricTransform;

    bool HasComponent(const EntityDescription&) const override { return true; }
    void OnItemAdded(IsometricTransform& item) override;
    void OnItemRemoved(IsometricTransform& item) override { item.system = nullptr; }

    void Place(GameEntity& entity) const;
    void OnMoved(GameEntity& entity);
};

}  // namespace Game
