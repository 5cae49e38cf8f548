#include "game/core/IsometricWorld.h"

namespace Game {

void IsometricWorld::Load(const IsometricSpaceConfig& newConfig) {
    config = newConfig;
    toGlobal = Affine::Of({}, 0, {1, config.worldSkew, 1}) * Affine::Of({}, config.worldAngle, {config.cellSize, 1});
    toGrid = toGlobal.Inverse();
}

Vector3 IsometricWorld::GridToGlobal(Vector3 position) const {
    const Vector2 ground = OffsetGridToGlobal(Vector2(position) + 0.5f);
    return {ground.x, ground.y + position.z, position.z};
}

Vector3 IsometricWorld::GlobalToGrid(Vector3 point) const {
    return {OffsetGlobalToGrid({point.x, point.y - point.z}) - 0.5f, point.z};
}

std::array<Vector3, 4> IsometricWorld::GridToGlobal(const Rect& rect) const {
    const auto corner = [this](float x, float y) { return GridToGlobal(Vector3(x, y, 0)); };
    const auto [min, max] = rect;
    return {corner(min.x, min.y), corner(min.x, max.y), corner(max.x, max.y), corner(max.x, min.y)};
}

void IsometricWorld::OnDestroyed() {
    if (current == this) current = nullptr;
}

}  // namespace Game
