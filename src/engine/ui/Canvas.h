#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"
#include "engine/ui/RectTransform.h"

class Camera;
class Frame;

// The root of a piece of interface. It lays out and draws the rectangles below it in the order of the tree, later ones
// on top, and so too every embedded sorting group among them: a keeper in a dialog, sparkles on a card.
//
// A canvas covers the screen, whose shorter side has 900 units, and is seen by the one camera of the interface, which
// never moves: there, a world unit is a unit of the interface and the origin is the middle of the screen. A canvas
// inside another keeps its rectangle, but has its own place in the order of drawing, and masks around it do not cut it.
class Canvas : public Renderer {
public:
    static float PixelsPerUnit();
    static Vector2 ScreenSize();  // in units

    static Canvas* Around(const SceneObject& object);  // the outermost

    Canvas();

    // It lies on the board with the size and scale that it is given, and only its buttons take touches.
    bool worldSpace = false;

    FIELDS(Canvas, Inherited<Sorted>(*this), worldSpace)

    bool CoversScreen() const { return !worldSpace && Around(Object()) == this; }
    Vector2 WorldToScreen(Vector2 point) const;
    Vector2 ScreenToWorld(Vector2 pixel) const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void Draw(Painter& painter) override;

private:
    friend class Canvases;
    friend class RectTransform;

    void FitToScreen();

    std::uint64_t laidOutInputs = 0;
};

// All enabled canvases. In every frame, after the late updates, those in which something changed are laid out.
class Canvases {
public:
    explicit Canvases(Frame& frame);
    static Canvases& Current();

    void LayOutNow();
    // The topmost object of the interface at a point of the screen; none where the board shows.
    SceneObject* ObjectAt(Vector2 screenPoint) const;
    Camera& InterfaceCamera();
    int LayoutCount() const { return layoutCount; }  // how often a canvas was laid out

private:
    friend class Canvas;

    std::vector<Canvas*> all;
    Ref<Camera> camera;
    int layoutCount = 0;
    Subscriptions subscriptions;
};

// Fades all that is in its rectangle, or puts it out of use.
class CanvasGroup : public RectPart<CanvasGroup, &RectTransform::Parts::group> {
public:
    float alpha = 1;
    bool interactable = true;
    bool blocksPointer = true;  // false: touches go through to what is behind
    bool muted = false;         // pale pictures and grey texts, as on a button that cannot be pressed
    float grey = 0;             // 1 takes all colour out of its pictures, texts and keepers

    FIELDS(CanvasGroup, alpha, interactable, blocksPointer, muted, grey)
};

// What lies below its object shows, and is hit, only inside its rectangle.
class Mask : public RectPart<Mask, &RectTransform::Parts::mask> {
public:
    Sprite shape;      // none: the plain rectangle
    Vector2 margin{};  // more room on either side, for rims and shadows

    FIELDS(Mask, shape, margin)

    Rect Window() const { return Grown(Rectangle().LocalRect(), margin); }
};

// Keeps its rectangle, whose parent covers the screen, clear of notches and rounded corners.
class SafeArea : public RectComponent {
public:
    void OnEnabled() override { OnLateUpdate(); }
    void OnLateUpdate() override;
};
