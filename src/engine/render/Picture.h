#pragma once

#include <array>
#include <cstdint>
#include <glm/gtc/type_precision.hpp>
#include <string>

#include "engine/render/Sprite.h"

struct TextureContent;

// What stands behind a sprite. The packer writes one for each file, followed by the pixels of its slot: the rectangle
// that it takes in the atlas. "Shares" go from 0 at the picture's lower left to 1 at its upper right.
struct Picture {
    static constexpr int levels = 4;                  // each half as large as the one before
    static constexpr int margin = 1 << (levels - 1);  // a pixel of the smallest level, so that no neighbour bleeds in
    static constexpr int coverSteps = 32;

    // How far a row of patches has any ink, and its longest stretch without a hole, in 255ths of the width.
    struct Row {
        std::uint8_t inkBegin = 0, inkEnd = 255, solidBegin = 0, solidEnd = 0;
    };

    Vector2 size{};
    Vector2 pivot{0.5f};
    Borders borders;
    float overhang = 0;
    Rect ink{{0, 0}, {1, 1}};  // in shares; only this much of it is in the atlas

    // The least quad around the ink, in shares: a diamond where that saves much, as for the ground.
    std::array<Vector2, 4> hull{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    std::array<glm::u16vec2, 4> hullUv{};
    Rect uv{{0, 0}, {1, 1}};                        // where the shares 0 and 1 are in the slot
    std::array<std::uint32_t, coverSteps> cover{};  // a bit for each patch that is mostly opaque
    std::array<Row, coverSteps> rows{};

    Vector2Int slotSize{};              // of the largest level
    std::uint32_t packedBytes = 0;      // of the pixels, which follow it in its package
    const char* packed = nullptr;       // set by Read: where they begin
    TextureContent* texture = nullptr;  // for one that is not from a file

    // The picture that lies in an asset. Throws DataError when its sizes and numbers cannot be right.
    static Picture Read(std::string_view bytes);

    // Rows from the top, multiplied by alpha.
    std::string UnpackPixels(int level) const;

    glm::u16vec2 UvAt(Vector2 share) const { return glm::clamp(uv.min + share * uv.Size(), 0.f, 1.f) * 65535.f + 0.5f; }
    void PlaceHull() {
        for (int i = 0; i < 4; ++i) hullUv[i] = UvAt(hull[i]);
    }
};
