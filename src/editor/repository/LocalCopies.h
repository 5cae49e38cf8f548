#pragma once

#include <filesystem>

#include "editor/repository/GitLabConnection.h"
#include "game/stages/GameWorldConfig.h"

namespace Editor {

// A file of the repository as the designer has left it: saved, but not pushed.
struct LocalCopy {
    FileInfo file;
    Game::GameWorldConfig world;
    FIELDS(LocalCopy, file, world)
};

// The local copies of the files that are not open. They lie in the folder "levels" of the data folder. What the file
// system refuses is thrown, and then the old copy stays.
namespace LocalCopies {

void Keep(const LocalCopy& copy);  // in place of an older one of the same file
std::optional<LocalCopy> Find(const FileInfo& file);
void Remove(const FileInfo& file);
void Rename(const FileInfo& file, const std::string& newName);
// Given all files of a branch: the copy of one that somebody else has renamed follows it. A copy whose file is gone is
// put aside; these are returned.
std::vector<std::string> Follow(const std::vector<FileInfo>& listed);
// A copy that is no longer wanted becomes a plain world file in the folder "replaced", which the log names.
void PutAside(const FileInfo& file);
void PutAside(const std::string& name, const Game::GameWorldConfig& world);

}  // namespace LocalCopies
}  // namespace Editor
