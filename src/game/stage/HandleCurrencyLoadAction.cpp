/*
 * Turns an amount of coins into an orb at the cell under the camera and has it spawned.
 */
#include "game/stage/HandleCurrencyLoadAction.h"

#include "game/camera/CameraController.h"
#include "game/data/StageUtils.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/land/money/CurrencyController.h"

using namespace Game;

namespace App {

void HandleCurrencyLoadAction::Execute() {
    const GameManager& garden = *GameManager::current;
    const Cell place = CellAt(CameraController::GetIsometricPositionUnderCamera());
    if (GameEntity* orb =
            garden.Get<CurrencyController>()->SpawnCurrencyInOrb(CurrencyType::Coin, amount, orbType, place))
        garden.Get<EntitySpawnController>()->Spawn({orb});
    // The queue that held this action is not saved, so the world's save has to keep the orb.
    StageUtils::SaveWorld();
}

}  // namespace App
