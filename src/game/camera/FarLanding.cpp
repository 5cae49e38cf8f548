#include "game/camera/FarLanding.h"

#include <algorithm>

#include "game/camera/CameraController.h"

namespace Game {

bool FarLanding::IsFar(Cell from, Cell to) { return CameraController::Sees(from) && !CameraController::Sees(to); }

void FarLanding::Notice(Cell from, const Entities& things) {
    const auto far = std::ranges::find_if(things, [&](auto* thing) { return IsFar(from, thing->Destination()); });
    if (far != things.end()) LandedFarEvent.Raise(from, **far);
}

}  // namespace Game
