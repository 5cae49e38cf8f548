#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Keeps the sky from filling with orbs: beyond a hundred the oldest wait unseen until others are gone.
class OrbController : public GameSystem<Orb> {
    static constexpr int MAX_VISIBLE_ORBS = 100;

    bool HasComponent(const EntityDescription& description) const override { return description.orb; }

    void OnItemAdded(Orb& orb) override {
        visible.push_back(orb.entity);
        if (visible.size() <= MAX_VISIBLE_ORBS) return;
        hidden.push_back(visible.front());
        visible.erase(visible.begin());
        hidden.back()->Object().SetActive(false);
    }

    void OnItemRemoved(Orb& orb) override {
        // A hidden orb is switched on again, or its disappear animation would never end.
        if (std::erase(hidden, orb.entity)) return orb.entity->Object().SetActive(true);
        if (!std::erase(visible, orb.entity) || hidden.empty()) return;
        visible.push_back(hidden.back());
        hidden.pop_back();
        visible.back()->Object().SetActive(true);
    }

    Entities visible;  // the oldest first
    Entities hidden;   // in the order in which they were hidden
};

WORLD_CONTROLLER(OrbController)

}  // namespace Game
