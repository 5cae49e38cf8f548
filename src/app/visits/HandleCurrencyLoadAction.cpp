#include "app/visits/HandleCurrencyLoadAction.h"

#include "game/land/storage/CurrencyController.h"
#include "game/worlds/GameStageController.h"

using namespace Game;

namespace App {

void HandleCurrencyLoadAction::Execute() {
    GameManager::current->currencyController->SpawnCurrencyInOrb(CurrencyType::Coin, amount, orbType);
    GameStageController::SaveWorld();
}

}  // namespace App
