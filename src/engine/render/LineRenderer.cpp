/*
 * Draws lines, fading trails and free triangles by handing the painter quads. Lines and trails
 * share DrawBand, which asks its caller for width and colour at each point and joins the stretches
 * with HalfWidthAt. A trail also gathers its own points in OnLateUpdate, in two lists that must
 * stay in step: places and the moments they were added.
 */
#include "engine/render/LineRenderer.h"

#include "engine/core/Clock.h"
#include "engine/core/ComponentClass.h"

COMPONENT(LineRenderer)
COMPONENT(TrailRenderer)
COMPONENT(MeshRenderer)

namespace {

// The unit vector to the left of the way: from (0, 0) to (1, 0) it is (0, 1). Equal points give
// zero, since there is no direction to normalize.
Vector2 Across(Vector2 from, Vector2 to) {
    return from == to ? Vector2() : glm::normalize(Vector2(from.y - to.y, to.x - from.x));
}

// Half of a band of width 1 at a point: its two stretches meet in a mitre, which is cut back where the bend is sharp.
Vector2 HalfWidthAt(std::span<const Vector2> points, int point, bool loop) {
    // In a straight line both normals agree and the result is n / 2; at a right angle its length
    // is 0.71, which keeps the band's width. At the ends of an open line the clamped neighbour is
    // the point itself, so its normal is zero and half of the other one remains.
    const int count = static_cast<int>(points.size());
    const auto at = [&](int i) { return points[loop ? (i + count) % count : std::clamp(i, 0, count - 1)]; };
    const Vector2 before = Across(at(point - 1), at(point)), after = Across(at(point), at(point + 1));
    if (before == Vector2() || after == Vector2()) return (before + after) / 2.f;
    return (before + after) / (2 * std::max(1 + glm::dot(before, after), 0.25f));
}

struct BandPoint {
    float width;
    Color color;
};

// `along` tells width and colour from a point's number and its share of the way.
template <class Along>
void DrawBand(Painter& painter, const Sprite& sprite, std::span<const Vector2> points, bool loop, const Look& look,
              Along along) {
    const int count = static_cast<int>(points.size()), stretches = loop ? count : count - 1;
    if (count < 2) return;
    // In a loop, point may equal count: the place wraps to the first point while the share reaches
    // 1.
    const auto edge = [&](int point, float side) {
        const float share = static_cast<float>(point) / stretches;
        const BandPoint band = along(point % count, share);
        return Painter::Corner{points[point % count] + HalfWidthAt(points, point % count, loop) * (band.width * side),
                               {share, 0.5f + side / 2},
                               band.color};
    };
    for (int i = 0; i < stretches; ++i)
        painter.DrawQuad(sprite, {edge(i, -1), edge(i + 1, -1), edge(i + 1, 1), edge(i, 1)}, look);
}

template <class Things, class PlaceOf = std::identity>
Rect Around(const Things& things, PlaceOf placeOf = {}) {
    // Starts from the first thing rather than an empty rectangle, which would draw the origin into
    // the bounds.
    std::optional<Rect> around;
    for (const auto& thing : things) {
        const Rect point{std::invoke(placeOf, thing), std::invoke(placeOf, thing)};
        around = Union(around.value_or(point), point);
    }
    return around.value_or(Rect{});
}

}  // namespace

void LineRenderer::Draw(Painter& painter) {
    DrawBand(painter, sprite, points, loop, {}, [&](int, float share) {
        return BandPoint{Lerp(startWidth, endWidth, share), Lerp(color, endColor.value_or(color), share)};
    });
}

std::optional<Rect> LineRenderer::LocalBounds() const {
    const Rect around = Around(points);
    // Half of the greater width is added on each side.
    return Rect::Around(around.Center(), around.Size() + std::max(startWidth, endWidth));
}

void TrailRenderer::Clear() {
    points.clear();
    moments.clear();
}

void TrailRenderer::OnLateUpdate() {
    const double now = clocks.engine.value;
    // The moments are added in time order, which the binary search needs. With a time of 0.3 and
    // now at 10, those before 9.7 go. This comes before the test of emitting, so a trail that has
    // stopped still runs out.
    const auto gone = std::ranges::lower_bound(moments, now - time) - moments.begin();
    points.erase(points.begin(), points.begin() + gone);
    moments.erase(moments.begin(), moments.begin() + gone);

    const Vector2 here = Object().Position();
    if (!emitting || (!points.empty() && glm::distance(points.back(), here) < minDistance)) return;
    points.push_back(here);
    moments.push_back(now);
}

void TrailRenderer::OnDisabled() {
    Renderer::OnDisabled();
    // Otherwise a line would lead from the old place to the new one after enabling.
    Clear();
}

void TrailRenderer::Draw(Painter& painter) {
    // The points are already in the world, so the object's transform must not move them again.
    painter.transform = {};
    DrawBand(painter, sprite, points, false, {.additive = additive}, [&](int point, float) {
        const float left = Clamp01(1 - static_cast<float>(clocks.engine.value - moments[point]) / time);
        return BandPoint{width * left, color.WithAlpha(color.a * left)};
    });
}

void MeshRenderer::Draw(Painter& painter) {
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        // Repeating the last corner makes the quad a triangle. Indices out of range throw, and one
        // or two left over at the end are ignored.
        const Painter::Corner& last = vertices.at(triangles[i + 2]);
        painter.DrawQuad(sprite, {vertices.at(triangles[i]), vertices.at(triangles[i + 1]), last, last}, look);
    }
}

std::optional<Rect> MeshRenderer::LocalBounds() const { return Around(vertices, &Painter::Corner::position); }
