#pragma once

#include <string>

namespace Game {
struct GameWorldConfig;
}

namespace Editor::LevelEditorWorldValidator {

// Removes the entities that the game could not place or fill, and logs their types. True when it removed any.
bool ValidateAndFixWorld(Game::GameWorldConfig& world);

// Also true for a text that is no formula.
bool HasFormulaInvalidEntities(const std::string& text);

}  // namespace Editor::LevelEditorWorldValidator
