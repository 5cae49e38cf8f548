#include "engine/device/Process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/ScopeExit.h"

namespace {

void Check(bool succeeded, const std::string& program) {
    if (!succeeded) throw std::system_error(errno, std::generic_category(), program + " cannot be run");
}

std::vector<char*> PointersTo(const std::vector<std::string>& words) {
    std::vector<char*> pointers;
    for (const std::string& word : words) pointers.push_back(const_cast<char*>(word.c_str()));
    return pointers;
}

}  // namespace

// Input and output are files in memory, so neither side can block the other.
Process::Result Process::Run() const {
    const std::string& program = arguments.at(0);
    const int in = memfd_create("input", MFD_CLOEXEC), out = memfd_create("output", MFD_CLOEXEC);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    const ScopeExit cleanUp([&] {
        posix_spawn_file_actions_destroy(&actions);
        for (const int file : {in, out}) close(file);
    });
    Check(in >= 0 && out >= 0 && pwrite(in, input.data(), input.size(), 0) == std::ssize(input), program);
    posix_spawn_file_actions_adddup2(&actions, in, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, out, STDOUT_FILENO);
    if (quiet) posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());

    std::vector<char*> words = PointersTo(arguments), settings = PointersTo(environment);
    for (char** setting = environ; *setting; ++setting) {
        const std::string_view text = *setting, name = text.substr(0, text.find('=') + 1);
        if (std::ranges::none_of(environment, [&](const std::string& own) { return own.starts_with(name); }))
            settings.push_back(*setting);
    }
    words.push_back(nullptr);
    settings.push_back(nullptr);

    pid_t process = 0;
    errno = posix_spawnp(&process, words[0], &actions, nullptr, words.data(), settings.data());
    Check(errno == 0, program);
    int status = 0;
    while (waitpid(process, &status, 0) < 0) Check(errno == EINTR, program);

    std::string output(lseek(out, 0, SEEK_END), '\0');
    Check(pread(out, output.data(), output.size(), 0) == std::ssize(output), program);
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, std::move(output)};
}
