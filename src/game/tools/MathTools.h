#pragma once

#include <vector>

#include "engine/core/Math.h"
#include "framework/utils/RandomUtility.h"

namespace Game {

namespace MathTools {

inline float Heaviside(float value) { return value < 0 ? 0 : value >= 0 ? 1 : value; }

// Moves each side outwards, or inwards for a negative value, but never beyond the middle.
inline Rect Enlarge(const Rect& rect, float dx, float dy) {
    const Vector2 margin = glm::max(Vector2(dx, dy), -rect.Size() / 2.f);
    return {rect.min - margin, rect.max + margin};
}

// Extends the rectangle just far enough to hold the point.
inline Rect Enlarge(const Rect& rect, Vector2 point) { return {glm::min(rect.min, point), glm::max(rect.max, point)}; }

template <class T>
void Shuffle(std::vector<T>& list) {
    Orvalib::ShuffleBy(list, [](int min, int beyond) { return Orvalib::RandomUtility::Range(min, beyond); });
}

}  // namespace MathTools

// A curve from a to c that b pulls at.
struct Bezier {
    Vector3 GetPoint(float t) const { return a + t * t * (a - 2.f * b + c) + t * (2.f * b - 2.f * a); }

    // The length of the curve, approximated by this many straight pieces.
    float GetApproximateLength(int pieces) const {
        const float count = static_cast<float>(pieces);
        float length = 0;
        for (float i = 1; i <= count; ++i) length += glm::distance(GetPoint((i - 1) / count), GetPoint(i / count));
        return length;
    }

    Vector3 a, b, c;
};

}  // namespace Game
