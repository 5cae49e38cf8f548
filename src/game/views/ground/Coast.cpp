#include "game/views/ground/Coast.h"

#include <map>
#include <set>

#include "engine/core/Clock.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/Painter.h"

namespace Game {

COMPONENT(Coast)

namespace {

constexpr int smoothingRounds = 26;
constexpr float meadowRadius = 0.42f;  // cells of land that stay around the middle of a meadow cell
constexpr float smallestPond = 0.5f;   // cells across; a smaller hole is filled
constexpr float fillInset = 0.24f;     // cells by which the fill stays inside the coastline
constexpr float fillStep = 0.2f;       // world units; the fill is made of rectangles of this height
constexpr float surfPeriod = 4.5f;     // seconds
constexpr int longestQuad = 4;         // points of the coastline
constexpr int cornerReach = 5;         // points of the coastline
constexpr float leastBend = 0.007f;    // cells between a point and the middle of its neighbours

using Sides = std::set<std::array<int, 4>>;  // a cell and the direction in which its side faces

// Walks along the sides of cells until it is back at the first one.
Coast::Line FollowSides(const Coast::Map& land, Vector2Int cell, Vector2Int out, float margin, Sides& visited) {
    Coast::Line line;
    while (visited.insert({cell.x, cell.y, out.x, out.y}).second) {
        const Vector2Int along(-out.y, out.x);
        const float reach = *land.Find(cell) == Coast::Land::Playable ? 0.5f + margin : meadowRadius;
        for (const float step : {-1 / 3.f, 0.f, 1 / 3.f})
            line.push_back(Vector2(cell) + Vector2(out) * reach + Vector2(along) * step);
        if (land.Contains(cell + along + out)) cell += along + std::exchange(out, -along);
        else if (land.Contains(cell + along)) cell += along;
        else out = along;
    }
    return line;
}

Vector2 PushedOffLand(Vector2 point, const Coast::Map& land, float margin) {
    const Vector2Int nearest = glm::round(point);
    for (int i = 0; i < 9; ++i) {
        const Vector2Int cell = nearest + Vector2Int(i / 3 - 1, i % 3 - 1);
        const Coast::Land* kind = land.Find(cell);
        if (!kind) continue;
        const bool playable = *kind == Coast::Land::Playable;
        const float half = playable ? 0.45f : 0, least = playable ? margin + 0.05f : meadowRadius;
        const Vector2 from = glm::clamp(point, Vector2(cell) - half, Vector2(cell) + half);
        if (const float distance = glm::distance(point, from); distance > 0 && distance < least)
            point = from + (point - from) * (least / distance);
    }
    return point;
}

// Like a string that is pulled tight around the land: steps of cells become straight, and corners round.
void Tighten(Coast::Line& line, const Coast::Map& land, float margin) {
    const std::size_t count = line.size();
    for (int round = 0; round < smoothingRounds; ++round) {
        const Coast::Line before = line;
        for (std::size_t i = 0; i < count; ++i) {
            const Vector2 between = (before[(i + count - 1) % count] + before[(i + 1) % count]) / 2.f;
            line[i] = PushedOffLand(Lerp(before[i], between, 0.7f), land, margin);
        }
    }
}

// Seen from its narrow side, a wall's picture would shrink to dots.
bool IsWide(Vector2 foot) { return foot.x > 0.7f * std::abs(foot.y); }

bool IsTiny(const Coast::Line& line) {
    return std::ranges::all_of(line, [&](Vector2 point) { return glm::distance(point, line[0]) < smallestPond; });
}

}  // namespace

void Coast::SetLand(Vector2Int cell, Land kind) {
    changed |= !land.Contains(cell) || land[cell] != kind;
    land[cell] = kind;
}

void Coast::RemoveLand(Vector2Int cell) {
    changed |= land.Contains(cell);
    land.Remove(cell);
}

void Coast::Clear() {
    land.Clear();
    changed = true;
}

std::vector<Coast::Line> Coast::Trace(const Map& land, float margin) {
    std::vector<Line> traced;
    Sides visited;
    for (const auto [cell, kind] : land)
        for (const Vector2Int out : {Vector2Int(0, 1), Vector2Int(1, 0), Vector2Int(0, -1), Vector2Int(-1, 0)}) {
            if (land.Contains(cell + out)) continue;
            Line line = FollowSides(land, cell, out, margin, visited);
            Tighten(line, land, margin);
            if (!IsTiny(line)) traced.push_back(std::move(line));
        }
    return traced;
}

void Coast::Build(const Affine& grid) {
    lines.clear();
    tufts.clear();
    Random dice(1);
    const auto plant = [&](Vector2 place) {
        if (style.tufts.empty()) return;
        tufts.emplace_back(grid.Point(place + 0.5f), style.tufts[dice.Range(0, static_cast<int>(style.tufts.size()))]);
    };
    for (const Line& line : Trace(land, style.margin)) {
        std::vector<Point>& points = lines.emplace_back();
        for (std::size_t i = 0; i < line.size(); ++i) {
            const Vector2 along = line[(i + 1) % line.size()] - line[(i + line.size() - 1) % line.size()];
            const Vector2 outward = Vector2(along.y, -along.x) / std::max(glm::length(along), 1e-5f);
            const Vector2 middle = (line[(i + 1) % line.size()] + line[(i + line.size() - 1) % line.size()]) / 2.f;
            const bool isStraight = std::abs(glm::dot(line[i] - middle, outward)) < leastBend;
            points.push_back({grid.Point(line[i] + 0.5f), grid.Direction(outward), isStraight});
            if (dice.Value() < 0.3f) plant(line[i] - outward * 0.17f);
        }
        SlopeWalls(points);
    }
    // Overgrown, so that nobody takes it for a free cell.
    for (const auto [cell, kind] : land)
        for (const Vector2 spot : {Vector2(0.16f, 0.16f), Vector2(-0.22f, 0.1f), Vector2(0.06f, -0.22f)})
            if (kind == Land::Meadow) plant(Vector2(cell) + spot + dice.Range(-0.07f, 0.07f));
    FillMeadow();
}

// Around a corner the feet of a wall draw near each other only slowly, or its picture would shrink to splinters there.
void Coast::SlopeWalls(std::vector<Point>& points) {
    const int count = static_cast<int>(points.size());
    for (int i = 0; i < count; ++i) {
        for (int step = -cornerReach; step <= cornerReach; ++step)
            points[i].slope += points[(i + step + count * cornerReach) % count].outward;
        points[i].slope /= 2.f * cornerReach + 1;
    }
}

// Row by row, from where a line goes down to where one comes up. Upright rectangles let Occlusion skip the sea below.
void Coast::FillMeadow() {
    std::map<int, std::vector<std::pair<float, int>>> crossings;
    for (const std::vector<Point>& line : lines)
        for (std::size_t i = 0; i < line.size(); ++i) {
            const Point &one = line[i], &next = line[(i + 1) % line.size()];
            const Vector2 from = one.place - one.outward * fillInset, to = next.place - next.outward * fillInset;
            for (int row = CeilToInt(std::min(from.y, to.y) / fillStep);
                 row < CeilToInt(std::max(from.y, to.y) / fillStep); ++row)
                crossings[row].emplace_back(Lerp(from.x, to.x, InverseLerp(from.y, to.y, row * fillStep)),
                                            to.y < from.y ? 1 : -1);
        }
    fill.clear();
    for (auto& [row, found] : crossings) {
        std::ranges::sort(found);
        // Rows overlap, so that no seam of sea is left between them.
        const float bottom = (row - 0.75f) * fillStep, top = (row + 0.75f) * fillStep;
        for (int i = 0, inside = 0; i + 1 < std::ssize(found); ++i)
            if ((inside += found[i].second) > 0) fill.push_back({{found[i].first, bottom}, {found[i + 1].first, top}});
    }
}

void Coast::Draw(Painter& painter) {
    const Affine grid = std::exchange(painter.transform, {});
    if (std::exchange(changed, false)) Build(grid);
    painter.BeginStill();
    for (const CoastBand& band : style.bands) {
        if (&band == &style.bands.back())
            for (const Rect& rect : fill) painter.Draw({}, rect, {.color = style.meadow * light});
        for (const std::vector<Point>& line : lines) DrawBand(painter, band, line);
        if (band.surf > 0) painter.BeginStill();  // only what follows is still
    }
    for (const auto& [place, sprite] : tufts) {
        painter.transform.origin = Vector3(place, 0);
        painter.DrawAtPivot(sprite, Vector2(1 / artPerUnit), {.color = light});
    }
}

void Coast::DrawBand(Painter& painter, const CoastBand& band, const std::vector<Point>& line) const {
    const float phase = glm::radians(360 * static_cast<float>(std::fmod(clocks.engine.value / surfPeriod, 1)));
    const auto edge = [&](const Point& point, Vector2 offset, float surf) {
        const float swing = surf * std::sin(phase + 1.3f * point.place.x + 2.1f * point.place.y);
        return point.place + (band.wall ? point.slope : point.outward) * (offset.x + swing) - Vector2(0, offset.y);
    };
    const float reach = 2 + band.bottom.y;
    const Rect visible = painter.VisibleRect(), near{visible.min - reach, visible.max + reach};
    const std::size_t repeat = band.repeat;
    for (std::size_t i = 0, end = 0; i < line.size(); i = end) {
        // A quad reaches along a straight stretch, but not beyond its picture.
        const std::size_t last = std::min({(i / repeat + 1) * repeat, i + longestQuad, line.size()});
        for (end = i + 1; end < last && line[end].isStraight;) ++end;
        const Point &one = line[i], &next = line[end % line.size()];
        if (!near.Contains(one.place)) continue;
        const Vector2 foot = edge(one, band.bottom, band.surf), nextFoot = edge(next, band.bottom, band.surf);
        if (band.wall && (next.place.x <= one.place.x || !IsWide(nextFoot - foot))) continue;
        const float left = static_cast<float>(i % repeat) / repeat, right = left + static_cast<float>(end - i) / repeat;
        const float shade = band.wall ? Clamp01(0.4f + 0.3f * (one.outward.x + next.outward.x)) : 0;
        painter.DrawQuad(band.sprite,
                         {{{foot, {left, 0}},
                           {nextFoot, {std::min(right, 1.f), 0}},
                           {edge(next, band.top, 0), {std::min(right, 1.f), 1}},
                           {edge(one, band.top, 0), {left, 1}}}},
                         {.color = light * Lerp(Color(), Color{0.7f, 0.64f, 0.78f, 1}, shade)});
    }
}

}  // namespace Game
