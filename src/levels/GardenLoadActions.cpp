#include "levels/GardenLoadActions.h"

#include "app/AppManager.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/rest/RestController.h"
#include "levels/StartLevelManager.h"

namespace Game {

void AwakeTheMostPowerfulKeeperAfterLoadAction::Execute() {
    const RestController& homes = *GameManager::current->restController;
    const RestPlaceResident* strongest = nullptr;
    int mostStamina = -1;
    for (const RestPlace* home : homes.GetItems()) {
        for (const RestPlaceResident& resident : home->residents) {
            const EntityDescription* kind = EntityFactory::Current().GetEntityDescription(resident.guestType);
            if (!kind || kind->stamina <= mostStamina) continue;
            strongest = &resident;
            mostStamina = kind->stamina;
        }
    }
    if (strongest) homes.TryForceWakeUp(strongest->guestId, "cheat");
}

void OpenLevelsDialogAfterLoadLoadAction::Execute() { App::AppManager::startLevelManager->ShowDialog(); }

}  // namespace Game
