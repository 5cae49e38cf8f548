/*
 * Fills a texture either with pixels or with a recorded DrawList that is drawn later. Each way
 * ends in Renew, which replaces the content by a new object instead of changing the old one, so
 * `content` is never null after construction. The loaders store rows from the bottom up, with
 * colours multiplied by their alpha.
 */
#include "engine/render/Texture.h"

#include <png.h>

#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/DrawOrder.h"
#include "engine/render/Picture.h"
#include "engine/render/Screen.h"

namespace {

constexpr int blurredHeight = 180;  // blurring begins with a small picture, whatever the screen
constexpr unsigned largestSide = 4096;

}  // namespace

// One transparent pixel with a size of zero, so that an unfilled texture has content too.
Texture::Texture() { Renew({1, 1}, {}).pixels.assign(4, '\0'); }

Texture::~Texture() = default;

Vector2Int Texture::Size() const { return content->picture.size; }

const Picture& Texture::AsPicture() const { return content->picture; }

TextureContent& Texture::Renew(Vector2Int pixels, Vector2 size) {
    content = std::make_shared<TextureContent>();
    content->size = pixels;
    // `pixels` is the resolution and `size` what layouts measure; the two differ for a blurred
    // screen. The picture points back to its content without owning it.
    content->picture = {.size = size, .texture = content.get()};
    content->picture.PlaceHull();
    // Marks every patch as covered, so hit tests succeed on the whole rectangle, transparent
    // pixels included.
    content->picture.cover.fill(~0u);
    return *content;
}

void Texture::CaptureScreen(Blur blur, std::uint32_t cullingMask) {
    const Vector2 screen = Screen::Current().Size();
    // On a screen of 1600 x 900 the scale is 180 / 900 = 0.2, which gives 320 x 180 pixels, while
    // the picture keeps the screen's size.
    const float scale = blur == Blur::Yes ? blurredHeight / std::min(screen.x, screen.y) : 1;
    auto list = std::make_unique<DrawList>();
    DrawOrder::Current().RecordScreen(*list, glm::round(screen * scale), cullingMask);
    Renew(list->pixels, screen).blurred = blur == Blur::Yes;
    content->list = std::move(list);
    content->picture.rows.fill({.solidEnd = 255});
}

void Texture::Render(const Camera& camera, Vector2Int pixels, std::uint32_t cullingMask) {
    // At least one pixel, as the height is a divisor below.
    pixels = glm::max(pixels, 1);
    auto list = std::make_unique<DrawList>();
    list->Begin(pixels, {0, 0, 0, 0});
    // orthographicSize is half the visible height. With 5 and 400 x 200 pixels, the view is 20 x
    // 10 units.
    const Vector2 seen = Vector2(pixels) * (2 * camera.orthographicSize / pixels.y);
    const DrawOrder::View view{Rect::Around(camera.Object().Position(), seen), cullingMask};
    DrawOrder::Current().Record(*list, {&view, 1});
    Renew(pixels, pixels).list = std::move(list);
}

bool Texture::LoadPng(std::string_view bytes) {
    png_image image{.version = PNG_IMAGE_VERSION};
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return false;
    // The header has told the size by now, so an oversized picture is refused before memory is
    // taken for its pixels. As png_image_finish_read is not reached, the image has to be freed
    // here.
    if (image.width > largestSide || image.height > largestSide) {
        png_image_free(&image);
        return false;
    }
    image.format = PNG_FORMAT_RGBA;
    const Vector2Int size(image.width, image.height);
    std::string pixels(4 * size.x * size.y, '\0');
    if (!png_image_finish_read(&image, nullptr, pixels.data(), -4 * size.x, nullptr)) return false;
    for (std::size_t at = 0; at < pixels.size(); at += 4) {
        auto* pixel = reinterpret_cast<unsigned char*>(&pixels[at]);
        // Multiplies the colours by their alpha, rounding down: 200 at alpha 128 becomes 100.
        for (int channel = 0; channel < 3; ++channel) pixel[channel] = pixel[channel] * pixel[3] / 255;
    }
    LoadPixels(size, std::move(pixels));
    return true;
}

// Takes the bytes as they are, so they have to come as LoadPng passes them: four to a pixel,
// bottom row first, already multiplied by alpha.
void Texture::LoadPixels(Vector2Int size, std::string pixels) { Renew(size, size).pixels = std::move(pixels); }
