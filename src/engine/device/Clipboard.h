#pragma once

#include <string>

// The text that the player copies and pastes. With a window it is the desktop's; without one it stays in the game.
namespace Clipboard {

std::string Text();
void SetText(const std::string& text);

}  // namespace Clipboard
