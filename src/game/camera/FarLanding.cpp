#include "game/camera/FarLanding.h"

#include <algorithm>

#include "game/camera/CameraController.h"
#include "game/core/components/PlacementComponents.h"

namespace Game {

Cell FarLanding::GoalOf(const GameEntity& thing) {
    return thing.IsOnGround() ? thing.layerInteraction->SnapTarget() : thing.GetCell();
}

void FarLanding::Notice(Cell from, const Entities& things) {
    if (!CameraController::Sees(from)) return;
    const auto staysInSight = [](const GameEntity* thing) { return CameraController::Sees(GoalOf(*thing)); };
    const auto far = std::ranges::find_if_not(things, staysInSight);
    if (far != things.end()) LandedFarEvent.Raise(from, **far);
}

}  // namespace Game
