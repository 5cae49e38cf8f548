/*
 * Derives names from ids: lower case for text keys, and slashes for underscores in menu paths, so
 * "Flowerbed_2" becomes "Flowerbed/2".
 */
#include "game/data/EntityType.h"

#include <algorithm>

#include "engine/data/Text.h"

namespace Game {

std::string EntityType::LocKey() const { return ToLower(ToString()); }
std::string EntityChainId::LocKey() const { return ToLower(ToString()); }

std::string EntityType::GUIName() const {
    std::string path = ToString();
    std::ranges::replace(path, '_', '/');
    return path;
}

}  // namespace Game
