#pragma once

#include <filesystem>
#include <span>
#include <string_view>

// The folder that holds everything of one player:
//
//     preferences.db   the preferences store, and so all saves
//     device.json      what the device says about itself
//     help-desk.json   what the player has written to support
//     store.json       what the player has bought in the test store
//     crash.txt        the stack of a crash, until the next start reports it as an error
//     files/           plain files of the game: log packages, save archives, caches
//     unreadable/      saves that could not be read whole
//     levels/          worlds of the level editor that are saved but not pushed
//     backend/         what the local backend knows
namespace DataFolder {

// isle-of-dew in the user's folder for application data.
std::filesystem::path Default();

// For the running game, before anything is loaded; it makes what is missing. A game without a data folder keeps its
// preferences in memory and has no files.
void Open(const std::filesystem::path& folder);
bool IsOpen();

// Both throw when none is open.
const std::filesystem::path& Root();
std::filesystem::path Files();

// Deletes every file below Files() but these, and leaves the folders. It follows no link, and throws when the folder
// was not made by the game.
void RemoveAllFiles(std::span<const std::filesystem::path> butThese = {});

// Keeps what could not be read for whoever wants to rescue it, and says where in the log.
void KeepAside(std::string_view name, std::string_view bytes);

}  // namespace DataFolder
