#include "hints/InteractionTracker.h"

#include "app/AppManager.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/jobs/EngineeringController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/HealItemController.h"
#include "game/land/MistController.h"
#include "game/land/TerrainController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "game/player/CurrencyManager.h"
#include "game/views/marks/ArrowPointersController.h"

using namespace Game;

namespace App {
namespace {

EntityChainId ChainOf(EntityType type) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    return description ? description->chainType : EntityChainId();
}

}  // namespace

void TrackerStatistics::RegisterInteraction(EntityType type) {
    ++interactionCount;
    ++typeCountMap[type];
    if (const EntityChainId chain = ChainOf(type)) ++chainCountMap[chain];
}

float TrackerStatistics::GetInteractionsCount(CountMode mode, EntityType type) const {
    if (mode == CountMode::Global) return static_cast<float>(interactionCount);
    const int* count = mode == CountMode::ByType ? typeCountMap.Find(type) : chainCountMap.Find(ChainOf(type));
    return count ? static_cast<float>(*count) : 0;
}

void InteractionTracker::Subscribe(GameManager& world) {
    const auto refresh = [this](auto&...) { RuleCountersChanged.Raise(); };
    switch (interactionType) {
    case InteractionTypes::Merge:
        Follow(world, *world.mergeController, world.GetLocks<GameFieldContentController, RestController>());
        subscriptions += world.mergeController->MergeEvent.Subscribe([this](const MergeResultInfo& merge) {
            OnInteraction(merge.fromEntityDescription.entityType, merge.usedCount);
        });
        break;
    case InteractionTypes::Tap:
        Follow(world, *world.Get<CurrencyController>(), {});
        subscriptions += world.Get<CurrencyController>()->TapEvent.Subscribe(
            [this](GameEntity& pile) { OnInteraction(pile.Type()); });
        break;
    case InteractionTypes::Harvest:
        Follow(world, *world.Get<HarvestableController>(), world.GetLocks<TerritoryKeyController>());
        subscriptions += world.harvestController->HarvestSuccessEvent.Subscribe(
            [this](GameEntity&, GameEntity& target, JobTrigger) { OnInteraction(target.Type()); });
        subscriptions += world.staminaController->AwakenCountUpdateEvent.Subscribe(refresh);
        break;
    case InteractionTypes::Build:
        Follow(world, *world.Get<ConstructableController>(), {});
        subscriptions += world.Get<ConstructableController>()->ConstructionCompleteEvent.Subscribe(
            [this](GameEntity& site, const EntityTypeList&) { OnInteraction(site.Type()); });
        break;
    case InteractionTypes::HealSourceTap:
        Follow(world, *world.Get<HealItemController>(), {});
        subscriptions += world.Get<HealItemController>()->ItemTapEvent.Subscribe(
            [this](HealSource& source) { OnInteraction(source.entity->Type()); });
        subscriptions += world.Get<LayerInteractionController>()->ItemRemovedEvent.Subscribe(refresh);
        break;
    default: break;
    }
}

template <class System>
void InteractionTracker::Follow(GameManager& world, System& system, const std::vector<IEntityLock*>& locks) {
    dependencies.AddDependency(world.arrowsController, [&world](GameEntity& entity, IEntityLock&) {
        return !world.arrowsController->TryGetResponsibleObject<Tooltip>(entity);
    });
    dependencies.AddDependencies(world.GetLocks<MistController, TerrainController, StorehouseController>());
    dependencies.AddDependencies(locks);

    subscriptions += dependencies.OnLocked.Subscribe([this](GameEntity& entity, auto&) { OnItemRemoved(entity); });
    subscriptions += dependencies.OnUnlocked.Subscribe([this, &system](GameEntity& entity, auto&) {
        if (system.HasItem(entity)) OnItemAdded(entity);
    });
    subscriptions += system.ItemAddedEvent.Subscribe([this](auto& item) { OnItemAdded(*item.entity); });
    subscriptions += system.ItemRemovedEvent.Subscribe([this](auto& item) { OnItemRemoved(*item.entity); });
    system.ForEach([this](auto& item) { OnItemAdded(*item.entity); });
}

void InteractionTracker::Unsubscribe() {
    subscriptions.Clear();
    dependencies.Dispose();
    trackables.Clear();
    amounts.Clear();
    for (auto [rule, types] : fittingTargets) types.clear();
}

void InteractionTracker::OnItemAdded(const GameEntity& entity) {
    if (entity.destroyed || dependencies.IsLocked(entity) || trackables.Contains(&entity)) return;
    trackables.Add(&entity);
    ++amounts[entity.Type()];
    UpdateFitting(entity.Type());
}

void InteractionTracker::OnItemRemoved(const GameEntity& entity) {
    if (!trackables.Remove(&entity)) return;
    --amounts[entity.Type()];
    UpdateFitting(entity.Type());
}

void InteractionTracker::UpdateFitting(EntityType type) {
    for (auto [rule, types] : fittingTargets) {
        const bool fits = rule->Check(amounts[type], type);
        if (fits == (std::ranges::count(types, type) > 0)) continue;
        if (fits) types.push_back(type);
        else std::erase(types, type);
        RuleCountersChanged.Raise();
    }
}

// A merge of three does not follow a hint to merge five.
void InteractionTracker::OnInteraction(EntityType type, int usedCount) {
    statistics.RegisterInteraction(type);
    for (const auto [rule, types] : fittingTargets)
        if (rule->Check(usedCount, type)) InteractionHappens.Raise(*rule, type);
        else if (rule->IsFittingEntityType(type)) RuleCountersChanged.Raise();
}

// A player who merges keepers in fives only can do nothing with three eggs, and a full purse takes no money.
bool InteractionTracker::IsPossible(EntityType type) const {
    if (interactionType == InteractionTypes::Tap) {
        const std::string& currency = EntityFactory::Current().GetEntityDescription(type)->currencySourceType;
        return AppManager::currency->GetStorage(currency).Read().AmountToFillUp() > 0;
    }
    if (interactionType != InteractionTypes::Merge) return true;
    const MergeRules* inForce = GameManager::current->mergeController->TryGetMergeRules(type);
    return inForce && inForce->CanBeMerged(*amounts.Find(type));
}

EntityTypeList InteractionTracker::TryGetAllowedEntityTypes(const InteractionRule& rule) const {
    const EntityTypeList* fitting = fittingTargets.Find(&rule);
    EntityTypeList allowed = fitting ? *fitting : EntityTypeList();
    std::erase_if(allowed, [&](EntityType type) {
        return !IsPossible(type) || !rule.CheckInteractionCount(statistics.GetInteractionsCount(rule.countMode, type));
    });
    return allowed;
}

}  // namespace App
