#pragma once

#include <filesystem>

#include "editor/repository/GitLabConnection.h"
#include "game/designs/GameWorldConfig.h"

namespace Editor {

// A designer's work on a file of the repository that is not pushed. It belongs to the file's name in its branch;
// `file.id` names what the file held when the work began.
struct LocalCopy {
    FileInfo file;
    Game::GameWorldConfig world;
    bool unsaved = false;  // the open file, as it is since the last save
    FIELDS(LocalCopy, file, world, UnlessDefault(unsaved))
};

// The local copies lie in the folder "levels" of the data folder. What the file system refuses is thrown, and then the
// old copy stays.
namespace LocalCopies {

void Keep(const LocalCopy& copy);                          // in place of an older one of the same file
std::vector<LocalCopy> In(const std::string& repository);  // by its `origin`
std::optional<LocalCopy> Find(const FileInfo& file);
void Remove(const FileInfo& file);
void Rename(const FileInfo& file, const std::string& newName);

// Work that is no longer wanted becomes a plain world file in the folder "replaced", which the editor lists.
void PutAside(const FileInfo& file);
void PutAside(const std::string& name, const Game::GameWorldConfig& world);
void PutAside(const std::string& name, const std::string& text);
std::vector<std::filesystem::path> ListPutAside();  // the latest first

}  // namespace LocalCopies
}  // namespace Editor
