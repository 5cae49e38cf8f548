#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Keepers, bubbles and clouds float above the board, each at the height of its kind.
class WingsController : public GameSystem<Wings> {
public:
    // Cells in a second; 1 for what has no wings.
    float GetBaseSpeed(const GameEntity& entity) const;

    void Activate() override;

private:
    bool HasComponent(const EntityDescription& description) const override { return description.altitude > 0; }
    void UpdateProperties(Wings& item, const EntityDescription& description) override;
    void OnItemAdded(Wings& item) override;
};

}  // namespace Game
