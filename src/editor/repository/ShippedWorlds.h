#pragma once

#include <filesystem>

namespace Editor {

// Writes each world of the game as the editor would push it, into NAME.json.
void WriteShippedWorlds(const std::filesystem::path& folder);

}  // namespace Editor
