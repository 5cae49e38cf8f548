#include "game/camera/FarLanding.h"

#include <algorithm>

#include "game/camera/CameraController.h"

namespace Game {

void FarLanding::Notice(Cell from, const Entities& things) {
    if (!CameraController::Sees(from)) return;
    const auto staysInSight = [](const GameEntity* thing) { return CameraController::Sees(thing->Destination()); };
    const auto far = std::ranges::find_if_not(things, staysInSight);
    if (far != things.end()) LandedFarEvent.Raise(from, **far);
}

}  // namespace Game
