#pragma once

#include "engine/render/DrawList.h"

// The land has several layers at each pixel, and none of them changes while the camera stands. So once the part of the
// list that Painter::BeginStill marks has been the same for a while, it is drawn into a texture, which from then on
// takes its place.
class StillPart {
public:
    void Replace(DrawList& list);

private:
    bool IsIn(const DrawList& list, const DrawList::Run& run) const;
    void Take(const DrawList& list, const DrawList::Run& run);

    DrawList part;     // as it was last seen
    int pictures = 0;  // that have shown it since
    std::shared_ptr<TextureContent> texture;
};
