#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <glm/glm.hpp>
#include <string_view>

// The small values of geometry. X goes right, Y up; angles are degrees, against the clock.
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector2Int = glm::ivec2;
using Vector3Int = glm::ivec3;

// Half goes to the even neighbour, wherever a position becomes a cell.
inline int RoundToInt(float value) { return static_cast<int>(std::nearbyint(value)); }
inline int FloorToInt(float value) { return static_cast<int>(std::floor(value)); }
inline int CeilToInt(float value) { return static_cast<int>(std::ceil(value)); }
inline float Clamp01(float value) { return std::clamp(value, 0.f, 1.f); }

template <class T>
T LerpUnclamped(const T& from, const T& to, float share) {
    return from + (to - from) * share;
}
template <class T>
T Lerp(const T& from, const T& to, float share) {
    return LerpUnclamped(from, to, Clamp01(share));
}
inline float InverseLerp(float from, float to, float value) {
    return from == to ? 0 : Clamp01((value - from) / (to - from));
}

// Goes at most `step` far, and never beyond the target.
template <class T>
T MoveTowards(const T& from, const T& target, float step) {
    const float distance = glm::distance(from, target);
    return distance <= step || distance == 0 ? target : from + (target - from) / distance * step;
}

// Each channel from 0 to 1, not multiplied by alpha. White unless said otherwise.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    Color operator+(const Color& other) const { return {r + other.r, g + other.g, b + other.b, a + other.a}; }
    Color operator-(const Color& other) const { return {r - other.r, g - other.g, b - other.b, a - other.a}; }
    Color operator*(const Color& other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    Color operator*(float factor) const { return {r * factor, g * factor, b * factor, a * factor}; }
    bool operator==(const Color&) const = default;

    // "#RRGGBB" or "#RRGGBBAA".
    void FromText(std::string_view text);
};

struct Rect {
    Vector2 min{}, max{};

    static Rect Around(Vector2 center, Vector2 size) { return {center - size / 2.f, center + size / 2.f}; }

    Vector2 Size() const { return max - min; }
    Vector2 Center() const { return (min + max) / 2.f; }
    bool Contains(Vector2 at) const { return at.x >= min.x && at.x < max.x && at.y >= min.y && at.y < max.y; }
    bool Overlaps(const Rect& other) const {
        return min.x < other.max.x && other.min.x < max.x && min.y < other.max.y && other.min.y < max.y;
    }
    bool operator==(const Rect&) const = default;
};

inline Rect Union(const Rect& a, const Rect& b) { return {glm::min(a.min, b.min), glm::max(a.max, b.max)}; }

// Moves, turns and scales in the plane. Depth only moves and scales.
struct Affine {
    Vector2 right{1, 0};
    Vector2 up{0, 1};
    Vector3 origin{};
    float depthScale = 1;

    static Affine Of(Vector3 position, float rotation, Vector3 scale);

    Vector2 Direction(Vector2 local) const { return right * local.x + up * local.y; }
    Vector2 Point(Vector2 local) const { return Vector2(origin) + Direction(local); }
    Vector3 Point(Vector3 local) const { return origin + Vector3(Direction(local), local.z * depthScale); }

    // Combines two transforms; the inner one is applied first.
    Affine operator*(const Affine& inner) const {
        return {Direction(inner.right), Direction(inner.up), Point(inner.origin), depthScale * inner.depthScale};
    }
    Affine Inverse() const;  // of what has no area: everything goes to zero
};

template <>
struct std::hash<Vector2Int> {
    std::size_t operator()(Vector2Int cell) const {
        return static_cast<std::size_t>(static_cast<unsigned>(cell.x)) * 65'599 + static_cast<unsigned>(cell.y);
    }
};
template <>
struct std::hash<Vector3Int> {
    std::size_t operator()(Vector3Int cell) const {
        return std::hash<Vector2Int>()(cell) * 65'599 + static_cast<unsigned>(cell.z);
    }
};
