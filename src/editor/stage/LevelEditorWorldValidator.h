#pragma once

#include <string>

#include "game/core/Cell.h"

namespace Game {
struct GameWorldConfig;
}

namespace Editor::LevelEditorWorldValidator {

// Removes the entities that the game could not place or fill, and logs their types. True when it removed any.
bool ValidateAndFixWorld(Game::GameWorldConfig& world);

// Throws DataError for a cell that is too far away: the board holds its cells in one rectangle.
void CheckCell(Game::Cell cell);

// Also true for a text that is no formula.
bool HasFormulaInvalidEntities(const std::string& text);

}  // namespace Editor::LevelEditorWorldValidator
