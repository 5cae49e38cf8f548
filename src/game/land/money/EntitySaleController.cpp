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

namespace {

void LeaveBehind(EntityPack held, Cell cell) {
    if (!held.empty()) EntityCreator{.position = cell, .useOrbForLefts = true}.Spawn(std::move(held));
}

}  // namespace

WORLD_CONTROLLER(EntitySaleController)

void EntitySaleController::Prepare() { locks.AddDependencies(manager->LocksAgainst(EntityUse::Sell)); }

void EntitySaleController::UpdateProperties(Sellable& sellable, const EntityDescription& description) {
    sellable.price = description.sellPrice;
    sellable.allowLast = description.restPlaceBedsCount == 0;
}

void EntitySaleController::Sell(GameEntity& entity) {
    const Sellable* sellable = GetItem(entity);
    if (!IsActive() || !sellable || locks.IsLocked(entity)) return;
    if (!sellable->allowLast && fieldController->GetEntitiesCount(entity.ChainType()) <= 1)
        return LastOneKeptEvent.Raise(entity);

    EntityPack held = manager->storehouseController->TakeGathered(entity);
    PayFor(entity, sellable->price);
    SpillExcess(entity.description.sellPrice.currency, entity.GetCell());
    LeaveBehind(std::move(held), entity.GetCell());
    StageUtils::SaveWorldAlways();
    SellEvent.Raise(entity.Type());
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
    if (entity.destroyed || locks.IsLocked(entity)) return;
    EntityPack held = manager->storehouseController->TakeGathered(entity);
    entity.RemoveWithAnimation();
    LeaveBehind(std::move(held), entity.GetCell());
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
