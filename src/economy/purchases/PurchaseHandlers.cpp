#include "economy/purchases/PurchaseHandlers.h"

#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "framework/localization/Loc.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameManager.h"
#include "game/data/EntityDescription.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/land/MistController.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"

using namespace Game;

namespace App {
namespace {

void SpawnOnBoard(const MarketProduct& product, const EntityTypeList& types) {
    const Entities spawned = GameManager::current->Get<EntitySpawnController>()->Spawn(types);
    const std::string name = product.keeperNameLocKey.empty() ? "" : Orvalib::Loc::Str(product.keeperNameLocKey);
    const auto keeper = std::ranges::find(spawned, EntityCategory::Creature,
                                          [](const GameEntity* entity) { return entity->description.category; });
    if (!name.empty() && keeper != spawned.end())
        GameManager::current->Get<EntityMetaDataController>()->ApplyName(**keeper, name);
}

void SpawnInOrb(const MarketProduct& product, const EntityTypeList& types) {
    LogInfo("Product {} in orb", product.Id());
    const EntityType orbType = product.orbType ? product.orbType : OrbType::StarterPack;
    if (!GameManager::current->Get<EntitySpawnController>()->SpawnInOrb(types, orbType))
        AppManager::profile->AddRewardEntities(types, ProfileManager::RewardSource::LevelExtra);
}

void SpawnEntitiesPurchaseHandler(const MarketProduct& product) {
    if (product.entities.IsEmpty()) return;
    const EntityTypeList types = product.entities.ToPlainList();
    if (!GameStageController::IsWorldActive() || !(StageUtils::IsGarden() || product.isLevelProduct))
        AppManager::profile->AddRewardEntities(types, ProfileManager::RewardSource::LevelExtra);
    else if (product.inOrb) SpawnInOrb(product, types);
    else SpawnOnBoard(product, types);
}

void AddResourcesPurchaseHandler(const MarketProduct& product) {
    AppManager::currency->AddResources(product.resources, product.Id(), StorageUpdateReason::purchase);
}

void OpenTerritoriesPurchaseHandler(const MarketProduct& product) {
    for (const std::string& mist : product.territories) GameManager::current->mistController->OpenTerritory(mist);
}

void BattlePassPremiumPurchaseHandler(const MarketProduct& product) {
    if (product.battlePassPremium.empty()) return;
    AppManager::purchaseManager->BattlePassPremiumEvent.Raise(product.battlePassPremium);
}

void SubscriptionPurchaseHandler(const MarketProduct& product) {
    if (product.isSubscription) AppManager::subscriptions->OnSubscriptionBought(product.Id(), product.subscription);
}

}  // namespace

// The player has paid, so a handler that fails must not cost them the rest.
void PurchaseHandlers::Apply(const MarketProduct& product) {
    for (const auto handler :
         {AddResourcesPurchaseHandler, SpawnEntitiesPurchaseHandler, OpenTerritoriesPurchaseHandler,
          BattlePassPremiumPurchaseHandler, SubscriptionPurchaseHandler})
        Guard([&] { handler(product); });
}

bool PurchaseHandlers::CanApply(const MarketProduct& product) {
    return GameStageController::IsWorldActive() && (StageUtils::IsGarden() || product.territories.empty()) &&
           IsKnown(product.entities) && !AppManager::purchaseManager->MustWaitEvent.Invoke(product, true);
}

}  // namespace App
