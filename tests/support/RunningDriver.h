#pragma once

#include <fmt/format.h>
#include <signal.h>

#include "tests/fixtures/TempFolder.h"

// The real program in a process of its own, so that it can be killed at any moment.
class RunningDriver {
public:
    // `options` are more words of its command line, as a shell takes them.
    RunningDriver(const std::filesystem::path& data, int seed, std::string_view script, std::string_view options = {}) {
        const std::string command = fmt::format("echo $$; exec {} --data {} --seed {} {} '{}' 2>/dev/null",
                                                Quoted(BuildFolder() / "driver"), Quoted(data), seed, options, script);
        output = popen(command.c_str(), "r");
        process = std::stoi(ReadLine());
    }
    ~RunningDriver() { pclose(output); }

    // Empty at the end.
    std::string ReadLine() {
        char line[200];
        return fgets(line, sizeof line, output) ? line : "";
    }
    void Kill() const { kill(process, SIGKILL); }

private:
    FILE* output;
    pid_t process;
};
