#pragma once

#include <filesystem>

namespace Game {
struct GameWorldConfig;
}

namespace Editor {

// What the storages hold comes from the packer, and is no part of the design; the formulas for it are.
void EmptyStorages(Game::GameWorldConfig& world);

// Writes each world of the game as the editor would push it, into NAME.json.
void WriteShippedWorlds(const std::filesystem::path& folder);

}  // namespace Editor
