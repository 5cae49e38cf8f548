#include "tests/fixtures/TimeZone.h"

// Days begin at the same moment on every machine that runs the tests.
static const TimeZone ofAllTests("UTC0");
