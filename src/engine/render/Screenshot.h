#pragma once

#include <filesystem>
#include <glm/gtc/type_precision.hpp>
#include <vector>

#include "engine/core/Math.h"

class Camera;

// What the screen shows at this moment, as pixels. It needs no window, and changes nothing in the game.
struct Screenshot {
    static Screenshot Take();
    // What one camera alone would show if it saw these object layers.
    static Screenshot TakePicture(const Camera& camera, std::uint32_t cameraMask);

    Color At(Vector2Int pixel) const;  // from the lower left
    // As PNG. Throws when the file cannot be written.
    void Save(const std::filesystem::path& file) const;

    Vector2Int size{};
    std::vector<glm::u8vec4> pixels;
};
