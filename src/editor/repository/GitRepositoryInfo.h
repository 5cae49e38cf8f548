#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "engine/core/Log.h"
#include "engine/data/Text.h"
#include "engine/device/Process.h"

namespace Editor {

// The state of a Git working copy on this disk. Every question runs git and waits for it; what git cannot answer reads
// as an empty text.
class GitRepositoryInfo {
public:
    // None for a folder that is missing, or no working copy with a commit. A blank path is the current folder, and one
    // that begins with "/" lies below it.
    static std::optional<GitRepositoryInfo> InPath(std::string path) {
        if (Trim(path).empty() || path.starts_with('/'))
            path = std::filesystem::current_path().string() + std::string(Trim(path));
        LogInfo("Get repository info in: {}", path);
        GitRepositoryInfo info(path);
        if (!std::filesystem::is_directory(path) || !info.IsGitRepository()) return {};
        return info;
    }

    // `gitPath` may name the program, or the folder in which it lies.
    explicit GitRepositoryInfo(std::filesystem::path path, const std::filesystem::path& gitPath = {})
        : folder(std::move(path)),
          program(is_directory(gitPath) ? absolute(gitPath) / "git"
                  : exists(gitPath)     ? absolute(gitPath)
                                        : "git") {}

    bool IsGitRepository() const { return !RunCommand("log -1").empty(); }
    std::string CommitHash() const { return RunCommand("rev-parse HEAD"); }
    std::string CommitMessage() const { return RunCommand("log -n 1 --oneline --pretty=%B HEAD"); }
    std::string BranchName() const { return RunCommand("rev-parse --abbrev-ref HEAD"); }
    std::string TrackedBranchName() const { return RunCommand("rev-parse --abbrev-ref --symbolic-full-name @{u}"); }
    bool HasUnpushedCommits() const { return !RunCommand("log @{u}..HEAD").empty(); }
    bool HasUncommittedChanges() const { return !RunCommand("status --porcelain").empty(); }

    // Hands over the entries of the log, newest first, until there is none left or `take` gives false.
    void Log(const auto& take) const {
        for (int skipped = 0;; ++skipped) {
            const std::string entry = RunCommand(fmt::format("log --skip={} -n1", skipped));
            if (entry.empty() || !take(entry)) return;
        }
    }

    // The arguments are parted by blanks. Throws when git cannot be started.
    std::string RunCommand(std::string_view arguments) const {
        Process git{.arguments = {program}, .folder = folder};
        for (const std::string_view word : Split(arguments, ' ')) git.arguments.emplace_back(word);
        return std::string(Trim(git.Run().output));
    }

private:
    std::filesystem::path folder, program;
};

}  // namespace Editor
