#pragma once

#include <filesystem>

#include "editor/repository/GitLabConnection.h"
#include "game/designs/GameWorldConfig.h"

namespace Editor {

// A designer's work on a file of the repository that is not pushed. It belongs to the file and to what that held when
// the work began: `file.id` names that content.
struct LocalCopy {
    FileInfo file;
    Game::GameWorldConfig world;
    bool unsaved = false;  // the open file, as it is since the last save
    FIELDS(LocalCopy, file, world, UnlessDefault(unsaved))
};

// The local copies lie in the folder "levels" of the data folder. What the file system refuses is thrown, and then the
// old copy stays.
namespace LocalCopies {

void Keep(const LocalCopy& copy);  // in place of an older one of the same work
// All copies of the file's branch. That of the same file with the same content comes first.
std::vector<LocalCopy> InBranchOf(const FileInfo& file);
void Remove(const FileInfo& file);
void Move(const FileInfo& file, const FileInfo& place);  // the copy of the one becomes that of the other

// Work that is no longer wanted becomes a plain world file in the folder "replaced", which the editor lists.
void PutAside(const FileInfo& file);  // whatever content its copies began with
void PutAside(const std::string& name, const Game::GameWorldConfig& world);
void PutAside(const std::string& name, const std::string& text);
std::vector<std::filesystem::path> ListPutAside();  // the latest first

}  // namespace LocalCopies
}  // namespace Editor
