/*
 * Every shape becomes a list of points for the Lines object reached through the current frame,
 * which lends it a LineRenderer. The shape stays enabled until the next InputEvent switches off
 * all that were lent. Whoever wants a lasting mark must therefore ask for it again in every frame.
 */
#include "devtools/debuggers/DebugDrawer.h"

#include <numbers>

#include "engine/core/Frame.h"
#include "engine/render/LineRenderer.h"
#include "engine/scene/Scenes.h"
#include "game/core/view/PVSortLayer.h"

namespace Utils::DebugDrawer {
namespace {

constexpr int circleCorners = 12;

// The renderers of earlier frames are used again.
class Lines {
public:
    explicit Lines(Frame& frame) : holder(&frame.Root().AddChild("DebugLines")) {
        Scenes::DontDestroyOnLoad(*holder);
        clearing = frame.InputEvent.Subscribe([this] {
            for (; used > 0; --used) lines[used - 1]->SetEnabled(false);
        });
    }

    void Add(std::vector<Vector2> points, Color color) {
        // The first `used` renderers are lent out and the rest are free, so the pool grows only
        // when a frame draws more shapes than any before it.
        if (used == lines.size()) lines.push_back(&holder->Add<LineRenderer>());
        LineRenderer& line = *lines[used++];
        line.sortingLayer = Game::EngineLayer(Game::PVSortLayer::Overlap);
        // Two points stay an open line; three or more are closed into an outline.
        line.loop = points.size() > 2;
        line.points = std::move(points);
        line.color = color;
        line.SetEnabled(true);
    }

private:
    Ref<SceneObject> holder;
    std::vector<Ref<LineRenderer>> lines;
    std::size_t used = 0;
    Subscription clearing;
};

}  // namespace

void DrawLine(Vector3 from, Vector3 to, Color color) { Frame::Current().Room<Lines>().Add({from, to}, color); }

void DrawRect(Vector3 leftTop, Vector3 rightTop, Vector3 leftBottom, Vector3 rightBottom, Color color) {
    // The corners go round the edge, so the last two parameters swap places; in the order given,
    // the outline would cross itself.
    Frame::Current().Room<Lines>().Add({leftTop, rightTop, rightBottom, leftBottom}, color);
}

void DrawRect(Vector3 leftTop, Vector3 rightBottom, Color color) {
    DrawRect(leftTop, {rightBottom.x, leftTop.y, 0}, {leftTop.x, rightBottom.y, 0}, rightBottom, color);
}

void DrawCircle(Vector3 center, float radius, Color color) {
    std::vector<Vector2> corners;
    for (int i = 0; i < circleCorners; ++i) {
        // Twelve corners stand 30 degrees apart, so i = 3 is at 90 degrees. The first is not
        // repeated, because the loop closes the ring.
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / circleCorners;
        corners.push_back(Vector2(center) + radius * Vector2(std::cos(angle), std::sin(angle)));
    }
    Frame::Current().Room<Lines>().Add(std::move(corners), color);
}

}  // namespace Utils::DebugDrawer
