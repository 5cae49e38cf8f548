#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Keeps the sky from filling with orbs: beyond a hundred the oldest wait unseen until others are gone.
class OrbController : public GameSystem<Orb> {
public:
    static constexpr int MAX_VISIBLE_ORBS = 100;

private:
    bool HasComponent(const EntityDescription& description) const override { return description.orb; }
    void OnItemAdded(Orb& orb) override;
    void OnItemRemoved(Orb& orb) override;

    Entities visible;  // the oldest first
    Entities hidden;   // in the order in which they were hidden
};

}  // namespace Game
