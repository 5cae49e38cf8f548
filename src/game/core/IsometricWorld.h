#pragma once

#include <array>

#include "framework/modules/BaseComponent.h"
#include "game/data/Cell.h"

namespace Game {

struct IsometricSpaceConfig {
    float worldAngle = 0;  // by which the grid is turned, in degrees
    float worldSkew = 1;   // by which the turned grid is flattened
    Vector2 cellSize{1, 1};
};

// The angle from which the board is seen: it turns squares of the grid into diamonds of the world, and back. This is
// only arithmetic. No scene object is turned or flattened, so what stands on the board is drawn upright as it is.
class IsometricWorld : public Orvalib::BaseComponent {
public:
    // The projection for which all pictures of the board are drawn.
    static constexpr IsometricSpaceConfig boardSpace{.worldAngle = 45, .worldSkew = 0.6f};

    static inline IsometricWorld* current = nullptr;

    explicit IsometricWorld(const IsometricSpaceConfig& config = boardSpace) { Load(config); }

    void Load(const IsometricSpaceConfig& config);
    const IsometricSpaceConfig& Config() const { return config; }

    // A whole grid position is the middle of its cell. Altitude lifts a point straight up, and stays as its z.
    Vector3 GridToGlobal(Vector3 position) const;
    Vector3 GlobalToGrid(Vector3 point) const;
    // The corners: from min along y, to max, and back along y.
    std::array<Vector3, 4> GridToGlobal(const Rect& rect) const;

    Vector2 OffsetGridToGlobal(Vector2 offset) const { return toGlobal.Direction(offset); }
    Vector2 OffsetGlobalToGrid(Vector2 offset) const { return toGrid.Direction(offset); }
    Vector3 VectorToGrid(Vector3 vector) const { return {OffsetGlobalToGrid(vector), vector.z}; }

    void OnCreated() override { current = this; }
    void OnDestroyed() override;

private:
    IsometricSpaceConfig config;
    Affine toGlobal, toGrid;
};

}  // namespace Game
