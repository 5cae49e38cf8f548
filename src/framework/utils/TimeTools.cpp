#include "framework/utils/TimeTools.h"

#include <ctime>

namespace Orvalib::TimeTools {

DateTime ToLocalDateTime(std::int64_t timestamp) {
    const std::time_t seconds = timestamp / SECOND;
    std::tm local{};
    localtime_r(&seconds, &local);
    return FromUnixMilliseconds(timestamp + local.tm_gmtoff * SECOND);
}

}  // namespace Orvalib::TimeTools
