#include "framework/utils/TimeTools.h"

#include <ctime>

namespace Orvalib::TimeTools {

DateTime NowLocalDateTime() {
    const std::time_t seconds = NowInSeconds();
    std::tm local{};
    localtime_r(&seconds, &local);
    return FromUnixMilliseconds(Now() + local.tm_gmtoff * SECOND);
}

}  // namespace Orvalib::TimeTools
