#include "game/land/money/EntitySaleController.h"

#include "app/AppManager.h"
#include "engine/core/Random.h"
#include "game/core/EntityCreator.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/player/CurrencyManager.h"

using namespace App;

namespace Game {

WORLD_CONTROLLER(EntitySaleController)

void EntitySaleController::UpdateProperties(Sellable& sellable, const EntityDescription& description) {
    sellable.price = description.sellPrice;
    sellable.allowLast = description.restPlaceBedsCount == 0;
}

void EntitySaleController::Sell(GameEntity& entity) {
    const Sellable* sellable = GetItem(entity);
    if (!IsActive() || !sellable || !MayGo(entity)) return;
    if (!sellable->allowLast && fieldController->GetEntitiesCount(entity.ChainType()) <= 1)
        return LastOneKeptEvent.Raise(entity);

    LeaveWhatItMade(entity);
    PayFor(entity, sellable->price);
    SpillExcess(entity.description.sellPrice.currency, entity.GetCell());
    StageUtils::SaveWorldAlways();
    SellEvent.Raise(entity.Type());
}

bool EntitySaleController::IsOffered(const GameEntity& entity) const {
    return entity.description.removable && !IsSellAndRemoveLocked(&entity);
}

bool EntitySaleController::MayGo(GameEntity& entity) {
    if (entity.destroyed || !IsOffered(entity) || !manager->Allows(EntityUse::Sell, entity)) return false;
    bool isNeeded = false;
    NeededEvent.Raise(entity, isNeeded);
    if (isNeeded) NeededOneKeptEvent.Raise(entity);
    return !isNeeded;
}

// In a bubble, for whoever sells things may do so to get room. For the same reason fruit that a plant bore when it was
// new goes with the plant; it lies before what has ripened since.
void EntitySaleController::LeaveWhatItMade(const GameEntity& entity) const {
    CurrencyController& money = *manager->Get<CurrencyController>();
    EntityPack made;
    const auto take = [&](IEntitySource& inside, int packsMade) {
        while (!inside.IsEmpty()) {
            const bool isFirstFruit = inside.Amount() > packsMade;
            for (const EntityPack pack = *inside.TryExtract(); const LazyEntity& item : pack)
                if (!money.TryCollect(item.type, entity.GetCell()) && !isFirstFruit) made.push_back(item);
        }
    };
    if (const Manufacture* makes = entity.Get<Manufacture>())
        for (const ManufactureProcess* process : makes->processList) take(*process->storage, process->productionCount);
    for (const auto [name, work] : entity.description.productionConfigs)
        take(manager->storehouseController->GetSource(entity, work.storageHash), std::numeric_limits<int>::max());
    EntityCreator{.position = entity.GetCell()}.SpawnOrb(made);
}

void EntitySaleController::PayFor(GameEntity& entity, const Price& price) {
    const CurrencyController& money = *manager->Get<CurrencyController>();
    const std::optional<int> remains = AppManager::currency->TrySellEntity(price, entity);
    entity.RemoveWithAnimation();
    if (remains.value_or(price.IntValue()) < 1) return;
    if (!remains) money.SpawnCurrencyInOrb(price.currency, price.IntValue(), OrbType::Standard, entity.GetCell());
    else money.LeaveOnBoard(price.currency, *remains, entity.GetCell());
}

// Gifts may have filled the purse beyond its limit.
void EntitySaleController::SpillExcess(const std::string& currency, Cell around) const {
    const int excess = AppManager::currency->GetRemains(currency, 0);
    if (excess < 1) return;
    const Cell cell = around + Cell{Random::Global().Range(-1, 2), Random::Global().Range(-1, 2), 0};
    if (manager->Get<CurrencyController>()->SpawnCurrencyInOrb(currency, excess, OrbType::Standard, cell))
        AppManager::currency->GetStorage(currency).Write()->SetAmount(AppManager::currency->GetAmount(currency) -
                                                                      excess);
}

void EntitySaleController::Remove(GameEntity& entity) {
    if (!MayGo(entity)) return;
    LeaveWhatItMade(entity);
    entity.RemoveWithAnimation();
    StageUtils::SaveWorldAlways();
    RemoveEvent.Raise(entity.Type());
}

void EntitySaleController::ChangePrice(const GameEntity& entity, Price price) const {
    if (Sellable* sellable = GetItem(entity)) sellable->price = std::move(price);
}

void EntitySaleController::SetSellAndRemoveLockedEntities(const EntityTypeList& types) {
    for (const EntityType type : types) SetSellAndRemoveLock(type, true);
}

void EntitySaleController::SetSellAndRemoveLock(EntityType type, bool locked) {
    if (locked) sellAndRemoveLockedItems.Add(type);
    else sellAndRemoveLockedItems.Remove(type);
    SellAndRemoveLockEvent.Raise(type);
}

}  // namespace Game
