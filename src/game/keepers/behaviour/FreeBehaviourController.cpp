/*
 * Runs the idle life of keepers, one coroutine for each. OnWorldUpdate starts Behave for a keeper
 * that is free; it waits for a random time, lets StartTask find a job, waits until that is over
 * and ends in Stop, so that a later update can begin the next round. Stop is also the way out on a
 * lock, on tiredness, on removal and on deactivation. currentJobs tells a working keeper from a
 * waiting one. Prepare has to come first, as it fills the task controllers and locks.
 */
#include "game/keepers/behaviour/FreeBehaviourController.h"

#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/StageUtils.h"
#include "game/keepers/WingsController.h"
#include "game/keepers/behaviour/FreeFlyController.h"
#include "game/keepers/jobs/CarrierController.h"
#include "game/keepers/jobs/EngineeringController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/tools/MathTools.h"

namespace Game {
namespace {

// With 3 empty cells the chance of a harvest is 0, but a keeper's formula may still choose one.
constexpr int EMPTY_CELLS_LIMIT_FOR_AUTO_HARVEST = 4;
// Cells that the player clears count as free little by little, or keepers would fill a full garden again at once.
constexpr float newRoomPerSecond = 4 / 60.f;

// Keepers work on these only when the player sends them.
constexpr std::string_view sparedInGarden = "RuinedGreenhouse_0,$TerritoryKeys,$Statues,$Ponds";
constexpr std::string_view sparedElsewhere = "$Grass,FadingFlower_0";

}  // namespace

COMPONENT(FreeBehaviourController)
WORLD_CONTROLLER(FreeBehaviourController)

void FreeBehaviourController::UpdateProperties(FreeBehaviour& item, const EntityDescription& description) {
    item.cooldownRange = description.freeBehaviourCooldown;
    // Points into the description, which must therefore outlive the item or be replaced by another
    // update.
    item.tasks = description.freeBehaviourFormula ? &*description.freeBehaviourFormula : nullptr;
}

void FreeBehaviourController::Prepare() {
    const bool inGarden = StageUtils::IsGarden();
    harvestTargetFilter = EntityFilter::Create(inGarden ? sparedInGarden : sparedElsewhere, true);
    taskControllers[FreeBehaviourTask::harvest] = manager->harvestController;
    taskControllers[FreeBehaviourTask::fly] = manager->Get<FreeFlyController>();
    taskControllers[FreeBehaviourTask::construct] = manager->Get<EngineeringController>();

    dependencies.AddDependencies(manager->LocksAgainst(EntityUse::Roam));
    dependencies.AddDependency(ExternalDependencies());
    // Stays subscribed while the controller is inactive; Stop then finds no routine and returns.
    untilDisposed += dependencies.OnLocked.Subscribe([this](GameEntity& keeper, IEntityLock& lock) {
        if (FreeBehaviour* item = GetItem(keeper)) Stop(*item, lock.AnalyticsName());
    });
}

void FreeBehaviourController::Deactivate() {
    // Comes before the base call, so that keepers are free and their jobs aborted by the time the
    // system is off.
    ForEach([this](FreeBehaviour& item) { Stop(item, "controller_disabled"); });
    GameSystem::Deactivate();
}

void FreeBehaviourController::ForceDoSomething(const GameEntity& keeper) const {
    if (FreeBehaviour* item = GetItem(keeper)) item->forceFindTask = true;
}

bool FreeBehaviourController::IsBored(const GameEntity& keeper) const {
    const FreeBehaviour* item = GetItem(keeper);
    // A round without an entry in currentJobs is still in its waiting part, which includes moving
    // aside.
    return item && item->routine && !currentJobs.Contains(item);
}

void FreeBehaviourController::SetBlackList(Owner responsible, FreeBehaviourTask blacklist) {
    if (blacklist == FreeBehaviourTask::none) activitiesBlacklist.Remove(responsible);
    else activitiesBlacklist.Set(responsible, blacklist);
}

void FreeBehaviourController::SetClampToCameraBounds(bool value) const {
    // Works only once Prepare has filled the map; before that there is nothing to set.
    for (const auto [task, controller] : taskControllers) controller->clampToCameraBounds = value;
}

int FreeBehaviourController::GetHarvestOrCarryDragonsAmount() const {
    return static_cast<int>(std::ranges::count_if(items, [this](const GameEntityComponent* item) {
        return manager->harvestController->HasTask(*item->entity) ||
               manager->Get<CarrierController>()->IsEntityBusy(*item->entity);
    }));
}

float FreeBehaviourController::CalculateHarvestProbability() const {
    if (fieldController->EmptyCellsLeft(false) < EMPTY_CELLS_LIMIT_FOR_AUTO_HARVEST) return 0;
    const auto& config = App::AppManager::configManager->Get<HarvestFreeBehaviorConfig>();
    // Each keeper that harvests or carries already claims one free cell. More keepers than room
    // count as no room, not as a negative one.
    const float left = std::max(0.f, room - static_cast<float>(GetHarvestOrCarryDragonsAmount()));
    // With the default config, 20 cells left of 80 give x = 0.25 - 3 = -2.75. The step function is
    // 0 there, so q = 1 and the chance is 0.2 + 0.5 * (1 - 1/2) = 0.45. Above x = 0, q grows and
    // the chance nears C + A = 0.7.
    const float x = left / static_cast<float>(fieldController->UnlockedCellsLeft(false)) - config.I;
    const float q = std::pow(config.B, -MathTools::Heaviside(x) * x);
    return config.C + config.A * (1 - 1 / (q + 1));
}

void FreeBehaviourController::OnWorldUpdate() {
    const float newRoom = newRoomPerSecond * static_cast<float>(clocks.gameDelta);
    // Room falls at once with the board but grows by 4 cells a minute: when the empty cells jump
    // from 5 to 20, it takes 3.75 minutes to follow. The infinite start makes the first update
    // take the full count.
    room = std::min(room + newRoom, static_cast<float>(fieldController->EmptyCellsLeft(false)));
    ForEach([this](FreeBehaviour& item) {
        // Stop does nothing for a keeper without a round, so it may be called at every update
        // while `locked` holds.
        if (locked || (item.routine && CouldSleep(*item.entity))) return Stop(item);
        if (item.routine || dependencies.IsLocked(*item.entity)) return;
        // Marked busy first, so that Behave works with a busy keeper from its first step on.
        MakeBusy(*item.entity);
        item.routine = StartRoutine(Behave(&item));
    });
}

// A tired keeper without a home passes its time like others, until there is one.
bool FreeBehaviourController::CouldSleep(const GameEntity& keeper) const {
    return !manager->staminaController->HasSomeEnergy(keeper) && !manager->restController->TryFindRestPlaces(1).empty();
}

Routine FreeBehaviourController::Behave(FreeBehaviour* item) {
    GameEntity& keeper = *item->entity;
    BoredEvent.Raise(keeper);
    const GameMoment end = clocks.game + item->cooldownRange.GetRandomValue();
    // A pause holds back even a forced end.
    const auto isOver = [&] { return (clocks.game >= end || item->forceFindTask) && !App::GameTime::Pause(); };
    do {
        // Things are also laid down under a keeper that waits already.
        if (const std::optional<Vector3> aside = manager->Get<FreeFlyController>()->FindPlaceAside(keeper))
            co_await EntityYield::Move(&keeper, *aside, manager->Get<WingsController>()->GetBaseSpeed(keeper), true);
        // Looks again after a second of game time and not at every frame, since one search can
        // rate dozens of cells.
        const GameMoment nextLook = clocks.game + 1;
        co_await Until([&] { return isOver() || clocks.game >= nextLook; });
    } while (!isOver());
    // Cleared before the task starts, so that a request made during the task shortens the next
    // wait.
    item->forceFindTask = false;

    if (ISimpleJobController* job = StartTask(*item)) {
        currentJobs[item] = job;
        co_await Until([&] { return !job->HasTask(keeper); });
    }
    // Has to be the last step, because it stops the very routine that runs here. It also calls
    // AbortTask on a job that has just ended, so job controllers must accept that for a worker
    // without a task.
    Stop(*item);
}

// The chance of a harvest comes before the keeper's formula, and does not heed the black list.
ISimpleJobController* FreeBehaviourController::StartTask(const FreeBehaviour& item) {
    std::vector<FreeBehaviourTask> tasks;
    // A harvest drawn here stands alone: if it cannot start, the formula is not asked in this
    // round.
    if (Orvalib::RandomUtility::Value() < CalculateHarvestProbability()) tasks = {FreeBehaviourTask::harvest};
    else if (item.tasks) item.tasks->GenerateResult(tasks, activitiesBlacklist.Composed());

    for (const FreeBehaviourTask task : tasks) {
        ISimpleJobController* const* job = taskControllers.Find(task);
        // The first task that starts wins, and one without a controller is passed over. The same
        // filter goes to each kind of task.
        if (job && (*job)->TryStartTask(*item.entity, JobTrigger::freeBehaviour, &harvestTargetFilter)) return *job;
    }
    return nullptr;
}

void FreeBehaviourController::Stop(FreeBehaviour& item, const std::string& cause) {
    if (!item.routine) return;
    // The routine is taken out of the item before anything else happens, so a nested call of Stop
    // returns at the test above.
    StopRoutine(std::exchange(item.routine, {}));
    MakeFree(*item.entity);
    if (ISimpleJobController* const* job = currentJobs.Find(&item)) (*job)->AbortTask(*item.entity, cause);
    // Removed even when the item is about to be destroyed, or the map would keep a dangling key.
    currentJobs.Remove(&item);
}

}  // namespace Game
