#pragma once

#include <deque>

#include "game/core/BaseGameController.h"

namespace Game {

enum class ActivityTrigger { Unknown, Harvest, Tap, Mechanics };

// Remembers when the player tapped, harvested or made it rain in the last ten minutes, so that hints can tell a busy
// player from one who is lost. It starts empty with every world.
class ActivityTrackerController : public BaseGameController {
public:
    static constexpr std::int64_t MAX_TRACK_TIME = 600'000;  // ms

    void TrackActivity(ActivityTrigger trigger);
    int GetActivitiesCountPastTime(int lastSeconds);
    // Whether the tracker has been running for at least this long.
    bool CanTrackPastTime(int lastSeconds);

    void Activate() override;

private:
    struct InteractionRecord {
        ActivityTrigger trigger;
        UnixMoment timestamp;
    };

    void DropOldRecords();

    UnixMoment trackStartTime = clocks.unixTime;
    std::deque<InteractionRecord> interactions;  // the oldest first
};

}  // namespace Game
