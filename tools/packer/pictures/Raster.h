#pragma once

#include <string>

#include "engine/core/Math.h"

namespace Pack {

struct RasterJob {
    std::string svg;  // complete, with its gradients
    std::string_view styleSheet;
    Vector2 size;  // of its view box
    float zoom;    // pixels for one of these units
    bool trim;     // leave out what is transparent around it
    bool tile;     // lies edge to edge with others
};

// The asset of a picture: a Picture and its pixels. Throws DataError for what is no SVG.
std::string Rasterise(const RasterJob& job);

}  // namespace Pack
