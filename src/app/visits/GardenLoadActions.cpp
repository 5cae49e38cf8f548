#include "app/visits/GardenLoadActions.h"

#include "game/data/EntityFactory.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/storage/CurrencyController.h"
#include "game/worlds/GameStageController.h"

using namespace Game;

namespace App {

void AwakeTheMostPowerfulKeeperAfterLoadAction::Execute() {
    const RestController& homes = *GameManager::current->restController;
    const RestPlaceResident* strongest = nullptr;
    int mostStamina = -1;
    for (const RestPlace* home : homes.GetItems())
        for (const RestPlaceResident& resident : home->residents) {
            const EntityDescription* kind = EntityFactory::Current().GetEntityDescription(resident.guestType);
            if (!kind || kind->stamina <= mostStamina) continue;
            strongest = &resident;
            mostStamina = kind->stamina;
        }
    if (strongest) homes.TryForceWakeUp(strongest->guestId, "cheat");
}

void HandleCurrencyLoadAction::Execute() {
    GameManager::current->currencyController->SpawnCurrencyInOrb(CurrencyType::Coin, amount, orbType);
    GameStageController::SaveWorld();
}

}  // namespace App
