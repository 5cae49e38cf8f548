#include "game/views/marks/ArrowPointersController.h"

#include <limits>

#include "analytics/game/PVAnalyticsEvent.h"
#include "framework/utils/EnumTools.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/quests/GameQuestController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/touch/UserInteractionController.h"
#include "game/views/marks/MergeMoves.h"

using Orvalib::EnumTools::NameOf;

namespace Game {
namespace {

// A quest for taps counts them also where they do nothing else.
bool IsTapCounted(const GameEntity& thing) {
    const GameQuestController* quests = GameQuestController::Current();
    return quests && std::ranges::any_of(quests->GetActiveQuests(), [&thing](const GameQuest* quest) {
               return quest->Action() == GameEvent::tap && !quest->IsComplete() &&
                      quest->CreateFilter().CheckEntity(thing);
           });
}

}  // namespace

WORLD_CONTROLLER(ArrowPointersController, arrowsController)

int ArrowJob::Room() const {
    return task.maxEntities > 0 ? task.maxEntities - arrows.Count() : std::numeric_limits<int>::max();
}

void ArrowPointersController::Prepare() {
    EffectsController::Prepare();
    for (auto* event : {&layer->EntityCreatedEvent, &fieldController->EntityUnlockedEvent})
        untilDisposed += event->Subscribe([this](GameEntity& entity) {
            const auto job = std::ranges::find_if(jobs, [&](const ArrowJob& each) { return Accepts(each, entity); });
            if (job != jobs.end() && job->Room() > 0) ShowJobArrow(*job, entity);
        });
    untilDisposed += layer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) {
        for (ArrowJob& job : jobs) Hide(job.arrows, entity);
        Hide(singleArrows, entity);
    });
}

int ArrowPointersController::GetMaxEntitiesForTooltipArrows(GameArrowType arrowType) {
    using enum GameArrowType;
    return arrowType == merge3 ? 3 : arrowType == merge || arrowType == merge5 ? 5 : 1;
}

void ArrowPointersController::ShowArrows(EntityType type, GameArrowType arrowType, ArrowSource source) {
    ShowArrows({arrowType, EntityFilter(type, false), false, 0, GetMaxEntitiesForTooltipArrows(arrowType)}, source);
}

void ArrowPointersController::ShowArrows(const Entities& things, GameArrowType arrowType, float seconds,
                                         ArrowSource source) {
    ShowArrows({.type = arrowType, .duration = seconds}, source);
    for (GameEntity* thing : things) ShowJobArrow(jobs.back(), *thing);
}

void ArrowPointersController::ShowArrows(ArrowTask task, ArrowSource source) {
    HideArrows(task.type, source.owner);
    ArrowJob& job = jobs.emplace_back(std::move(task), source);
    job.routine = StartRoutine(RunJob(&job));
}

Routine ArrowPointersController::RunJob(ArrowJob* job) {
    if (job->task.delay > 0) co_await GameYield::WaitFor(job->task.delay);
    job->since = clocks.engine.value;
    Entities candidates = layer->GetEntities([&](const GameEntity& entity) { return Accepts(*job, entity); });

    const auto isInVain = [&](const GameEntity* thing) { return IsInVain(*thing, job->task.type); };
    if (!std::ranges::all_of(candidates, isInVain)) std::erase_if(candidates, isInVain);

    // Things that appeared during the delay have their arrows already.
    if (std::ssize(candidates) > job->Room()) candidates = FindEasiestGroup(candidates, job->Room());
    for (GameEntity* entity : candidates) ShowJobArrow(*job, *entity);

    if (job->task.duration <= 0) co_return;
    co_await GameYield::WaitFor(job->task.duration);
    HideArrows(job->task.type, job->source.owner);
}

bool ArrowPointersController::Accepts(const ArrowJob& job, const GameEntity& entity) const {
    return job.task.filter.CheckEntity(entity) && !IsEntityBusy(entity) &&
           !manager->storehouseController->IsEntityBusy(entity) &&
           (job.task.includeLocked || !fieldController->IsEntityLocked(entity));
}

void ArrowPointersController::StopJobs(Owner source, std::optional<GameArrowType> arrowType, EntityType type) {
    const auto isMeant = [=](const ArrowJob& job) {
        return job.source.owner == source && (!arrowType || job.task.type == arrowType) &&
               (!type || job.task.filter.CheckEntityType(type));
    };
    for (ArrowJob& job : jobs) {
        if (!isMeant(job)) continue;
        StopRoutine(job.routine);
        for (auto [entity, arrow] : job.arrows) Hide(job.arrows, *entity);
    }
    jobs.remove_if(isMeant);
}

bool ArrowPointersController::HandsRest() const { return ghostsPoint.Composed() || manager->dragController->Target(); }

// What drifts beyond the screen is not pointed at.
bool ArrowPointersController::IsExclusive(std::type_index type) const {
    for (const ArrowJob& job : jobs)
        for (const auto& [thing, arrow] : job.arrows)
            if (job.source.type != type && !IsInVain(*thing, job.task.type) &&
                (!thing->description.fluffy || InputTools::IsInReach(*thing)))
                return false;
    return true;
}

bool ArrowPointersController::IsInVain(const GameEntity& thing, GameArrowType gesture) const {
    const HarvestController& harvest = *manager->harvestController;
    const auto* plant = thing.Get<Harvestable>();
    const auto hasNoOrder = [orders = manager->Get<UserInteractionController>()](const GameEntity& keeper) {
        return !orders->IsEntityBusy(keeper);
    };
    if (gesture == GameArrowType::double_tap)
        return (plant && !plant->HasJobPlace()) || !harvest.GetTasks(thing).empty() || !harvest.FindWorker(hasNoOrder);
    if (gesture != GameArrowType::tap) return false;
    // Only what comes out of a chest goes into a bubble where it finds no place.
    const bool findsRoom = fieldController->HasEmptyCells() ||
                           std::ranges::all_of(thing.description.extractors, &ExtractionProperties::forceExtract);
    const auto* extractor = thing.Get<Extractor>();
    const bool hasGivenAll = extractor && std::ranges::all_of(extractor->rules, [](const Extractor::Rule& rule) {
                                 return rule.source->IsEmpty();
                             });
    return !findsRoom || hasGivenAll ||
           (thing.description.healSource > 0 && fieldController->ThirstyCellsLeft() == 0 && !IsTapCounted(thing)) ||
           (thing.description.alarmClock && manager->restController->NumBusyItems() == 0);
}

bool ArrowPointersController::HasArrows(GameArrowType arrowType) const {
    return std::ranges::any_of(
        jobs, [&](const ArrowJob& job) { return job.task.type == arrowType && !job.arrows.IsEmpty(); });
}

const ArrowJob* ArrowPointersController::JobOn(const GameEntity& entity) const {
    const auto job = std::ranges::find_if(jobs, [&](const ArrowJob& each) { return each.arrows.Contains(&entity); });
    return job == jobs.end() ? nullptr : &*job;
}

void ArrowPointersController::ShowJobArrow(ArrowJob& job, GameEntity& entity) {
    if (const ArrowJob* running = JobOn(entity))
        return LogError("Job {} already running for {}, new arrow is blocked: {}", NameOf(running->task.type),
                        entity.Object().name, NameOf(job.task.type));
    if (Show(job.arrows, entity, job.task.type))
        App::PVAnalyticsEvent(App::AEvent::showArrows, {{"item", entity.Type()}, {"type", job.task.type}}).Send();
}

void ArrowPointersController::ShowSingleArrow(GameEntity& entity, GameArrowType arrowType) {
    HideSingleArrow(entity);
    Show(singleArrows, entity, arrowType);
}

bool ArrowPointersController::Show(Arrows& arrows, GameEntity& entity, GameArrowType type) {
    ArrowPointer* arrow = entity.destroyed ? nullptr : Take<ArrowPointer>(Symbol("Arrow_" + NameOf(type)));
    if (!arrow) return false;
    arrow->SetTarget(entity);
    arrows[&entity] = arrow;
    MakeBusy(entity);
    return true;
}

void ArrowPointersController::Hide(Arrows& arrows, GameEntity& entity) {
    const Ref<ArrowPointer>* arrow = arrows.Find(&entity);
    if (!arrow) return;
    if (*arrow) (*arrow)->RemoveToPool();
    arrows.Remove(&entity);
    if (!JobOn(entity) && !singleArrows.Contains(&entity)) MakeFree(entity);
}

}  // namespace Game
