#include "app/VirtualClock.h"

#include "engine/core/Frame.h"
#include "engine/data/Types.h"
#include "engine/device/Files.h"

namespace App::VirtualClock {

static constexpr const char* fileName = "virtual-clock.txt";

UnixMoment StartOf(const std::filesystem::path& dataFolder) {
    UnixMoment time = Frame::virtualStart;
    if (exists(dataFolder / fileName)) ReadText(time.value, ReadFile(dataFolder / fileName));
    return time;
}

void SetStart(const std::filesystem::path& dataFolder, UnixMoment time) {
    WriteFile(dataFolder / fileName, std::to_string(time.value));
}

}  // namespace App::VirtualClock
