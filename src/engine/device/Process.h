#pragma once

#include <filesystem>
#include <string>
#include <vector>

// Another program, run to its end. No shell sees its arguments, and its errors go where ours go unless it is quiet.
struct Process {
    struct Result {
        int exitCode;
        std::string output;
    };
    // Blocks. Throws std::system_error when the program cannot be started.
    Result Run() const;

    std::vector<std::string> arguments;  // the first is the program; a bare name is found through the search path
    std::filesystem::path folder;        // empty: ours
    std::string input;
    std::vector<std::string> environment;  // "NAME=value"; these hold over ours
    bool quiet = false;
};
