#include "game/land/storage/OrbController.h"

namespace Game {

WORLD_CONTROLLER(OrbController)

void OrbController::OnItemAdded(Orb& orb) {
    visible.push_back(orb.entity);
    if (visible.size() <= MAX_VISIBLE_ORBS) return;
    hidden.push_back(visible.front());
    visible.erase(visible.begin());
    hidden.back()->Object().SetActive(false);
}

void OrbController::OnItemRemoved(Orb& orb) {
    // A hidden orb is switched on again, or its disappear animation would never end.
    if (std::erase(hidden, orb.entity)) return orb.entity->Object().SetActive(true);
    if (!std::erase(visible, orb.entity) || hidden.empty()) return;
    visible.push_back(hidden.back());
    hidden.pop_back();
    visible.back()->Object().SetActive(true);
}

}  // namespace Game
