#pragma once

#include <optional>

#include "engine/core/Math.h"

class RectTransform;
class SceneObject;
class ScrollView;

namespace UI {

namespace RectTools {
// From its lower left corner to its upper right one.
Rect GetScreenRectInWorldSpace(RectTransform& rectTransform);
// Puts its pivot on a point of its parent, given in shares from the lower left. It may have come from a pool.
void PinToParent(RectTransform& rectangle, Vector2 point);
// Nudges it sideways, as little as keeps it so far inside the safe area.
void KeepOnScreen(RectTransform& rectangle, float padding = 10);
}  // namespace RectTools

namespace ScrollUtils {
// Where the content, anchored at its left, must be to show the target, as far as the ends allow. The target's pivot
// goes where the left edge of a centred target would be. None without a target that has a rectangle.
std::optional<Vector2> GetHorizontalScrollPosition(const ScrollView& scrollView, const SceneObject* target);
// Where the content must be to show a part of it in the middle, as far as the ends allow. It lays the content out
// first.
Vector2 GetCenteredPosition(const ScrollView& scrollView, RectTransform& target);
// The nearest place of the content in which all of the target shows, with a margin around it.
Vector2 GetRevealingPosition(const ScrollView& scrollView, RectTransform& target, float margin);
}  // namespace ScrollUtils

}  // namespace UI
