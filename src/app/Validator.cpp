#include "app/Validator.h"

#include <fmt/format.h>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/FeaturesManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/core/Log.h"
#include "framework/GameConfig.h"
#include "game/data/EntityFactory.h"
#include "game/data/PVAssert.h"
#include "game/data/TechEntities.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/GameTerritoryManager.h"
#include "game/player/CurrencyManager.h"
#include "game/stage/GameStageController.h"
#include "sales/SalesManager.h"

namespace Game {
namespace {

ValidationMode CurrentMode() {
    if (GameStageController::CurrentLevelType() == GameLevelType::Editor) return ValidationMode::LevelEditor;
    return Orvalib::GameConfig::buildConfig.DevBuild() ? ValidationMode::Dev : ValidationMode::Prod;
}

void ValidateTypes(const GameStageConfig& stage) {
    PVAssert::IsTrue(stage.World(), fmt::format("The stage {} has no world", stage.id));
    if (!stage.World()) return;
    OrderedSet<EntityType> missing;
    for (const auto [id, type] : stage.World()->initialState.layer.map)
        if (!EntityFactory::Current().ValidateType(type)) missing.Add(type);
    for (const EntityType type : missing)
        PVAssert::IsTrue(false, fmt::format("Entity type \"{}\" not found for: {}", type, stage.id));
}

// What the player has done in a garden is lost where a new one has no place for it: its land, or a mist that was
// lifted. A mist without its row would open for nothing, and a territory without its row would forget that it was
// revived.
void ValidateLand(const GameWorldState& garden) {
    using App::AppManager;
    PVAssert::IsFalse(garden.terrain.models.empty(), "The garden has no land");
    OrderedSet<Cell> land;
    for (const CellTerrainModel& cell : garden.terrain.models) land.Add(cell.position);
    OrderedSet<std::string> mists;
    for (const auto [id, mist] : garden.entities.mist.map) {
        mists.Add(mist.name);
        PVAssert::IsTrue(AppManager::fogOfWar->TryGetTerritory(mist.name), "There is no row for the mist " + mist.name);
        const IsometricTransform* heart = garden.entities.position.GetState(id);
        const bool lies = heart && std::ranges::all_of(mist.influence, [&](Cell offset) {
                              return land.Contains(heart->GetCell() + offset);
                          });
        PVAssert::IsTrue(lies, "There is no land under the mist " + mist.name);
    }
    for (const std::string& name : AppManager::fogOfWar->GetMistNames())
        PVAssert::IsTrue(mists.Contains(name), "The garden lacks the mist " + name);
    for (const auto [id, type] : garden.layer.map) {
        const EntityDescription* key = EntityFactory::Current().GetEntityDescription(type);
        if (!key || key->territoryKey.empty()) continue;
        PVAssert::IsTrue(AppManager::territories->GetTerritories().Contains(key->territoryKey),
                         "There is no row for the territory " + key->territoryKey);
    }
}

// Without its row, the days that a player has paid for would pass and give nothing.
void ValidateSubscriptions(const App::SubscriptionsManager& subscriptions) {
    for (const std::string& name : subscriptions.GetAllSubscriptions())
        PVAssert::IsTrue(subscriptions.TryGetSubscriptionConfig(name), "There is no row for the subscription " + name);
}

void ValidateLevelProducts() {
    for (const GameLevelConfig* level : App::ResourcesProvider::LevelFactory->GetLevels())
        for (const std::string& id : level->timeLevelConfig.productIds) {
            const App::MarketProduct* product = App::AppManager::purchaseManager->TryGetProduct(id);
            const std::string named = fmt::format("{}: Product with id:{}", level->id, id);
            PVAssert::IsTrue(product, named + " doesn't exist");
            PVAssert::IsTrue(!product || product->isLevelProduct, named + " has false value in 'isLevelProduct' bool");
        }
}

void AssertEssentials() {
    using namespace App;
    for (const std::string& currency : CurrencyType::BuiltInCurrencies)
        PVAssert::IsTrue(AppManager::currency->HasStorage(currency), "There is no currency " + currency);
    // The code creates these types itself, so no check of the tables would miss them.
    for (const EntityType type : {OrbType::Standard, OrbType::Reward, TechEntities::Mist, TechEntities::HealPower})
        PVAssert::IsTrue(EntityFactory::Current().ValidateType(type), fmt::format("There is no entity type {}", type));
    const GameStageConfig& garden = ResourcesProvider::LevelFactory->Garden();
    ValidateTypes(garden);
    if (garden.World()) ValidateLand(garden.World()->initialState);
    ValidateSubscriptions(*AppManager::subscriptions);
    for (const EventLocationConfig* location : ResourcesProvider::LevelFactory->GetEventLocations())
        ValidateTypes(*location);
}

}  // namespace

void Validator::ValidateConfigs() {
    using namespace App;
    Run({{ValidationMode::Play, [] { ResourcesProvider::EntityFactory->Validate(); }},
         {ValidationMode::Play, [] { AppManager::purchaseManager->Validate(); }},
         {ValidationMode::Play, [] { ResourcesProvider::LevelFactory->Validate(); }},
         {ValidationMode::Play, ValidateLevelProducts},
         {ValidationMode::Play, [] { AppManager::dailyRewardsManager->Validate(); }},
         {ValidationMode::Play, [] { AppManager::sales->Validate(); }},
         {ValidationMode::Dev, [] { AppManager::features->Validate(); }}},
        CurrentMode());
}

void Validator::ValidateEssentials() { Run({{ValidationMode::Any, AssertEssentials}}, CurrentMode()); }

void Validator::ValidateStage() {
    Run({{ValidationMode::Any, [] { GameStageController::current->Validate(); }}}, CurrentMode());
}

void Validator::Run(const std::vector<Check>& checks, ValidationMode current) {
    PVAssert::SetExceptionLevel(PVAssert::ExceptionLevel::logs);
    for (const Check& check : checks)
        if (static_cast<int>(check.mode) & static_cast<int>(current)) Guard(check.validate);
    const std::vector<std::string> logs = PVAssert::TakeLogs();
    if (!logs.empty()) LogError("Validation errors: {}\n{}", logs.size(), fmt::join(logs, "\n"));
}

}  // namespace Game
