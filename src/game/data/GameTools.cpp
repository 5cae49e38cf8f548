#include "game/data/GameTools.h"

#include <cxxabi.h>

#include <memory>
#include <numbers>

#include "engine/core/Random.h"

namespace Game {

Vector3 GameTools::RandomGroundedPositionAround(Vector3 position, float range) {
    Random& random = Random::Global();
    return {position.x + random.Range(-range, range), position.y + random.Range(-range, range), 0};
}

Vector3 GameTools::RandomPositionAround(Vector3 position, float range, float minRange) {
    const float distance = Random::Global().Range(minRange, range);
    const float angle = Random::Global().Range(0.f, 2 * std::numbers::pi_v<float>);
    return {position.x + distance * std::cos(angle), position.y + distance * std::sin(angle), 0};
}

std::string FriendlyName(const std::type_info& type) {
    const std::unique_ptr<char, void (*)(void*)> full(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                      free);
    std::string name;
    for (const char letter : std::string_view(full ? full.get() : type.name()))
        if (letter == ':') name.resize(name.find_last_of("<,") + 1);
        else if (letter != ' ') name += letter;
    return name;
}

}  // namespace Game
