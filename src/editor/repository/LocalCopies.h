#pragma once

#include <filesystem>

#include "editor/repository/GitLabConnection.h"
#include "game/data/stages/GameWorldConfig.h"

namespace Editor {

// A file of the repository as the designer has left it: saved, but not pushed.
struct LocalCopy {
    FileInfo file;
    Game::GameWorldConfig world;
    FIELDS(LocalCopy, file, world)
};

// The local copies of the files that are not open. They lie in the folder "levels" of the data folder. What the file
// system refuses is thrown, and then the old copy stays.
class LocalCopies {
public:
    explicit LocalCopies(const GitLabConnection& repository) : repository(repository) {}

    void Keep(const LocalCopy& copy) const;  // in place of an older one of the same file
    std::optional<LocalCopy> Find(const FileInfo& file) const;
    void Remove(const FileInfo& file) const;
    void Rename(const FileInfo& file, const std::string& newName) const;
    // A copy that is no longer wanted becomes a plain world file in the folder "replaced", which the log names.
    void PutAside(const FileInfo& file) const;
    static void PutAside(const std::string& name, const Game::GameWorldConfig& world);

private:
    std::filesystem::path PathOf(const FileInfo& file) const;

    const GitLabConnection& repository;
};

}  // namespace Editor
