/*
 * Reads a picture's record from an asset and unpacks its pixels on request. Read checks the
 * numbers and notes where the packed bytes begin; UnpackPixels relies on both to find and inflate
 * one level.
 */
#include "engine/render/Picture.h"

#include <libdeflate.h>

#include "engine/content/AssetCheck.h"
#include "engine/render/Blocks.h"

namespace {

constexpr int largestSlot = 4096;

// Unpacks every level as well, because Read alone does not notice damaged pixels.
const AssetCheck check("Picture", [](std::string_view bytes) {
    const Picture picture = Picture::Read(bytes);
    for (int level = 0; level < Picture::levels; ++level) picture.UnpackPixels(level);
});

// A multiple of the margin, 8, can be halved for each smaller level without a remainder: 24, 12,
// 6, 3.
bool IsSlotSide(int pixels) { return pixels > 0 && pixels <= largestSlot && pixels % Picture::margin == 0; }

}  // namespace

Picture Picture::Read(std::string_view bytes) {
    BlockReader blocks(bytes);
    Picture picture = blocks.One<Picture>();
    // Points into `bytes` without copying, so these must outlive any use of UnpackPixels.
    picture.packed = bytes.data() + (bytes.size() - blocks.BytesLeft());
    const auto& [left, bottom, right, top] = picture.borders;
    // A pointer stored in a file would mean nothing in memory.
    CheckAsset(!picture.texture, "a picture names a texture");
    CheckAsset(picture.packedBytes <= blocks.BytesLeft(), "the pixels of a picture are cut short");
    CheckAsset(IsSlotSide(picture.slotSize.x) && IsSlotSide(picture.slotSize.y), "a picture has a wrong pixel size");
    CheckAsset(AreModest(picture.size, picture.pivot, picture.borders, picture.overhang, picture.ink, picture.hull,
                         picture.uv),
               "a picture has a wild number");
    CheckAsset(picture.size.x >= 1 && picture.size.y >= 1, "a picture has no size");
    CheckAsset(
        std::min({left, bottom, right, top}) >= 0 && left + right <= picture.size.x && bottom + top <= picture.size.y,
        "the borders of a picture overlap");
    return picture;
}

std::string Picture::UnpackPixels(int level) const {
    BlockReader blocks({packed, packedBytes});
    std::span<const char> deflated;
    // Levels lie one after another, largest first, so level 2 takes the third block.
    for (int i = 0; i <= level; ++i) deflated = blocks.Next<char>();

    std::string pixels(4 * (slotSize.x >> level) * (slotSize.y >> level), '\0');
    libdeflate_decompressor* decompressor = libdeflate_alloc_decompressor();
    // With null for the actual size, libdeflate also reports failure when the data fills less than
    // the whole buffer.
    const auto result = libdeflate_deflate_decompress(decompressor, deflated.data(), deflated.size(), pixels.data(),
                                                      pixels.size(), nullptr);
    libdeflate_free_decompressor(decompressor);
    if (result != LIBDEFLATE_SUCCESS) throw DataError("the pixels of a picture are damaged");
    return pixels;
}
