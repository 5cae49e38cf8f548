/*
 * Opens the packed font and uses HarfBuzz to find the glyph and advance of each character. The
 * constructor takes the blocks in the order they were packed and rejects data whose parts do not
 * match. HarfBuzz reads the font's file where it lies, so the bytes must outlive the Font. Shape
 * reuses one buffer for all texts and overwrites its contents with every call that has text.
 */
#include "engine/render/text/Font.h"

#include <hb.h>

#include "engine/content/AssetCheck.h"
#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/render/Blocks.h"

// Also keeps the product of both sides within an int: 4096 times 4096 is 16777216.
static constexpr int largestFieldSide = 4096;

static const AssetCheck check("Font", [](std::string_view bytes) { Font{bytes}; });

Font& Font::Current() { return Frame::Current().Room<Font>(); }

Font::Font() : Font(Content::Current().Get("Font", "main")) {}

Font::Font(std::string_view bytes) {
    BlockReader blocks(bytes);
    const auto file = blocks.Next<char>();
    glyphs = blocks.Next<Glyph>();
    fieldSize = blocks.One<Vector2Int>();
    field = blocks.Next<char>();
    CheckAsset(IsUpTo(fieldSize.x, largestFieldSide) && IsUpTo(fieldSize.y, largestFieldSide) && !field.empty() &&
                   std::ssize(field) == fieldSize.x * fieldSize.y,
               "the texture of the font is not of its size");
    for (const Glyph& glyph : glyphs) CheckAsset(AreModest(glyph.rect), "a glyph has a wild number");

    hb_blob_t* blob = hb_blob_create(file.data(), file.size(), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, 0);
    unitsPerSize = hb_face_get_upem(face);
    // HarfBuzz's glyph numbers index `glyphs`, so both must count the same. The font holds on to
    // its face, and the face to the blob, which is why both can be released here, before the check
    // may throw.
    font = hb_face_get_glyph_count(face) == glyphs.size() && !glyphs.empty() ? hb_font_create(face) : nullptr;
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    CheckAsset(font, "the file of the font does not belong to its glyphs");
    // Made after the last check, as no destructor runs when a constructor throws.
    buffer = hb_buffer_create();
}

Font::~Font() {
    hb_buffer_destroy(buffer);
    hb_font_destroy(font);
}

void Font::Shape(std::u32string_view text, std::vector<Shaped>& shaped) {
    // Letters appear, change colour and break one by one, so none are joined or swapped.
    static constexpr hb_feature_t features[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u},
                                                {HB_TAG('c', 'a', 'l', 't'), 0, 0, ~0u},
                                                {HB_TAG('l', 'o', 'c', 'l'), 0, 0, ~0u}};
    shaped.assign(text.size(), {});
    if (text.empty()) return;
    hb_codepoint_t questionMark = 0;
    hb_font_get_nominal_glyph(font, '?', &questionMark);
    hb_buffer_clear_contents(buffer);
    hb_buffer_set_not_found_glyph(buffer, questionMark);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(text.data()), text.size(), 0, text.size());
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(font, buffer, features, std::size(features));

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, nullptr);
    for (unsigned i = 0; i < count; ++i) {
        // With UTF-32 input the cluster is the index of the character. Several glyphs of one
        // character add up their advances. Characters merged into an earlier one keep no glyph and
        // no advance.
        Shaped& letter = shaped[infos[i].cluster];
        letter.advance += positions[i].x_advance / unitsPerSize;
        const unsigned glyph = infos[i].codepoint;
        // The first glyph with an area wins. A space has none, so it keeps -1 and only moves the
        // pen.
        if (letter.glyph < 0 && glyph < glyphs.size() && glyphs[glyph].rect.Size().x > 0) letter.glyph = glyph;
    }
}
