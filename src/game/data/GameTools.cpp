/*
 * Draws random points around a centre from the engine's global generator, dropping the centre's
 * own z for 0.
 */
#include "game/data/GameTools.h"

#include <numbers>

#include "engine/core/Random.h"

namespace Game {

Vector3 GameTools::RandomGroundedPositionAround(Vector3 position, float range) {
    Random& random = Random::Global();
    return {position.x + random.Range(-range, range), position.y + random.Range(-range, range), 0};
}

Vector3 GameTools::RandomPositionAround(Vector3 position, float range, float minRange) {
    // The radius is drawn without weighting by area, so points crowd towards the inner edge of the
    // ring.
    const float distance = Random::Global().Range(minRange, range);
    const float angle = Random::Global().Range(0.f, 2 * std::numbers::pi_v<float>);
    return {position.x + distance * std::cos(angle), position.y + distance * std::sin(angle), 0};
}

}  // namespace Game
