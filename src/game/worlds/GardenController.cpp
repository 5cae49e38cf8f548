/*
 * Starts the garden from the design that LevelFactory holds and supplies the older name of its
 * save slot, falling back to a constant when the configured name is empty.
 */
#include "game/worlds/GardenController.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "engine/core/ComponentClass.h"
#include "game/data/LevelFactory.h"

using App::AppManager;

namespace Game {

COMPONENT(GardenController)

std::string GardenController::BackwardCompatibilityPersistenceKey() const {
    const std::string& name = AppManager::configManager->appConfig.gardenName;
    return name.empty() ? std::string(LevelFactory::GardenAssetFallback) : name;
}

GameStageController::Plan GardenController::Prepare() { return {&App::ResourcesProvider::LevelFactory->Garden()}; }

void GardenController::StartUp() {
    GameStageController::StartUp();
    // This is the garden's own event, which hides the base's of the same name.
    WorldEnterEvent.Raise();
}

}  // namespace Game
