#pragma once

#include <filesystem>

#include "engine/core/Clock.h"

// The time at which a run on the virtual clock begins. A data folder that was played on that clock for days keeps the
// time that it has reached, so that the next run goes on from there.
namespace App::VirtualClock {

// Frame::virtualStart for a folder that keeps no time.
UnixMoment StartOf(const std::filesystem::path& dataFolder);
void SetStart(const std::filesystem::path& dataFolder, UnixMoment time);

}  // namespace App::VirtualClock
