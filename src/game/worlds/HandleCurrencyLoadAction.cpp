/*
 * Puts an amount of coins into an orb at the cell under the camera, or at a default cell without a
 * camera, and spawns it.
 */
#include "game/worlds/HandleCurrencyLoadAction.h"

#include "game/camera/CameraController.h"
#include "game/land/storage/CurrencyController.h"
#include "game/land/storage/EntitySpawnController.h"
#include "game/worlds/GameStageController.h"

using namespace Game;

namespace App {

void HandleCurrencyLoadAction::Execute() {
    const GameManager& garden = *GameManager::current;
    const CameraController* camera = GameStageController::CurrentCamera();
    const Cell place = camera ? CellAt(camera->GetIsometricPositionUnderCamera()) : Cell();
    if (GameEntity* orb = garden.currencyController->SpawnCurrencyInOrb(CurrencyType::Coin, amount, orbType, place))
        garden.entitySpawnController->Spawn({orb});
    // Comes after the spawn so that the save can include the orb; it also runs when no orb was
    // made.
    GameStageController::SaveWorld();
}

}  // namespace App
