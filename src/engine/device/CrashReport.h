#pragma once

// From now on a fatal signal prints the stack to the standard error stream before the program dies. Under the
// sanitizers this does nothing, because they print a better one.
void ReportFatalSignals();
