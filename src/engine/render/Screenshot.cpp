#include "engine/render/Screenshot.h"

#include <fmt/format.h>
#include <png.h>

#include "engine/render/DrawOrder.h"
#include "engine/render/Screen.h"
#include "engine/render/gl/Gpu.h"

Screenshot Screenshot::Take() {
    Screenshot shot{Screen::Current().Size()};
    DrawList list;
    DrawOrder::Current().RecordScreen(list, shot.size);
    Gpu& gpu = Gpu::Current();
    const RenderTarget target(shot.size);
    gpu.DrawTo(target, list);
    shot.pixels.resize(shot.size.x * shot.size.y);
    glReadPixels(0, 0, shot.size.x, shot.size.y, GL_RGBA, GL_UNSIGNED_BYTE, shot.pixels.data());
    return shot;
}

Color Screenshot::At(Vector2Int pixel) const {
    const glm::vec4 color = glm::vec4(pixels.at(pixel.y * size.x + pixel.x)) / 255.f;
    return {color.r, color.g, color.b, color.a};
}

void Screenshot::Save(const std::filesystem::path& file) const {
    png_image image{.version = PNG_IMAGE_VERSION, .format = PNG_FORMAT_RGBA, .flags = PNG_IMAGE_FLAG_FAST};
    image.width = size.x;
    image.height = size.y;
    if (!png_image_write_to_file(&image, file.c_str(), false, pixels.data(), -4 * size.x, nullptr))
        throw std::runtime_error(fmt::format("The picture {} cannot be written: {}", file.string(), image.message));
}
