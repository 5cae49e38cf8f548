#pragma once

#include <array>
#include <glm/gtc/type_precision.hpp>
#include <span>
#include <string>

#include "engine/core/Math.h"

struct hb_buffer_t;
struct hb_font_t;

// The game's one font: its glyphs as distance fields in one texture, and the shaping of characters into them.
// Lengths are shares of the font size.
class Font {
public:
    static constexpr int glyphPixels = 40, spreadPixels = 8;
    static constexpr float fieldWidth = 2.f * spreadPixels / glyphPixels;  // from the value 0 to 1; the edge is at half
    static constexpr float widestOutline = 0.18f;
    static constexpr float capHeight = 0.72f;

    struct Glyph {
        Rect rect;  // from the pen; without area where nothing is drawn
        std::array<glm::u16vec2, 4> uvs{};
    };
    struct Shaped {
        int glyph = -1;
        float advance = 0;
    };

    static Font& Current();
    Font();                                 // that of the content
    explicit Font(std::string_view bytes);  // throws DataError for a damaged one
    Font(const Font&) = delete;
    ~Font();

    // One result for each character. One that the font lacks shows as a question mark.
    void Shape(std::u32string_view text, std::vector<Shaped>& shaped);

    std::span<const Glyph> glyphs;
    Vector2Int fieldSize{};
    std::span<const char> field;  // a byte a pixel

private:
    hb_font_t* font;
    hb_buffer_t* buffer;
    float unitsPerSize;
};
