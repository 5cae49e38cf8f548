#include "levels/GardenController.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "economy/chests/TimeChestManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "game/core/EntityCreator.h"
#include "game/core/components/EntitySource.h"
#include "game/data/EntityFactory.h"
#include "game/data/GameTools.h"
#include "game/designs/LevelFactory.h"
#include "game/merge/ScoreController.h"
#include "game/player/ProfileManager.h"

using App::AppManager;

namespace Game {
namespace {

using Source = App::ProfileManager::RewardSource;

constexpr Vector3 rewardPlace{0, -5, 0};

// What the catalogue lacks goes on waiting in the profile.
EntityTypeList KnownRewards(Source source) {
    EntityTypeList types = AppManager::profile->GetRewards(source);
    std::erase_if(types, [](EntityType type) { return !EntityFactory::Current().ValidateType(type); });
    return types;
}

struct EnterListeners {
    std::unique_ptr<Event<>> event = std::make_unique<Event<>>();
};

bool SpawnOrb(const EntityTypeList& rewards, EntityType orbType, Source source) {
    if (rewards.empty()) return false;
    const EntityCreator creator{.position = GameTools::RandomGroundedPositionAround(rewardPlace, 1),
                                .useOrbType = orbType};
    const Entities orbs = creator.SpawnOrb(PackOf(rewards)).result;
    if (orbs.empty()) return false;

    GardenController::RewardOrbEvent.Raise(*orbs.front());
    EntitiesListDescription given;
    given.AddRange(rewards);
    AppManager::profile->RemoveRewardEntities(given, source);
    return true;
}

}  // namespace

COMPONENT(GardenController)

Event<>& GardenController::WorldEnterEvent() { return *Frame::Current().Room<EnterListeners>().event; }

std::string GardenController::BackwardCompatibilityPersistenceKey() const {
    const std::string& name = AppManager::configManager->appConfig.gardenName;
    return name.empty() ? std::string(LevelFactory::GardenAssetFallback) : name;
}

GameStageController::Plan GardenController::Prepare() {
    Current = this;
    ScoreController& score = *gameManager->Get<ScoreController>();
    score.SetTotalScore(AppManager::profile->Score());
    untilDestroyed += score.ScoreUpdateEvent.Subscribe([](int total) { AppManager::profile->UpdateScore(total); });
    return {&App::ResourcesProvider::LevelFactory->Garden()};
}

void GardenController::StartUp() {
    GameStageController::StartUp();
    WorldEnterEvent().Raise();
    SpawnRewards();
}

void GardenController::OnExitWorld() {
    Retire(std::exchange(Frame::Current().Room<EnterListeners>().event, std::make_unique<Event<>>()));
    GameStageController::OnExitWorld();
}

// A reward leaves the profile only once it lies in an orb, and the orb is saved in the same frame as the profile.
void GardenController::SpawnRewards() {
    using enum Source;
    EntityTypeList chests, extras;
    for (const EntityType type : KnownRewards(LevelExtra))
        (App::TimeChestManager::IsTimeChest(type) ? chests : extras).push_back(type);

    bool spawned = SpawnOrb(KnownRewards(Level), OrbType::Reward, Level);
    spawned |= SpawnOrb(chests, OrbType::TimeChest, LevelExtra);
    spawned |= SpawnOrb(extras, OrbType::Standard, LevelExtra);
    for (const EntityType prize : KnownRewards(LocationEvent))
        spawned |= SpawnOrb({prize}, OrbType::LocationEventOrb, LocationEvent);
    if (spawned) Save(SaveRequestType::Game);
}

}  // namespace Game
