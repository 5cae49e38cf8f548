// The game actions that count the work and the sleep of keepers.
#include "game/actions/GameEventHandler.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"

namespace Game {
namespace {

using Handler = GameEventHandler;

bool Any(const HarvestTask&) { return true; }
bool Succeeded(const HarvestTask& task) { return task.success; }
bool SucceededOnOrder(const HarvestTask& task) { return task.success && task.CalledByUser(); }

void CountJobs(Handler& handler, Event<HarvestTask&>& event, bool (*counts)(const HarvestTask&)) {
    handler.On(event, [&handler, counts](const HarvestTask& task) {
        if (counts(task)) handler.CountIfMatches(*task.target);
    });
}

template <bool (*counts)(const HarvestTask&)>
void FollowJobEnds(Handler& handler) {
    CountJobs(handler, handler.World().harvestController->TaskEndEvent, counts);
}

void FollowJobStarts(Handler& handler) { CountJobs(handler, handler.World().harvestController->TaskStartEvent, Any); }

StaminaController& Stamina(const Handler& handler) { return *handler.World().staminaController; }

void CheckAllSleeping(Handler& handler) {
    const int allSleeping = Stamina(handler).AwakenCount() == 0;
    handler.Increment(allSleeping - std::exchange(handler.remembered, allSleeping));
}

void FollowAllSleeping(Handler& handler) {
    handler.On(Stamina(handler).AwakenCountUpdateEvent, [&handler] { CheckAllSleeping(handler); });
}

const GameActionSources sources{
    {GameEvent::harvest, FollowJobEnds<Succeeded>},
    {GameEvent::harvestTry, FollowJobEnds<Any>},
    {GameEvent::direct_harvest, FollowJobEnds<SucceededOnOrder>},
    {GameEvent::harvest_try_start, FollowJobStarts},
    {GameEvent::all_keepers_sleeping, FollowAllSleeping, CheckAllSleeping},
    {GameEvent::all_keepers_fell_asleep,
     [](Handler& handler) { handler.CountEach(Stamina(handler).AllFellAsleepEvent); }},
    {GameEvent::all_keepers_tired, [](Handler& handler) { handler.CountEach(Stamina(handler).AllTired); }},
    {GameEvent::any_keeper_checked_out,
     [](Handler& handler) { handler.CountEach(handler.World().restController->CheckOutEvent); }},
};

}  // namespace
}  // namespace Game
