/*
 * Keeps an end no further away than the duration from now, and restores the intended end once the
 * clock allows it.
 */
#include "framework/utils/FollowClock.h"

#include <algorithm>
#include <utility>

namespace Orvalib {

bool FollowClock(UnixMoment& end, std::int64_t duration, UnixMoment& intendedEnd) {
    // With a duration of 60 and an end at 1000, a clock set to 900 moves the end to 960 and keeps
    // 1000 aside; from 940 on, 1000 holds again.
    const UnixMoment intended = intendedEnd.IsSet() ? intendedEnd : end, latest = clocks.unixTime + duration;
    const bool isBehind = intended > latest;
    intendedEnd = isBehind ? intended : UnixMoment();
    const UnixMoment right = isBehind ? std::min(end, latest) : intended;
    return std::exchange(end, right) != right;
}

}  // namespace Orvalib
