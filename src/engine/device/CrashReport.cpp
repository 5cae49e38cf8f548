#include "engine/device/CrashReport.h"

#if __has_feature(address_sanitizer)

void ReportFatalSignals() {}

#else

#define BACKWARD_HAS_DW 1
#include <backward.hpp>

void ReportFatalSignals() { static const backward::SignalHandling handling; }

#endif
