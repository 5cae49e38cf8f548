/*
 * Makes a picture by recording a DrawList, letting the Gpu draw it into a RenderTarget of the
 * screen's size and reading the pixels back. Take records the whole screen, TakePicture a single
 * camera, and both end in Render. Rows are stored from the bottom up, which At and Save rely on.
 */
#include "engine/render/Screenshot.h"

#include <fmt/format.h>
#include <png.h>

#include "engine/render/Camera.h"
#include "engine/render/DrawOrder.h"
#include "engine/render/Screen.h"
#include "engine/render/gl/Gpu.h"

static Screenshot Render(DrawList& list) {
    Screenshot shot{Screen::Current().Size()};
    Gpu& gpu = Gpu::Current();
    const RenderTarget target(shot.size);
    gpu.DrawTo(target, list);
    shot.pixels.resize(shot.size.x * shot.size.y);
    // Reads from the framebuffer that is bound, so it has to come after DrawTo and while the
    // target exists. OpenGL delivers the bottom row first.
    glReadPixels(0, 0, shot.size.x, shot.size.y, GL_RGBA, GL_UNSIGNED_BYTE, shot.pixels.data());
    return shot;
}

Screenshot Screenshot::Take() {
    DrawList list;
    DrawOrder::Current().RecordScreen(list, Screen::Current().Size());
    return Render(list);
}

Screenshot Screenshot::TakePicture(const Camera& camera, std::uint32_t cameraMask) {
    DrawList list;
    list.Begin(Screen::Current().Size(), camera.backgroundColor);
    const DrawOrder::View view{camera.View(), cameraMask};
    DrawOrder::Current().Record(list, {&view, 1});
    return Render(list);
}

Color Screenshot::At(Vector2Int pixel) const {
    // In a picture 100 wide, the pixel (3, 2) is entry 203. An index past the end throws
    // std::out_of_range.
    const glm::vec4 color = glm::vec4(pixels.at(pixel.y * size.x + pixel.x)) / 255.f;
    return {color.r, color.g, color.b, color.a};
}

void Screenshot::Save(const std::filesystem::path& file) const {
    png_image image{.version = PNG_IMAGE_VERSION, .format = PNG_FORMAT_RGBA, .flags = PNG_IMAGE_FLAG_FAST};
    image.width = size.x;
    image.height = size.y;
    // The negative stride tells libpng that the rows lie from bottom to top; without it the file
    // would be upside down.
    if (!png_image_write_to_file(&image, file.c_str(), false, pixels.data(), -4 * size.x, nullptr))
        throw std::runtime_error(fmt::format("The picture {} cannot be written: {}", file.string(), image.message));
}
