#pragma once

#include <string_view>

namespace Game {

// What storages, zones, timers and productions are known by. Saved worlds hold these numbers, so they never change.
int TextHash(std::string_view name);

}  // namespace Game
