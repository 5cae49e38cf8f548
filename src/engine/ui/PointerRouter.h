#pragma once

#include "engine/input/Momentum.h"
#include "engine/input/Touch.h"
#include "engine/ui/RectTransform.h"

// A part of the interface that answers to fingers, on its whole rectangle and on everything inside it. A press, a drag
// and the wheel are each offered to the handler nearest to what was hit, then to those around it, until one takes it.
class PointerHandler : public RectPart<PointerHandler, &RectTransform::Parts::handler> {
public:
    bool interactable = true;
    Vector2 touchPadding{};  // how far beyond its rectangle a finger still hits it
    bool costs = false;      // it bears a price, which has to be read before a press means it

    FIELDS(PointerHandler, interactable, touchPadding)

    // Its next press would do something else than its last: it counts as new, until the player can have seen that.
    void HasChanged() { shownSince = clocks.real; }

    // True if its own flag and those of all enclosing groups allow input.
    bool IsInteractable() const;

    // A finger has come down inside it. Called on all handlers around the hit, before the press.
    virtual void OnCatch() {}

    virtual bool OnPress(const Touch&) { return false; }
    virtual void OnHold(const Touch&, bool /*inside*/) {}  // every frame
    // No click when the finger went up outside, was cancelled, or began to drag another handler.
    virtual void OnRelease(const Touch&, bool /*click*/) {}

    virtual bool OnDragStart(const Touch&) { return false; }
    virtual void OnDrag(const Touch&) {}  // every frame
    virtual void OnDragStop(const Touch&, Vector2 /*pixelsPerSecond*/) {}

    virtual bool OnWheel(float /*notches*/) { return false; }

    void OnEnabled() override {
        RectPart::OnEnabled();
        HasChanged();
    }

private:
    friend class PointerRouter;

    RealMoment shownSince;
};

// Gives each touch to the topmost thing of the interface under it, and leaves it to the board where there is none. The
// interface follows one finger at a time, so that two buttons are never pressed together. A palm that only rests gives
// way to the next finger.
class PointerRouter final : private TouchOverlay {
public:
    PointerRouter();
    ~PointerRouter();
    static PointerRouter& Current();

    // A finger went down on this object, or on the board if the object is null.
    Event<SceneObject*> PressEvent;

private:
    std::optional<Seen> Look(Vector2 point) override;
    void BeginTouch(const Touch& touch) override;
    void FollowTouch(const Touch& touch) override;
    bool TakeWheel(Vector2 position, float notches) override;
    void StartDragIfMoved();
    void Update();
    void End();
    bool IsOverPressed() const;

    std::optional<Touch> finger;
    Ref<SceneObject> hit;
    Ref<PointerHandler> pressed, dragged;
    Momentum momentum;
    Subscription delivered;
};
