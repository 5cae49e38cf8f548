#include "engine/device/CrashReport.h"

#include "engine/device/DataFolder.h"
#include "engine/device/Files.h"

namespace fs = std::filesystem;

static fs::path ReportFile() { return DataFolder::Root() / "crash.txt"; }

std::string TakeCrashReport() {
    if (!DataFolder::IsOpen() || !fs::exists(ReportFile())) return {};
    std::string report = ReadFile(ReportFile());
    fs::remove(ReportFile());
    return report;
}

#if __has_feature(address_sanitizer)

void ReportFatalSignals() {}

#else

#include <fcntl.h>

#define BACKWARD_HAS_DW 1
#include <backward.hpp>

static std::string reportFile;  // the frame that knows the data folder may be what has crashed

static void Report(int signal, siginfo_t* cause, void* context) {
    backward::SignalHandling::handleSignal(signal, cause, context);
    // The library prints only to the standard error stream, so that becomes the file.
    const int file = open(reportFile.c_str(), O_WRONLY | O_CREAT | O_TRUNC, S_IRUSR | S_IWUSR);
    if (dup2(file, STDERR_FILENO) >= 0) backward::SignalHandling::handleSignal(signal, cause, context);
    raise(signal);  // its handler is gone by now, so this ends the program
}

void ReportFatalSignals() {
    reportFile = ReportFile();
    static const backward::SignalHandling stack(std::vector<int>{});  // for the handler, as the program's may be full
    struct sigaction action{};
    action.sa_sigaction = Report;
    action.sa_flags = static_cast<int>(SA_SIGINFO | SA_ONSTACK | SA_NODEFER | SA_RESETHAND);
    for (const int fault : {SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGSEGV, SIGSYS}) sigaction(fault, &action, nullptr);
}

#endif
