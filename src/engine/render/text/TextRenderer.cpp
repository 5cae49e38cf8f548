/*
 * Draws a text and reports its bounds, both from one cached layout brought up to date on demand.
 */
#include "engine/render/text/TextRenderer.h"

#include "engine/core/ComponentClass.h"
#include "engine/render/Painter.h"

COMPONENT(TextRenderer)

const TextLayout& TextRenderer::Layout() const {
    layout.Set(text, style, box);
    return layout;
}

void TextRenderer::Draw(Painter& painter) {
    // The transform takes on the scale, so box and letters below stay in units of art.
    painter.transform.right /= artPerUnit;
    painter.transform.up /= artPerUnit;
    painter.DrawText(Layout(), -box / 2.f, color, visibleLetters);
}

std::optional<Rect> TextRenderer::LocalBounds() const {
    const Rect lines = Layout().Bounds();
    const float rim = style.outline * style.size;
    return Rect::Around((lines.Center() - box / 2.f) / artPerUnit, (lines.Size() + 2 * rim) / artPerUnit);
}
