#pragma once

#include "engine/core/Clock.h"

namespace Orvalib {

// Lets what began last for its duration, whatever the device's clock does. When that is set to a time before the
// beginning, it may have been ahead, and the duration counts anew. When it reaches the beginning again, it was only
// behind for a while, and the first end holds. That one is kept in `intendedEnd`, which is 0 until then. True when the
// end has moved.
bool FollowClock(UnixMoment& end, std::int64_t duration, UnixMoment& intendedEnd);

}  // namespace Orvalib
