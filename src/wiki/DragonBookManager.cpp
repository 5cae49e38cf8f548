#include "wiki/DragonBookManager.h"

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/market/MarketManager.h"
#include "framework/utils/TextOrder.h"
#include "game/actions/GameEventHandler.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "game/land/LifeForceController.h"
#include "game/land/TerrainController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "game/stage/GameStageController.h"
#include "wiki/KnownEntitiesController.h"

using namespace Game;

namespace App {
namespace {

void CountMergeClicks(GameEventHandler& handler) {
    handler.On(AppManager::dragonBookManager->MergeClickEvent,
               [&handler](EntityType type) { handler.CountIf(type == EntityType(handler.filter)); });
}

const GameActionSources sources{{GameEvent::dragon_book_button, CountMergeClicks}};

}  // namespace

APP_MODULE(DragonBookManager, dragonBookManager, resourceProvider, knownEntitiesController)

Routine DragonBookManager::Init() {
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](GameStageController& stage) {
        if (stage.LevelType() == GameLevelType::Garden) FollowGarden(*stage.gameManager);
    });
    untilDestroyed +=
        GameStageController::WorldExitEvent.Subscribe([this](GameStageController&) { whileInGarden.Clear(); });
    isInitialized = true;
    co_return;
}

// ---- Following the garden ----

void DragonBookManager::FollowGarden(GameManager& garden) {
    whileInGarden.Clear();
    dragonChainsMap.Clear();
    for (const GameEntityChain* chain : EntityFactory::Current().chains.GetChains(&GameEntityChain::isDragon)) {
        const bool unknown = AppManager::knownEntitiesController->GetChainProgress(chain->type) == 0;
        dragonChainsMap[chain->type] = std::make_shared<DragonChainInfo>(*chain, unknown);
    }

    const auto add = [this, &garden](GameEntity& entity, auto&...) { OnEntityCreated(garden, entity); };
    const auto remove = [this](GameEntity& entity, auto&...) { OnEntityRemoved(entity); };
    for (GameEntity* entity : garden.contentLayer->GetEntities())
        if (!garden.gameFieldController->IsEntityLocked(*entity)) add(*entity);
    UpdateNotifications();

    whileInGarden += garden.contentLayer->EntityCreatedEvent.Subscribe(add);
    whileInGarden += garden.gameFieldController->EntityUnlockedEvent.Subscribe(add);
    whileInGarden += garden.contentLayer->EntityRemovedEvent.Subscribe(remove);
    // An egg in an orb cannot merge, so it is not in the book.
    whileInGarden += garden.storehouseController->OnLocked.Subscribe(remove);
    whileInGarden += garden.storehouseController->OnUnlocked.Subscribe(add);
    whileInGarden += AppManager::settingsManager->SettingsDialogClosedEvent.Subscribe([this] {
        for (const auto [id, chain] : dragonChainsMap) chain->UpdateAllDragonInfo();
        UpdateNotifications();
    });
}

void DragonBookManager::OnEntityCreated(GameManager& garden, GameEntity& entity) {
    const auto* chain = dragonChainsMap.Find(entity.ChainType());
    if (!chain || entity.destroyed) return;
    if (garden.Get<TerrainController>()->IsEntityBusy(entity) || garden.storehouseController->IsEntityBusy(entity))
        return;
    (*chain)->AddEntity(entity);
    UpdateNotifications();
}

void DragonBookManager::OnEntityRemoved(GameEntity& entity) {
    const auto* chain = dragonChainsMap.Find(entity.ChainType());
    if (!chain) return;
    (*chain)->RemoveEntity(entity);
    UpdateNotifications();
}

void DragonBookManager::UpdateNotifications() {
    int count = 0;
    for (const auto [id, chain] : dragonChainsMap) count += chain->RestrictedMergeAvailable();
    notifier.SetCount(count);
}

int DragonBookManager::GetBestMergeCount(EntityType type) const {
    for (const auto [id, chain] : dragonChainsMap)
        if (const auto* entry = chain->dragonsMap.Find(type)) return entry->mergeable ? entry->restrictedMergeCount : 0;
    return 0;
}

// ---- The open book ----

DragonBookData DragonBookManager::GetData(GameEntity* navigateTo) {
    DragonBookData data{.totalPower = GameManager::current->Get<LifeForceController>()->TotalForce(),
                        .selectedEntity = navigateTo};
    for (const auto [id, chain] : dragonChainsMap) {
        chain->eggAvailableInMarket = AppManager::marketManager->IsAvailable(chain->EggType());
        data.items.push_back(chain);
    }
    std::ranges::sort(data.items, {}, [](const std::shared_ptr<DragonChainInfo>& item) {
        return std::pair(item->Unknown(), Orvalib::InvariantSortKey(item->chain.type.ToString()));
    });
    return data;
}

void DragonBookManager::Merge(const DragonCardItem& item) {
    if (!item.entity || item.entity->destroyed) return;
    MergeClickEvent.Raise(item.entity->Type());
    MergeController& merges = *GameManager::current->mergeController;
    merges.StartRoutine(
        merges.MergeAny(item.entity, item.mergeCount, &AnimationsConfig::Current().dragonBookMergeAnimation));
}

void DragonBookManager::BuyEgg(EntityType type) {
    AppManager::marketManager->ShowMarket(
        {.tabs = MarketTabId::Eggs | MarketTabId::Gems, .tab = MarketTabId::Eggs, .scrollTo = type});
}

}  // namespace App
