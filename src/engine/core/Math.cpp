#include "engine/core/Math.h"

#include <charconv>
#include <cstdint>

#include "engine/data/TypeTable.h"

void Color::FromText(std::string_view text) {
    const char* end = text.data() + text.size();
    std::uint32_t bits = 0;
    const bool fits = text.starts_with('#') && (text.size() == 7 || text.size() == 9);
    if (!fits || std::from_chars(text.data() + 1, end, bits, 16).ptr != end)
        throw DataError("'" + std::string(text.substr(0, 40)) + "' is no colour");
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    const auto channel = [bits](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255; };
    *this = {channel(24), channel(16), channel(8), channel(0)};
}

Affine Affine::Of(Vector3 position, float rotation, Vector3 scale) {
    if (rotation == 0) return {{scale.x, 0}, {0, scale.y}, position, scale.z};
    const float cos = std::cos(glm::radians(rotation));
    const float sin = std::sin(glm::radians(rotation));
    return {Vector2(cos, sin) * scale.x, Vector2(-sin, cos) * scale.y, position, scale.z};
}

Affine Affine::Inverse() const {
    const float area = right.x * up.y - right.y * up.x;
    const float factor = area == 0 ? 0 : 1 / area;
    Affine inverse{Vector2(up.y, -right.y) * factor, Vector2(-up.x, right.x) * factor};
    inverse.depthScale = depthScale == 0 ? 0 : 1 / depthScale;
    inverse.origin = -inverse.Point(origin);
    return inverse;
}
