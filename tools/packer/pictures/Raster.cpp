#include "tools/packer/pictures/Raster.h"

#include <libdeflate.h>
#include <librsvg/rsvg.h>

#include "engine/data/Text.h"
#include "engine/render/Blocks.h"
#include "engine/render/Picture.h"

namespace Pack {
namespace {

constexpr float inkMargin = 3;               // pixels; the smaller levels smear the ink outward
constexpr float groundSlope = 72.f / 120.f;  // of a cell's sides

// Rows from the top; in memory a pixel is blue, green, red and alpha, multiplied by alpha.
struct Image {
    explicit Image(Vector2Int size) : size(size), pixels(size.x * size.y) {}

    using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;
    Surface AsSurface() {
        auto* bytes = reinterpret_cast<unsigned char*>(pixels.data());
        return {cairo_image_surface_create_for_data(bytes, CAIRO_FORMAT_ARGB32, size.x, size.y, 4 * size.x),
                cairo_surface_destroy};
    }
    template <class Callback>
    void Paint(Callback callback) {
        const Surface surface = AsSurface();
        cairo_t* canvas = cairo_create(surface.get());
        callback(canvas);
        cairo_destroy(canvas);
    }
    // `beyond` says what lies outside the other one.
    void CopyFrom(Image& other, Vector2 otherCorner, double scale, cairo_extend_t beyond) {
        Paint([&](cairo_t* canvas) {
            cairo_scale(canvas, scale, scale);
            cairo_set_source_surface(canvas, other.AsSurface().get(), otherCorner.x, otherCorner.y);
            cairo_pattern_set_extend(cairo_get_source(canvas), beyond);
            cairo_pattern_set_filter(cairo_get_source(canvas), CAIRO_FILTER_BILINEAR);
            cairo_paint(canvas);
        });
    }

    Vector2Int size;
    std::vector<std::uint32_t> pixels;
};

Image DrawSvg(const RasterJob& job) {
    const auto bytes = [](std::string_view text) { return reinterpret_cast<const guint8*>(text.data()); };
    Image image(glm::ceil(job.size * job.zoom));
    GError* error = nullptr;
    if (RsvgHandle* svg = rsvg_handle_new_from_data(bytes(job.svg), job.svg.size(), &error)) {
        const RsvgRectangle area{0, 0, job.size.x * job.zoom, job.size.y * job.zoom};
        if (rsvg_handle_set_stylesheet(svg, bytes(job.styleSheet), job.styleSheet.size(), &error))
            image.Paint([&](cairo_t* canvas) { rsvg_handle_render_document(svg, canvas, &area, &error); });
        g_object_unref(svg);
    }
    if (!error) return image;
    // "XML parse error: Error domain 1 code 77 on line 73 column 1 of data: Premature end ...", in which the line
    // counts the shared gradients.
    const std::string all = error->message;
    g_error_free(error);
    const std::size_t reason = all.find(" of data: ");
    throw DataError(std::string(Trim(reason == all.npos ? all : all.substr(reason + 10))));
}

// The ink's extent, upright and along the sides of a cell, in pixels from the upper left.
struct Extent {
    explicit Extent(const Image& image) {
        for (int y = 0; y < image.size.y; ++y) {
            const std::uint32_t* row = &image.pixels[y * image.size.x];
            int first = 0, end = image.size.x;
            while (first < end && row[first] >> 24 == 0) ++first;
            while (first < end && row[end - 1] >> 24 == 0) --end;
            if (first == end) continue;
            for (const Vector2 point : {Vector2(first, y + 0.5f), Vector2(end, y + 0.5f)}) {
                const Vector2 aslant(point.y + groundSlope * point.x, point.y - groundSlope * point.x);
                upright = Union(upright, {point - inkMargin, point + inkMargin});
                slanted = Union(slanted, {aslant - inkMargin, aslant + inkMargin});
            }
        }
        const Rect whole{{}, image.size};
        if (upright.min.x > upright.max.x) upright = whole, slanted = {Vector2(-1e6f), Vector2(1e6f)};
        upright = {glm::max(upright.min, whole.min), glm::min(upright.max, whole.max)};
    }

    bool DiamondIsSmaller() const {
        return slanted.Size().x * slanted.Size().y / (2 * groundSlope) < 0.8f * upright.Size().x * upright.Size().y;
    }
    std::array<Vector2, 4> Diamond() const {
        const auto corner = [](float sum, float difference) {
            return Vector2((sum - difference) / (2 * groundSlope), (sum + difference) / 2);
        };
        const auto [low, high] = slanted;
        return {corner(low.x, low.y), corner(low.x, high.y), corner(high.x, high.y), corner(high.x, low.y)};
    }

    Rect upright{Vector2(1e9f), Vector2(-1e9f)}, slanted = upright;
};

std::array<std::uint32_t, Picture::coverSteps> CoverOf(const Image& image) {
    std::array<std::uint32_t, Picture::coverSteps> cover{};
    for (int row = 0; row < Picture::coverSteps; ++row)
        for (int column = 0; column < Picture::coverSteps; ++column) {
            const Vector2 share = Vector2(column + 0.5f, Picture::coverSteps - row - 0.5f) / float{Picture::coverSteps};
            const Vector2Int pixel = share * Vector2(image.size);
            if (image.pixels[pixel.y * image.size.x + pixel.x] >> 24 >= 64) cover[row] |= 1u << column;
        }
    return cover;
}

// `row` counts from the bottom.
Picture::Row MeasureRow(const Image& image, int row) {
    const int top = image.size.y * (Picture::coverSteps - 1 - row) / Picture::coverSteps;
    const int end = CeilToInt(static_cast<float>(image.size.y) * (Picture::coverSteps - row) / Picture::coverSteps);
    const auto down = [&](int x) { return static_cast<std::uint8_t>(255 * x / image.size.x); };
    const auto up = [&](int x) { return static_cast<std::uint8_t>((255 * x + image.size.x - 1) / image.size.x); };
    Picture::Row measured{255, 0, 0, 0};
    const std::uint32_t* pixels = image.pixels.data();
    for (int x = 0, solidFrom = 0; x < image.size.x; ++x) {
        std::uint32_t any = 0, all = ~0u;
        for (int y = top; y < end; ++y) any |= pixels[y * image.size.x + x], all &= pixels[y * image.size.x + x];
        if (any >> 24) measured.inkBegin = std::min(measured.inkBegin, down(x)), measured.inkEnd = up(x + 1);
        if (all >> 24 != 255) solidFrom = x + 1;
        else if (down(x + 1) - up(solidFrom) > measured.solidEnd - measured.solidBegin)
            measured.solidBegin = up(solidFrom), measured.solidEnd = down(x + 1);
    }
    return measured;
}

std::string Deflated(std::vector<std::uint32_t> pixels) {
    for (std::uint32_t *pixel = pixels.data(), *end = pixel + pixels.size(); pixel != end; ++pixel)
        *pixel = (*pixel & 0xFF00FF00) | (*pixel >> 16 & 0xFF) | (*pixel & 0xFF) << 16;  // red first

    libdeflate_compressor* compressor = libdeflate_alloc_compressor(6);
    std::string deflated(libdeflate_deflate_compress_bound(compressor, 4 * pixels.size()), '\0');
    deflated.resize(
        libdeflate_deflate_compress(compressor, pixels.data(), 4 * pixels.size(), deflated.data(), deflated.size()));
    libdeflate_free_compressor(compressor);
    return deflated;
}

std::string PackLevels(Image level, bool tile) {
    std::string blocks;
    for (int halved = 0; halved < Picture::levels; ++halved) {
        AppendBlock(blocks, Deflated(level.pixels));
        Image half(level.size / 2);
        // Where two soft edges meet, the sea shows through: tiles get coats until theirs are nearly opaque again.
        for (int coat = 0; coat < (tile ? 3 : 1); ++coat) half.CopyFrom(level, {}, 0.5, CAIRO_EXTEND_PAD);
        level = std::move(half);
    }
    return blocks;
}

}  // namespace

std::string Rasterise(const RasterJob& job) {
    Image image = DrawSvg(job);
    const Vector2 pixels = job.size * job.zoom;
    const Extent extent(image);
    const bool diamond = job.trim && extent.DiamondIsSmaller();
    const Rect ink = job.trim ? extent.upright : Rect{{}, pixels};
    const std::array<Vector2, 4> hull =
        diamond ? extent.Diamond()
                : std::array{ink.min, Vector2(ink.min.x, ink.max.y), ink.max, Vector2(ink.max.x, ink.min.y)};

    Picture picture;
    std::memset(static_cast<void*>(&picture), 0,
                sizeof picture);  // the gaps too, so that the same picture gives the same bytes
    const auto toShare = [&](Vector2 pixel) { return Vector2(pixel.x / pixels.x, 1 - pixel.y / pixels.y); };
    picture.size = job.size;
    picture.ink = {toShare({ink.min.x, ink.max.y}), toShare({ink.max.x, ink.min.y})};
    std::ranges::transform(hull, picture.hull.begin(), toShare);
    picture.cover = CoverOf(image);
    for (int row = 0; row < Picture::coverSteps; ++row) picture.rows[row] = MeasureRow(image, row);

    // The slot begins on a pixel of the smallest level, so a picture's own edges stay sharp in all of them.
    constexpr float margin = Picture::margin;
    Rect kept = ink;
    for (const Vector2 corner : hull) kept = Union(kept, {corner, corner});
    kept = {(glm::floor(kept.min / margin) - 1.f) * margin, (glm::ceil(kept.max / margin) + 1.f) * margin};
    picture.slotSize = kept.Size();
    picture.uv = {(Vector2(0, pixels.y) - kept.min) / kept.Size(), (Vector2(pixels.x, 0) - kept.min) / kept.Size()};
    picture.PlaceHull();

    // A picture that fills its box goes on beyond it, or its edges would fade.
    Image slot(picture.slotSize);
    slot.CopyFrom(image, -kept.min, 1, diamond ? CAIRO_EXTEND_NONE : CAIRO_EXTEND_PAD);
    const std::string levels = PackLevels(std::move(slot), job.tile);
    picture.packedBytes = levels.size();
    std::string asset;
    AppendBlock(asset, std::span(&picture, 1));
    return asset + levels;
}

}  // namespace Pack
