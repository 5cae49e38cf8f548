#pragma once

#include <cfloat>
#include <optional>

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/data/MathFields.h"

class Camera;

// Lets the player move the camera on its object: the ground sticks to the finger and glides on after it, a pinch or
// the wheel zooms around the point between the fingers, out until all of the boundary is seen. After all updates the
// view is kept inside the boundary, whoever moved it. Where it is larger, it is centred, and gives way a little under a
// finger, which sees that it was understood. Disabled, it does none of this.
class TouchCamera : public Component {
public:
    Camera& GetCamera() const;

    // Half the visible height in world units. Setting it ends a zoom by the wheel.
    float Zoom() const;
    void SetZoom(float zoom);
    float minZoom = 3;
    float maxZoom = 12;
    float FarthestZoom() const;  // on this screen

    Vector2 boundaryMin{-FLT_MAX};
    Vector2 boundaryMax{FLT_MAX};

    // How far inside the boundary, and beyond the zoom limits, fingers may pull; it springs back when they let go.
    float overDragMargin = 0;
    float overZoomMargin = 0;

    bool movementLocked = false;
    bool pinchLocked = false;

    bool IsDragging() const { return grabbed.has_value(); }
    bool IsPinching() const { return pinch.has_value(); }
    // The finger that is down moves the camera no more, and the glide ends. Whoever takes a drag for itself
    // calls this at its start.
    void AbortDrag();

    FIELDS(TouchCamera, minZoom, maxZoom, overDragMargin, overZoomMargin, movementLocked, pinchLocked)

    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    struct Pinch {
        Vector2 grabbed;  // in the world
        float startZoom;
    };
    struct WheelZoom {
        Vector2 around;  // on the screen
        float goal;
    };

    void Drag(Vector2 start, Vector2 current);
    void StopDrag(Vector2 momentum);
    void UpdatePinch(Vector2 center, float spread);
    void TurnWheel(Vector2 point, float notches);
    void Glide(float seconds);
    void KeepInside(float seconds);
    void PutUnder(Vector2 worldPoint, Vector2 screenPoint);
    void MoveBy(Vector2 way);
    Vector2 WorldPoint(Vector2 screenPoint) const;
    Vector2 Clamped(Vector2 position, float margin) const;

    bool mayDrag = true;             // the finger that is down
    std::optional<Vector2> grabbed;  // the point of the world under it
    std::optional<Pinch> pinch;
    std::optional<WheelZoom> wheelZoom;
    Vector2 velocity{};  // pixels per second
    float speed = 0;     // at which the view really glides; at the boundary it stands still
    float give = 0;      // how far from its centre a larger view may be now
};
