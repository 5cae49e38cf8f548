/*
 * Finds the screen of the current Frame and raises ResizedEvent only on a real change, after the
 * new values are stored.
 */
#include "engine/render/Screen.h"

#include "engine/core/Frame.h"

Screen& Screen::Current() { return Frame::Current().Room<Screen>(); }

void Screen::Resize(Vector2Int pixels, Rect hiddenEdges) {
    // At least one pixel each way, so that Aspect never divides by zero.
    const Vector2 wanted = glm::max(pixels, 1);
    if (wanted == size && hiddenEdges == hidden) return;
    size = wanted;
    hidden = hiddenEdges;
    ResizedEvent.Raise();
}
