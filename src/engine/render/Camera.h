#pragma once

#include "engine/core/Object.h"
#include "engine/data/MathFields.h"
#include "engine/render/Layers.h"

// Shows the part of the world around its object on the whole screen. Cameras draw one over the other, by depth.
class Camera : public Component {
public:
    // The enabled camera of least depth that sees the world.
    static Camera* Main();
    static const std::vector<Camera*>& All();  // the enabled ones, by depth

    static constexpr Color sky{0.31f, 0.72f, 0.89f, 1};  // shows while there is no camera

    float orthographicSize = 5;  // half the height of what it sees, in world units
    int depth = 0;
    std::uint32_t cullingMask = ObjectLayer::worldMask;  // a bit for each object layer
    Color backgroundColor = sky;                         // the first camera fills the screen with it

    Rect View() const;  // in the world
    float PixelsPerUnit() const;

    // The screen counts pixels, the viewport goes from 0 to 1; both from the lower left.
    Vector2 WorldToScreen(Vector2 point) const;
    Vector2 ScreenToWorld(Vector2 pixel) const;
    Vector2 WorldToViewport(Vector2 point) const;
    Vector2 ViewportToWorld(Vector2 share) const;

    void OnEnabled() override;
    void OnDisabled() override;

    FIELDS(Camera, orthographicSize, depth, cullingMask, backgroundColor)
};
