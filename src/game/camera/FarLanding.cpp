#include "game/camera/FarLanding.h"

#include <ranges>

#include "game/camera/CameraController.h"

namespace Game {

bool FarLanding::IsFar(Cell from, Cell to) { return CameraController::Sees(from) && !CameraController::Sees(to); }

void FarLanding::Notice(Cell from, const Entities& things) {
    for (GameEntity* thing : things | std::views::reverse)
        if (IsFar(from, thing->Destination())) LandedFarEvent.Raise(from, *thing);
}

}  // namespace Game
