#pragma once

#include <string>

// From now on a fatal signal prints the stack before the program dies: to the standard error stream, and into the data
// folder that is open now. Under the sanitizers this does nothing, because they print a better one.
void ReportFatalSignals();

// What the last run printed into the open data folder when it crashed, or nothing. It is told only once.
std::string TakeCrashReport();
