#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/PointerRouter.h"

// Content that is larger than its parent, the viewport, and follows the finger and the wheel. It glides on after a
// swipe and springs back from beyond its ends. Content that is smaller stays where its pivot puts it. When the screen
// is turned, what is in the viewport's upper left corner stays there. While the content runs past, whoever moves it, a
// finger stops it and presses nothing.
class ScrollView : public PointerHandler {
public:
    Ref<RectTransform> content;
    bool horizontal = false;
    bool vertical = true;
    bool elastic = true;       // false: it stops dead at its ends
    Ref<RectTransform> thumb;  // optional: shows along its parent which part is in view

    FIELDS(ScrollView, Inherited<PointerHandler>(*this), content, horizontal, vertical, elastic, Optional(thumb))

    RectTransform& Viewport() const;

    Rect Range() const;  // of the content's anchored position

    // 0, 0 shows the content's lower left corner, 1, 1 its upper right.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    // Takes the content to an anchored position, unless a finger holds it. A touch and the wheel end that.
    Tween ScrollTo(Vector2 position, float seconds);
    void StopMovement();
    bool IsDragging() const { return dragging; }

    Event<> DragBeginEvent;
    Event<Vector2> ScrolledEvent;  // with the normalized position, whoever moved the content

    void OnLateUpdate() override;
    void OnDisabled() override;
    void OnCatch() override { StopMovement(); }
    bool OnDragStart(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnDragStop(const Touch& touch, Vector2 pixelsPerSecond) override;
    bool OnWheel(float notches) override;

private:
    bool Scrolls(int axis) const { return axis == 0 ? horizontal : vertical; }
    void KeepCornerShown();
    void Glide(int axis, float seconds);
    void ShowThumb();
    void Announce(float seconds);

    Vector2 velocity{};
    Tween scrolling;
    bool dragging = false;
    Vector2 grabOffset{};
    Vector2 announced{};
    Vector2 viewSize{}, beyondCorner{};  // in the last frame: how far it was scrolled from its upper left corner
};
