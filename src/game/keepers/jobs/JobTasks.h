#pragma once

#include "game/core/components/EntitySource.h"
#include "game/core/components/KeeperComponents.h"
#include "game/keepers/IJobController.h"

namespace App {
struct PVAnalyticsEvent;
}

namespace Game {

// One keeper's job on one target, from setting out until it ends. Worker and target are valid up to and including the
// event that reports its end.
struct TargetJobTask {
    bool CalledByUser() const { return trigger == JobTrigger::drag || trigger == JobTrigger::doubleTap; }
    void FillEvent(App::PVAnalyticsEvent& event) const;

    GameEntity* worker = nullptr;
    GameEntity* target = nullptr;
    JobTrigger trigger{};
    UnixMoment startTimestamp;
    float progress = 0;  // of the work at the target, from 0 to 1

    bool success = false;
    bool aborted = false;
    bool stopped = false;
    std::string workerLock, targetLock;  // what aborted it, from either side
    RoutineRef routine;
};

struct HarvestTask : TargetJobTask {
    using Worker = Harvester;
    using Target = Harvestable;
    void FillEvent(App::PVAnalyticsEvent& event) const;

    EntityPack harvested;  // empty if another keeper took the last pack first
};

struct EngineeringTask : TargetJobTask {
    using Worker = Engineer;
    using Target = Constructable;
    void FillEvent(App::PVAnalyticsEvent& event) const;

    EntityTypeList result;  // what the site became
};

}  // namespace Game
