#pragma once

#include <string>
#include <vector>

#include "engine/core/Event.h"

// What lies around the game's window.
namespace Desktop {

bool IsPresent();  // false in a run without a window

// Hands a web page, or the game's page in a store, to the player's browser. No shell sees the address. Any other kind
// of address is a logged error and gives false.
bool OpenUrl(const std::string& url);
// With the address, when there is no browser to open it.
Event<const std::string&>& NoBrowserEvent();
// All that were accepted since the game started. Without a desktop, this list is all that becomes of them.
const std::vector<std::string>& OpenedUrls();

}  // namespace Desktop
