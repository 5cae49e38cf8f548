#include "game/land/TerritoriesController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameWorldState.h"
#include "game/land/GameTerritoryManager.h"
#include "game/land/KeyObjectRestoreAnimationController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"

using namespace App;

namespace Game {

WORLD_CONTROLLER(TerritoriesController)
WORLD_CONTROLLER(TerritoryDependencyController)

TerritoryState TerritoriesController::GetState(std::string_view name) const {
    const GameTerritory* territory = map.Find(name);
    if (!territory) return TerritoryState::Clean;
    if (!territory->open) return TerritoryState::Locked;
    if (territory->revived) return TerritoryState::Revived;
    return territory->clean ? TerritoryState::Clean : TerritoryState::Dirty;
}

void TerritoriesController::Revive(std::string_view name) {
    GameTerritory* territory = map.Find(name);
    if (!territory) return;
    const GameTerritoryConfig& config = *territory->config;
    const TerritoryKeyController& keys = *manager->Get<TerritoryKeyController>();
    const TerritoryKey* key = keys.TryGetTerritoryKey(name);
    const std::int64_t timePassed = Orvalib::TimeTools::Now() - keys.GetConstructionStartTime(name);
    const EntityTypeList rewards = config.rewards.GenerateResult();
    PVAnalyticsEvent(AEvent::territoryRevive, {{"item", config.name}, {"timePassed", timePassed}, {"reward", rewards}})
        .Send();

    territory->revived = true;
    RevivedEvent.Raise(config.name);
    if (key) manager->Get<KeyObjectRestoreAnimationController>()->SpawnKeyObjectRestoreReward(*key->entity, rewards);
    else LogError("there is no key with territory: {}", name);
    TerritoryStateUpdateEvent.Raise(config.name, GetState(name));
}

void TerritoriesController::Prepare() {
    for (const auto [name, config] : AppManager::territories->GetTerritories()) map[name].config = &config;
}

void TerritoriesController::LoadFrom(const GameWorldState& state) {
    for (const GameWorldState::TerritoryState& saved : state.territories)
        if (GameTerritory* territory = map.Find(saved.name)) territory->revived = saved.revived;
}

void TerritoriesController::SaveTo(GameWorldState& state) {
    std::erase_if(state.territories, [this](const auto& saved) { return map.Contains(saved.name); });
    for (const auto [name, territory] : map) state.territories.push_back({name, territory.revived});
}

void TerritoriesController::Activate() {
    BaseGameController::Activate();
    MistController& mists = *manager->mistController;
    for (auto [name, territory] : map) {
        territory.clean = mists.IsFogCleared(name);
        territory.open = IsTerritoryUnlocked(name);
        StateLoadedEvent.Raise(name, GetState(name));
    }
    whileActive += mists.FogClearedEvent.Subscribe([this](const std::string& name) { OnFogRemoved(name); });
    whileActive += mists.VisibilityUpdatedEvent.Subscribe([this] { OnUpdateVisibility(); });
}

bool TerritoriesController::IsTerritoryUnlocked(std::string_view name) const {
    return name == FIRST_TERRITORY || manager->mistController->HasReadyToRemoveOrOpenMist(name);
}

void TerritoriesController::OnUpdateVisibility() {
    for (auto [name, territory] : map) {
        if (territory.open || !IsTerritoryUnlocked(name)) continue;
        territory.open = true;
        UnlockedEvent.Raise(name);
        // The last mist may have been lifted before any was offered, by a purchase for example.
        if (territory.clean) TerritoryStateUpdateEvent.Raise(name, GetState(name));
    }
}

void TerritoriesController::OnFogRemoved(const std::string& name) {
    GameTerritory* territory = map.Find(name);
    if (!territory) return;
    territory->clean = true;
    TerritoryStateUpdateEvent.Raise(name, GetState(name));
}

void TerritoryDependencyController::Activate() {
    GameSystem::Activate();
    ForEach([this](const TerritoryDependent& item) {
        if (manager->Get<TerritoriesController>()->GetState(item.territory) == TerritoryState::Dirty)
            MakeBusy(*item.entity);
    });
    whileActive += manager->Get<TerritoriesController>()->TerritoryStateUpdateEvent.Subscribe(
        [this](const std::string& name, TerritoryState state) {
            ForEach([&](const TerritoryDependent& item) {
                if (item.territory == name && state != TerritoryState::Dirty) MakeFree(*item.entity);
            });
        });
}

}  // namespace Game
