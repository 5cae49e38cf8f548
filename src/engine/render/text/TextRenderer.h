#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/text/TextLayout.h"

// A text in the world, in a box around its object's origin. Box and style are in units of art, so a size of 32 is as
// large beside a thing on the board as it is beside its picture in a dialog.
class TextRenderer : public Renderer {
public:
    std::string text;
    TextStyle style;
    Vector2 box{};  // zero: no limit
    Color color;    // over all, outline too
    int visibleLetters = -1;

    const TextLayout& Layout() const;

    void Draw(Painter& painter) override;
    std::optional<Rect> LocalBounds() const override;

    FIELDS(TextRenderer, Inherited<Sorted>(*this), text, style, box, color, visibleLetters)

private:
    mutable TextLayout layout;
};
