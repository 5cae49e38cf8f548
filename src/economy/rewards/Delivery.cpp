#include "economy/rewards/Delivery.h"

#include "app/AppManager.h"
#include "game/core/GameManager.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"

using namespace Game;

namespace App {

bool DeliverThings(const EntityTypeList& things, EntityType orbType) {
    using enum ProfileManager::RewardSource;
    if (things.empty()) return false;
    const bool arrived = GameStageController::IsWorldActive() && StageUtils::IsGarden() &&
                         GameManager::current->Get<EntitySpawnController>()->SpawnInOrb(things, orbType);
    if (arrived) StageUtils::SaveWorldAlways();
    else
        AppManager::profile->AddRewardEntities(things,
                                               orbType == OrbType::LocationEventOrb ? LocationEvent : LevelExtra);
    return arrived;
}

}  // namespace App
