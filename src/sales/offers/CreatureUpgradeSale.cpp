#include "sales/offers/CreatureUpgradeSale.h"

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/Delivery.h"
#include "engine/core/ScopeExit.h"
#include "framework/collections/ListExtender.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "sales/offers/Offers.h"
#include "wiki/DragonBookManager.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

constexpr int highestLevel = 6, mostChoicesPerSession = 2;
constexpr std::string_view ProductCommonPrefix = "creature_upgrade_common",
                           ProductPremiumPrefix = "creature_upgrade_premium";

const EntityDescription* DescriptionOf(EntityType type) { return EntityFactory::Current().GetEntityDescription(type); }

// No type at the end of the chain.
EntityType NextAgeOf(EntityType type) {
    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(type);
    if (!chain) return {};
    const int level = DescriptionOf(type)->level;
    const EntityType next = chain->GetTypeByLevel(level + 1);
    return next && DescriptionOf(next)->level > level ? next : EntityType();
}

bool IsMergeAvailable(EntityType type) {
    const int count = AppManager::dragonBookManager->GetBestMergeCount(type);
    return AppManager::settingsManager->TryGetBoolSettingValue(SettingType::PreferMergeFive) ? count == 5 : count > 0;
}

// One that is awake if there is any, and never one that is being merged, or in a bubble that would give it once more.
GameEntity* FindKeeperToUpgrade(GameManager& world, EntityType type) {
    Entities keepers = world.contentLayer->GetEntities(type);
    std::erase_if(keepers, [&](const GameEntity* keeper) {
        return world.mergeController->IsEntityBusy(*keeper) || world.storehouseController->IsEntityBusy(*keeper);
    });
    return MinSelf(keepers, [&](const GameEntity* keeper) { return world.restController->IsInRestPlace(*keeper); });
}

// Its price depends on the keeper's kind and level.
std::string ProductFor(EntityType type) {
    const EntityDescription* keeper = DescriptionOf(type);
    if (!keeper) return {};
    return fmt::format("{}_{}", IsPremiumKeeper(*keeper) ? ProductPremiumPrefix : ProductCommonPrefix, keeper->level);
}

class SaleTriggerCreatureUpgradeCondition final : public SaleTriggerOnceCondition {
public:
    // The low-key form also chooses among all keepers of the board, whenever anything is created.
    explicit SaleTriggerCreatureUpgradeCondition(bool isLowKey)
        : SaleTriggerOnceCondition("a keeper was chosen to grow"), isLowKey(isLowKey) {}

private:
    CreatureUpgradeSale& Owner() const { return dynamic_cast<CreatureUpgradeSale&>(*context.sale); }

    void OnStart() override {
        whileStarted += context.Manager->mergeController->MergeEvent.Subscribe([this](const MergeResultInfo& merge) {
            EntityTypeList dropped;
            for (const auto [type, count] : merge.drop) dropped.push_back(type);
            Choose(merge.fromEntityDescription.entityType, dropped);
        });
        if (!isLowKey) return;
        whileStarted += context.Manager->contentLayer->EntityCreatedEvent.Subscribe(
            [this](const GameEntity& entity) { Choose(entity.Type(), KeepersOnBoard()); });
    }

    // Each type as often as it is there.
    EntityTypeList KeepersOnBoard() const {
        EntityTypeList pool;
        for (const EntityDescription* keeper : EntityFactory::Current().GetAllKeepers())
            if (keeper->level <= highestLevel)
                pool.insert(pool.end(), context.Manager->contentLayer->EntitiesCount(keeper->entityType),
                            keeper->entityType);
        return pool;
    }

    void Choose(EntityType cause, const EntityTypeList& pool) {
        CreatureUpgradeSale& sale = Owner();
        if (!sale.IsActive()) isComplete |= sale.TryChooseTarget(pool, true);
        else if (cause == sale.State().targetEntityType) sale.Retarget(pool);
    }

    // The chosen keeper may have been merged or sold while it waited for the scheduler.
    bool TriggerCondition() override {
        return SaleTriggerOnceCondition::TriggerCondition() && Owner().IsTargetOnBoard();
    }

    const bool isLowKey;
};

}  // namespace

bool IsPremiumKeeper(const EntityDescription& description) {
    const EntityType basket = EntityFactory::BasketOfKeeper(description.entityType);
    const ProductSet* eggs = AppManager::marketManager->TryGetProductSet(ProductSet::EGGS);
    return basket && eggs && std::ranges::any_of(eggs->products, [&](const MarketProduct* product) {
               return product->entities.Contains(basket);
           });
}

EntityType CreatureUpgradeSale::GetNextKeeperType(EntityType oldKeeperType) {
    if (const EntityType next = NextAgeOf(oldKeeperType)) return next;
    throw std::invalid_argument(fmt::format("Can't upgrade keeper {} due its level", oldKeeperType));
}

// ---- The target ----

bool CreatureUpgradeSale::Qualifies(EntityType type) const {
    const EntityDescription* keeper = DescriptionOf(type);
    if (!keeper || keeper->category != EntityCategory::Creature || EntityFactory::Current().IsEgg(*keeper))
        return false;
    if (keeper->level > highestLevel || !NextAgeOf(type)) return false;
    if (GetOrDefault(targetEntityTypesPerSession, type) >= mostChoicesPerSession) return false;
    return keeper->level == 4 || keeper->level == 6 || !IsMergeAvailable(type);
}

bool CreatureUpgradeSale::PassesDraw(const EntityDescription& keeper) const {
    const bool isFirst = !State().entityChainCache.Contains(keeper.chainType);
    LogInfo("[CU] Is first upgrade for chain {}: {}", keeper.chainType, isFirst ? "True" : "False");
    return XorShiftRandom::Next(0, 100) <
           (isFirst ? keeper.upgradeSaleFirstProbability : keeper.upgradeSaleProbability);
}

bool CreatureUpgradeSale::TryChooseTarget(const EntityTypeList& pool, bool draw) {
    EntityTypeList kept;
    for (const EntityType type : pool)
        if (Qualifies(type) && (!draw || PassesDraw(*DescriptionOf(type)))) kept.push_back(type);
    if (kept.empty()) return false;
    const EntityType target = Change().targetEntityType = GetRandomElement(kept);
    LogInfo("[CU] Creature upgrade was activated for {} {}th time per session", target,
            ++targetEntityTypesPerSession[target]);
    Change().entityChainCache.Add(DescriptionOf(target)->chainType);
    return true;
}

void CreatureUpgradeSale::Retarget(const EntityTypeList& pool) {
    if (isUpgrading) return;
    (TryChooseTarget(pool, false) ? productsUpdateRequired : deactivateRequired) = true;
}

bool CreatureUpgradeSale::IsTargetOnBoard() const {
    return context.Manager->contentLayer->EntitiesCount(State().targetEntityType) > 0;
}

void CreatureUpgradeSale::OnPlay() {
    // The game may have ended between a merge and the frame in which the product follows it.
    productsUpdateRequired =
        IsActive() && State().products.front().actualProductId != ProductFor(State().targetEntityType);
    GameManager& world = *context.Manager;
    whilePlaying +=
        world.contentLayer->EntityRemovedEvent.Subscribe([this](const GameEntity& entity) { OnEntityRemoved(entity); });
    whilePlaying += world.mergeController->MergeBeforeRemoveEvent.Subscribe([this](const auto& merge) {
        for (const GameEntity* used : merge.used)
            if (IsActive() && used->Type() == State().targetEntityType) nowMergingIds.Add(used->id);
    });
}

void CreatureUpgradeSale::OnEntityRemoved(const GameEntity& entity) {
    if (!IsActive() || isUpgrading || entity.Type() != State().targetEntityType) return;
    if (!nowMergingIds.Remove(entity.id) && !IsTargetOnBoard()) Deactivate(DeactivateCause::NotApplicable);
}

// ---- The goods ----

SaleProducts CreatureUpgradeSale::GenerateProducts() {
    GetNextKeeperType(State().targetEntityType);  // throws, so that no money is taken for a keeper that cannot grow
    return {{ProductFor(State().targetEntityType)}};
}

bool CreatureUpgradeSale::CanDeliver(const SaleOrder& order) const { return bool(NextAgeOf(order.targetEntityType)); }

// The store gives no refund, so who has paid it gets the grown keeper even if the small one has gone meanwhile.
void CreatureUpgradeSale::ApplyReward(const SaleOrder& order) {
    DeliverThings(order.product.entities.ToPlainList(), OrbType::Standard);
    GameManager& world = *GameManager::current;
    const EntityType grown = GetNextKeeperType(order.targetEntityType);
    GameEntity* keeper = FindKeeperToUpgrade(world, order.targetEntityType);
    MarketProduct& product = *AppManager::purchaseManager->TryGetProduct(order.product.actualProductId);
    if (!keeper && !product.price.IsRealMoney()) return AppManager::purchaseManager->RefundProduct(product);

    isUpgrading = true;
    const ScopeExit done([this] { isUpgrading = false; });
    const std::string name = keeper ? keeper->Get<GameEntityMetaData>()->name : "";
    if (keeper) {
        world.restController->Checkout(*keeper);
        keeper->Remove();
    }
    for (GameEntity* spawned : world.Get<EntitySpawnController>()->Spawn(grown))
        if (spawned->Type() == grown && !name.empty()) world.Get<EntityMetaDataController>()->ApplyName(*spawned, name);
}

void CreatureUpgradeSale::CheckProducts(SaleCheck& check) const {
    for (const std::string_view prefix : {ProductCommonPrefix, ProductPremiumPrefix})
        for (int level = 1; level <= highestLevel; ++level) check.HoldsNoThings(fmt::format("{}_{}", prefix, level));
}

std::unique_ptr<Sale> Offers::Upgrade(const SaleForm& form) { return std::make_unique<CreatureUpgradeSale>(form); }

SaleCondition When::KeeperWasMerged() { return std::make_unique<SaleTriggerCreatureUpgradeCondition>(false); }

SaleCondition When::KeeperWasMergedOrAnythingCreated() {
    return std::make_unique<SaleTriggerCreatureUpgradeCondition>(true);
}

}  // namespace App
