#include "game/stage/ActivityTrackerController.h"

#include <algorithm>

#include "framework/utils/TimeTools.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/projectiles/AlarmClocks.h"
#include "game/keepers/projectiles/Butterflies.h"
#include "game/land/HealItemController.h"
#include "game/land/goods/RainController.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/storage/ExtractionController.h"

using namespace Orvalib::TimeTools;

namespace Game {

WORLD_CONTROLLER(ActivityTrackerController)

void ActivityTrackerController::Activate() {
    BaseGameController::Activate();
    trackStartTime = Now();

    const auto tap = [this](const auto&...) { TrackActivity(ActivityTrigger::Tap); };
    whileActive += manager->Get<HealItemController>()->ItemTapEvent.Subscribe(tap);
    whileActive += manager->Get<CurrencyController>()->TapEvent.Subscribe(tap);
    RainController& rain = *manager->Get<RainController>();
    whileActive += rain.RainAppliedEvent.Subscribe(tap);
    whileActive += rain.ShowerEvent.Subscribe([this](auto&, auto&) { TrackActivity(ActivityTrigger::Mechanics); });
    whileActive += manager->Get<ButterflySpawnerController>()->TapEvent.Subscribe(tap);
    whileActive += manager->Get<AlarmClockController>()->TapEvent.Subscribe(tap);
    whileActive += manager->harvestController->TaskEndEvent.Subscribe([this](const HarvestTask& task) {
        if (task.success && task.CalledByUser()) TrackActivity(ActivityTrigger::Harvest);
    });
    whileActive +=
        manager->Get<ExtractionController>()->ExtractionEvent.Subscribe([tap](auto&, ExtractionCause cause, auto) {
            if (cause == ExtractionCause::userHarvest) tap();
        });
}

void ActivityTrackerController::TrackActivity(ActivityTrigger trigger) {
    DropOldRecords();
    interactions.push_back({trigger, Now()});
}

int ActivityTrackerController::GetActivitiesCountPastTime(int lastSeconds) {
    DropOldRecords();
    const auto isRecent = [&](const InteractionRecord& record) {
        return Now() - record.timestamp <= lastSeconds * SECOND;
    };
    return static_cast<int>(std::ranges::count_if(interactions, isRecent));
}

bool ActivityTrackerController::CanTrackPastTime(int lastSeconds) {
    DropOldRecords();
    return Now() - trackStartTime >= lastSeconds * SECOND;
}

// Drops also what a clock that was ahead has left in the future.
void ActivityTrackerController::DropOldRecords() {
    const UnixMoment now = Now();
    trackStartTime = std::min(trackStartTime, now);
    std::erase_if(interactions, [now](const InteractionRecord& record) {
        return record.timestamp > now || now - record.timestamp > MAX_TRACK_TIME;
    });
}

}  // namespace Game
