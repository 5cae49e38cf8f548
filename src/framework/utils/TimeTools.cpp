#include "framework/utils/TimeTools.h"

#include <ctime>

namespace Orvalib::TimeTools {

LocalDateTime ToLocalDateTime(UnixMoment moment) {
    const std::time_t seconds = moment.value / SECOND;
    std::tm local{};
    tzset();  // localtime_r does not notice when the device has travelled to another time zone
    localtime_r(&seconds, &local);
    return LocalDateTime(std::chrono::milliseconds(moment.value + local.tm_gmtoff * SECOND));
}

}  // namespace Orvalib::TimeTools
