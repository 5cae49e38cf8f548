/*
 * Lets keepers work on a target for a time and then moves one pack from the target's source into
 * the keeper's own storage. HarvestableController ties each target to a source when it is added.
 * HarvestController's Job waits out the duration, and TakePack then extracts, charges stamina,
 * announces the harvest and stores the pack, in that order. Limits set by scenarios are consulted
 * only for jobs that keepers choose by themselves.
 */
#include "game/keepers/jobs/HarvestController.h"

#include "analytics/game/AEvent.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"
#include "game/data/TextHash.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {

WORLD_CONTROLLER(HarvestableController)
WORLD_CONTROLLER(HarvestController, harvestController)

bool HarvestLimit::Check(const IEntitySource::Counts& counts) const {
    // Each filter has its own sum, so one type can count towards several. With a maximum of 5,
    // counts of 3 and 2 for matching types refuse the harvest, while 3 and 1 allow it. A maximum
    // of 0 always refuses, and no filters at all always allow.
    for (const auto [text, maximum] : limitedEntities) {
        const EntityFilter filter = EntityFilter::Create(text);
        int sum = 0;
        for (const auto [type, count] : counts)
            if (filter.CheckEntityType(type)) sum += count;
        if (sum >= maximum) return false;
    }
    return true;
}

// ---- What is harvested ----

void HarvestableController::UpdateProperties(Harvestable& item, const EntityDescription& description) {
    item.maxWorkers = description.harvestableMaxHarvesters;
    item.harvestDistance = description.harvestableExtractionJob;
}

void HarvestableController::OnItemAdded(Harvestable& item) {
    const EntityDescription& description = item.entity->description;
    // The source is looked up when this is called, so it can be set before `item.source` is. It
    // refers to the item itself, which must therefore stay at its address.
    item.goodsLeft = [&item] { return item.source->Amount(); };
    if (!description.harvestableFormula) {
        item.source = &manager->storehouseController->GetSource(*item.entity, TextHash(description.harvestableStorage));
        return;
    }
    // The first target of a type creates the source and later ones reuse it. The items hold plain
    // pointers, so the map's entries must outlive them.
    std::unique_ptr<InfiniteEntitySource>& endless = endlessSources[description.entityType];
    if (!endless) endless = std::make_unique<InfiniteEntitySource>(*description.harvestableFormula);
    item.source = endless.get();
}

IEntitySource* HarvestableController::TryGetEntitySource(const GameEntity& entity) const {
    const Harvestable* item = GetItem(entity);
    return item ? item->source : nullptr;
}

std::optional<EntityPack> HarvestableController::TryExtract(const GameEntity& entity) const {
    IEntitySource* source = TryGetEntitySource(entity);
    return source ? source->TryExtract() : std::nullopt;
}

// ---- The job ----

HarvestController::HarvestController()
    : BaseTargetJobController({.success = App::AEvent::harvestComplete, .abort = App::AEvent::harvestAborted}) {}

void HarvestController::UpdateProperties(Harvester& item, const EntityDescription& description) {
    // At least 1, because Job divides by it.
    item.harvestSpeed = std::max(description.harvesterHarvestSpeed, 1);
    item.staminaConsumption = description.harvesterStaminaConsumption;
    item.storageHash = TextHash(description.harvesterStorage);
}

GameSystem<Harvestable>& HarvestController::Targets() const { return *manager->Get<HarvestableController>(); }

bool HarvestController::IsEntityHarvesting(const GameEntity& keeper) const {
    const Harvester* harvester = GetItem(keeper);
    return harvester && harvester->harvesting;
}

bool HarvestController::MayKeepersCome() const {
    if (NumItems() > 0) return true;
    // With no harvester present, a single entity of a type from the `isDragon` chains is enough.
    const auto kinds = EntityFactory::Current().chains.GetChains(&GameEntityChain::isDragon);
    return std::ranges::any_of(kinds, [this](const auto* kind) { return layer->HasEntities(kind->type); });
}

bool HarvestController::ValidateTask(const Harvestable& target, JobTrigger trigger) const {
    // Other triggers, such as a player's drag, are never held back by limits. Without limits the
    // board need not be counted.
    return trigger != JobTrigger::freeBehaviour || harvestLimits.IsEmpty() || IsLegitToHarvest(target);
}

bool HarvestController::IsLegitToHarvest(const Harvestable& target) const {
    const auto isUnlocked = [this](const GameEntity* entity) { return !fieldController->IsEntityLocked(*entity); };
    IEntitySource::Counts onBoard = target.source->GetEntitiesAmount();
    for (auto [type, count] : onBoard)
        count = static_cast<int>(std::ranges::count_if(layer->GetEntities(type), isUnlocked));
    // The limits of all scenarios hold together: one that is reached is enough to refuse.
    for (const auto [scenario, limit] : harvestLimits)
        if (!limit.Check(onBoard)) return false;
    return true;
}

Routine HarvestController::Job(HarvestTask* task) {
    Harvester& harvester = *GetItem(*task->worker);
    // A distance of 60 at speed 2 takes 30 seconds, or 10 with a multiplier of 3. It is worked out
    // once, so a later change of the multiplier does not affect a harvest under way.
    const float duration = static_cast<float>(task->target->Get<Harvestable>()->harvestDistance) /
                           (harvestTimeMultiplier * static_cast<float>(harvester.harvestSpeed));
    // Set before the event, so that listeners already find the keeper harvesting.
    harvester.harvesting = true;
    HarvestAnimationStartEvent.Raise(*task->target);

    for (float elapsed = 0; elapsed < duration; elapsed += App::GameTime::DeltaTime()) {
        task->progress = elapsed / duration;
        co_await GameYield::Next();
    }
    // A task that was stopped must not take a pack from the source.
    if (!task->stopped) TakePack(*task);
}

void HarvestController::TakePack(HarvestTask& task) {
    const Harvester& harvester = *GetItem(*task.worker);
    // A listener may lock the target and so stop the task, as the last harvest on a landmark does: it has succeeded.
    task.success = true;
    std::optional<EntityPack> pack = manager->Get<HarvestableController>()->TryExtract(*task.target);
    // Another keeper may have emptied the source meanwhile. The task still counts as a success,
    // but costs no stamina and raises no event.
    if (!pack) return;
    // A copy for the report on the task, because the pack itself is moved into the storage below.
    task.harvested = *pack;
    manager->staminaController->DecreaseStamina(*task.worker, harvester.staminaConsumption);
    HarvestSuccessEvent.Raise(*task.worker, *task.target, task.trigger);
    manager->storehouseController->TryAdd(*task.worker, harvester.storageHash, std::move(*pack));
}

// Also reached by tasks that ended before Job set the flag, for which this changes nothing.
void HarvestController::OnJobEnd(HarvestTask& task) { task.worker->Get<Harvester>()->harvesting = false; }

}  // namespace Game
