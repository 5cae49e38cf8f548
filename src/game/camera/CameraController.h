#pragma once

#include "framework/modules/BaseComponent.h"
#include "game/core/CameraState.h"
#include "game/data/Cell.h"

class Camera;
class TouchCamera;

namespace Game {

struct CameraShakeAnimation;

// Lazy scrolls only while the finger is near an edge of the screen; active keeps the target in the middle.
enum class FollowBehaviour { lazy, active };

// The player's view of the board. Fingers pan and zoom it within the limits of the stage; the game moves, zooms and
// shakes it through this. All of it runs on engine time. The zoom is half the visible height, in world units.
class CameraController : public Orvalib::BaseComponent {
public:
    bool ResetOnLoad = false;  // the stage begins with the camera of its design, not with the saved one
    Ref<SceneObject> shaker;   // between this object and the camera
    FIELDS(CameraController, ResetOnLoad, shaker)

    Camera& GetCamera() const;

    // Setting the zoom or the position stops all motion of the camera.
    float Zoom() const;
    void SetZoom(float zoom);
    Vector3 Position() const;
    void SetPosition(Vector3 position);
    float CurrentZoomNormalized() const;
    float FarthestZoom() const;

    CameraState GetState() const;
    void ApplyState(const CameraState& state);

    // ---- Limits ----

    // The zoom limit for the kind of the running stage; none without a stage.
    static std::optional<float> TryGetDefaultMaxZoom();
    // A value below 5 stands for the default.
    bool TrySetMaxZoom(float value);

    void SetBounds(const Rect& rect);
    void SetBoundsEnabled(bool value);
    // Widens the bounds and the greatest zoom, if they do not allow this view.
    void WidenLimitsFor(const CameraState& view);
    Rect GetSoftBounds() const;
    // The nearest place from which nothing beyond the bounds is seen; their middle if the view is larger.
    Vector3 ClampPosition(Vector3 position) const;
    // The nearest place on the grid that the player can bring into view.
    static Vector3 IntoReach(Vector3 gridPosition);

    bool AllowInteraction() const;
    void SetAllowInteraction(bool value);
    void SetCameraLock(bool value);
    bool IsLocked() const;

    // ---- Motion ----

    // A touch of the board ends both, unless the camera is locked.
    void MoveTo(Vector3 worldPosition);
    void Show(Cell cell);  // moves there, unless it is in clear sight
    void ZoomTo(float zoom);
    // Shows a place for so long, at least as near as the zoom says, and then gives the view back. If the player or the
    // game moves the camera meanwhile, it stays with that.
    void GlanceAt(Vector3 worldPosition, float zoom, float seconds);

    // An upright screen shows as much to the sides as a zoom promises up and down.
    float WidenForUpright(float zoom) const;
    // Follows the target until the player drags the camera.
    void Follow(SceneObject& target, FollowBehaviour behaviour, Vector3 offset = {});
    SceneObject* FollowTarget() const { return followTarget.Get(); }
    void Shake(const CameraShakeAnimation& config, float delay = 0);

    void StopMoving() { StopRoutine(moving); }
    void StopZooming() { StopRoutine(zooming); }
    void StopFollowing() { followTarget = {}; }
    void StopDragging();
    void StopShaking();
    void StopAll();  // but for a shake

    // Whether somebody has dragged the land on this device, and not just by a slip of the finger.
    static bool PlayerKnowsHowToDrag();

    // ---- What is seen ----

    Rect GetWorldSpaceBounds() const;
    Vector3 GetCentralWorldPoint() const { return {GetWorldSpaceBounds().Center(), 0}; }
    static Vector3 GetIsometricPositionUnderCamera();  // on the grid; CellAt makes it a cell
    // Whether its middle is on the screen, and so far from the edges, in shares of the screen. A world without a camera
    // is seen whole.
    static bool Sees(Cell cell, float edge = 0);
    // Well within the screen. A camera that moved there all the same would only make the next touch miss.
    static bool SeesClearly(Cell cell) { return Sees(cell, 0.2f); }
    bool IsInside(const Rect& worldBounds) const { return GetWorldSpaceBounds().Overlaps(worldBounds); }
    Rect BoundsWorldToScreen(const Rect& worldBounds) const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;

private:
    Routine Move(Vector2 goal);
    Routine ChangeZoom(float goal);
    Routine Glance(Vector2 place, float zoom, float seconds);
    Routine Rattle(CameraShakeAnimation config, float delay);
    void Approach(Vector2 goal, float share);
    Vector2 LazyGoal();
    void ReportGestures();

    TouchCamera* touchCamera = nullptr;
    float leastZoom = 0, mostZoom = 0;  // at its creation
    Rect bounds;
    bool boundsEnabled = true;

    Ref<SceneObject> followTarget;
    FollowBehaviour followBehaviour = FollowBehaviour::lazy;
    Vector3 followTargetOffset{};
    Vector2 grip{};  // where the finger came down, from 0 to 1, until it has been inside
    RoutineRef moving, zooming, shaking;

    std::optional<Vector3> dragStart;
    std::optional<float> pinchStart;
};

}  // namespace Game
