/*
 * Writes what is known of a job into its analytics event: each kind of task adds its own fields
 * and then calls TargetJobTask for the common ones.
 */
#include "game/keepers/jobs/JobTasks.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "framework/utils/TimeTools.h"

namespace Game {

void TargetJobTask::FillEvent(App::PVAnalyticsEvent& event) const {
    event["worker"] = worker->Type();
    event["target"] = target->Type();
    event["targetLevel"] = target->Level();
    event["cell"] = target->GetCell();
    event["trigger"] = trigger;
    event["startTimestamp"] = startTimestamp.value;
    // The worker's lock takes precedence if both sides have one.
    if (aborted) event["abortedBy"] = !workerLock.empty() ? workerLock : !targetLock.empty() ? targetLock : "unknown";
}

void HarvestTask::FillEvent(App::PVAnalyticsEvent& event) const {
    if (success) event["result"] = harvested;
    TargetJobTask::FillEvent(event);
}

void EngineeringTask::FillEvent(App::PVAnalyticsEvent& event) const {
    event["progress"] = progress;
    if (success) event["result"] = result;
    // Counted from the creation of the site, not from the start of this keeper's task.
    event["timePassed"] = Orvalib::TimeTools::Now() - target->CreationTime();
    TargetJobTask::FillEvent(event);
}

}  // namespace Game
