// The font goes into the game twice: as its file, for shaping, and as distance fields of all its glyphs, since players
// type letters that no text of ours has.

#include "tools/packer/pictures/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H

#include <bit>
#include <numeric>

#include "engine/data/Text.h"
#include "engine/render/Blocks.h"
#include "engine/render/text/Font.h"

namespace Pack {
namespace {

constexpr std::string_view fontFile = "/usr/share/fonts/truetype/manrope/Manrope-ExtraBold.ttf";
constexpr std::string_view glyphKind = "glyph in the font for";
constexpr int fieldWidth = 1024;
constexpr int fineness = 3;  // dots that are drawn for each pixel of a field; odd, so that one of them is its middle

// Rectangles laid out in rows on a sheet of a given width, the highest first.
struct Shelves {
    Shelves(const std::vector<Vector2Int>& sizes, int width) : corners(sizes.size()), size(width, 0) {
        std::vector<int> order(sizes.size());
        std::iota(order.begin(), order.end(), 0);
        std::ranges::sort(order, {}, [&](int i) { return std::pair(-sizes[i].y, i); });
        Vector2Int next{width, 0};
        for (const int i : order) {
            if (next.x + sizes[i].x > width) next = {0, size.y};
            corners[i] = next;
            next.x += sizes[i].x;
            size.y = std::max(size.y, next.y + sizes[i].y);
        }
    }

    std::vector<Vector2Int> corners;  // in the order of the sizes
    Vector2Int size;
};

struct GlyphField {
    Vector2Int size{};
    Vector2 topLeft{};  // seen from the pen
    std::string values;
};

struct MissingGlyphs : OrderedSet<std::string> {};  // each with the file that wants it

struct Typeface {
    explicit Typeface(std::string_view file) {
        FT_Init_FreeType(&library);
        if (!FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(file.data()), file.size(), 0, &face)) return;
        FT_Done_FreeType(library);
        throw DataError(fmt::format("{} is no font", fontFile));
    }
    Typeface(const Typeface&) = delete;
    ~Typeface() { FT_Done_FreeType(library); }

    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

// By the number of the glyph; those without ink stay empty. The distances are taken from a picture of the glyph and not
// from its outlines, for where those overlap, as in œ, some lie inside the ink.
std::vector<GlyphField> DrawFields(std::string_view file) {
    const auto [library, face] = Typeface(file);
    FT_Set_Pixel_Sizes(face, 0, fineness * Font::glyphPixels);
    const int spread = fineness * Font::spreadPixels;
    FT_Property_Set(library, "bsdf", "spread", &spread);

    std::vector<GlyphField> fields(face->num_glyphs);
    for (FT_UInt glyph = 0; glyph < fields.size(); ++glyph) {
        if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_RENDER) || face->glyph->bitmap.rows == 0) continue;
        if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_SDF)) continue;
        const FT_Bitmap& fine = face->glyph->bitmap;
        GlyphField& field = fields[glyph];
        field.size = Vector2Int(fine.width, fine.rows) / fineness;
        field.topLeft = Vector2(face->glyph->bitmap_left, face->glyph->bitmap_top) / float{fineness};
        for (int y = fineness / 2; y < field.size.y * fineness; y += fineness)
            for (int x = fineness / 2; x < field.size.x * fineness; x += fineness)
                field.values += static_cast<char>(fine.buffer[y * fine.pitch + x]);
    }
    return fields;
}

std::string MakeAsset(std::string_view file) {
    const std::vector<GlyphField> fields = DrawFields(file);
    std::vector<Vector2Int> sizes;
    for (const GlyphField& field : fields) sizes.push_back(field.size);
    const Shelves shelves(sizes, fieldWidth);

    std::string sheet(shelves.size.x * shelves.size.y, '\0');
    std::vector<Font::Glyph> glyphs(fields.size());
    for (std::size_t i = 0; i < fields.size(); ++i) {
        const auto& [size, topLeft, values] = fields[i];
        if (values.empty()) continue;
        const Vector2Int corner = shelves.corners[i];
        for (int row = 0; row < size.y; ++row)
            values.copy(&sheet[(corner.y + row) * fieldWidth + corner.x], size.x, row * size.x);
        // Half a pixel short of the edge, where the neighbour begins to show.
        const Vector2 low(0.5f, size.y - 0.5f), high(size.x - 0.5f, 0.5f);
        const auto place = [&](Vector2 at) {
            return Vector2(topLeft.x + at.x, topLeft.y - at.y) / float{Font::glyphPixels};
        };
        const auto uv = [&](Vector2 at) {
            return glm::u16vec2((Vector2(corner) + at) / Vector2(shelves.size) * 65535.f + 0.5f);
        };
        glyphs[i] = {{place(low), place(high)}, {uv(low), uv({high.x, low.y}), uv(high), uv({low.x, high.y})}};
    }
    std::string asset;
    AppendBlock(asset, file);
    AppendBlock(asset, glyphs);
    AppendBlock(asset, std::array{shelves.size});
    AppendBlock(asset, sheet);
    return asset;
}

// Of a character beyond ASCII that takes two or three bytes.
std::string ToUtf8(char32_t character) {
    const auto following = [&](int shift) { return static_cast<char>(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x800) return {static_cast<char>(0xC0 | character >> 6), following(0)};
    return {static_cast<char>(0xE0 | character >> 12), following(6), following(0)};
}

void ProvideGlyphs(Packer& packer, std::string_view file) {
    const Typeface typeface(file);
    for (const char32_t space : {0x2009, 0x202F}) packer.Provide(glyphKind, ToUtf8(space));  // shaping makes these up
    FT_UInt glyph = 0;
    for (FT_ULong character = FT_Get_First_Char(typeface.face, &glyph); glyph;
         character = FT_Get_Next_Char(typeface.face, character, &glyph))
        if (character >= 0x80) packer.Provide(glyphKind, ToUtf8(character));
}

void PackFont(Packer& packer) {
    const std::string file = packer.Read(fontFile);
    ProvideGlyphs(packer, file);
    packer.Write("Font", "main", Cached({"font 4", file}, [&] { return MakeAsset(file); }));
    // The tool windows draw their own glyphs.
    packer.Write("ToolFont", "plain", packer.Read(ReplaceAll(fontFile, "ExtraBold", "Medium")));
    packer.Write("ToolFont", "bold", packer.Read(ReplaceAll(fontFile, "ExtraBold", "Bold")));
}

const Step step("font", 10, PackFont);

}  // namespace

void RequireGlyphs(Packer& packer, std::string_view text, const Place& place) {
    while (!text.empty()) {
        const unsigned char first = text.front();
        const std::string_view character = text.substr(0, first < 0x80 ? 1 : std::countl_one(first));
        // Once for each file, since a text in a new alphabet may lack them all.
        if (first >= 0x80 && !packer.IsProvided(glyphKind, character)) {
            auto& told = packer.Shared<MissingGlyphs>();
            const std::string missing = fmt::format("{} {}", character, place.file);
            if (!told.Contains(missing)) packer.Require(glyphKind, character, place);
            told.Add(missing);
        }
        text.remove_prefix(character.size());
    }
}

}  // namespace Pack
