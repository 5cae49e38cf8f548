#include "tools/packer/keepers/Shapes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_inverse.hpp>
#include <numeric>
#include <ranges>
#include <stdexcept>

namespace Pack {

namespace {

constexpr float pi = glm::pi<float>();

// Every shape is a skin over rings of equally many points. A ring of one point closes it, rings of two make a strip.
struct Ring {
    float along;
    std::vector<glm::vec3> points;
};

Shape Skin(const std::vector<Ring>& rings) {
    Shape shape;
    unsigned below = 0, lower = 0;
    for (const Ring& ring : rings) {
        const unsigned above = shape.points.size(), upper = ring.points.size(), around = std::max(lower, upper);
        for (unsigned i = 0; lower > 0 && i < (around == 2 ? 1 : around); ++i) {
            const unsigned a = below + i % lower, b = below + (i + 1) % lower;
            const unsigned c = above + i % upper, d = above + (i + 1) % upper;
            if (a != b) shape.triangles.push_back({a, b, d});
            if (c != d) shape.triangles.push_back({a, d, c});
        }
        shape.points.insert(shape.points.end(), ring.points.begin(), ring.points.end());
        shape.along.insert(shape.along.end(), upper, ring.along);
        below = above;
        lower = upper;
    }
    return shape;
}

// Radius and height on the way from the root, 0, to the tip, 1.
struct Profile {
    std::string_view name;
    int rings;  // 0: as fits the sides
    glm::vec2 (*at)(float t);
    bool cut = false;  // has corners that no finer mesh rounds
};

using Cut = std::array<glm::vec2, 4>;

const Profile profiles[] = {
    {"ball", 0, [](float t) { return glm::vec2(std::sin(t * pi), -std::cos(t * pi)); }},
    {"horn", 4, [](float t) { return glm::vec2(0.5f * std::pow(1 - t, 0.75f), t); }},
    {"tear", 6, [](float t) { return glm::vec2(1.05f * std::sin(t * pi) * std::pow(1 - t, 1.3f), t); }},
    {"spindle", 5, [](float t) { return glm::vec2(0.5f * std::sin(t * pi), t); }},
    {"barrel", 3, [](float t) { return Cut{{{0, 0}, {0.5f, 0.06f}, {0.5f, 0.94f}, {0, 1}}}[std::lround(t * 3)]; },
     true},
    {"gem", 3, [](float t) { return Cut{{{0.34f, 0}, {0.45f, 0.2f}, {0.47f, 0.63f}, {0, 1}}}[std::lround(t * 3)]; },
     true},
};

glm::vec2 Middle(const Outline& outline) {
    return std::accumulate(outline.begin(), outline.end(), glm::vec2(0)) / float(outline.size());
}

// Where a point of a flat drawing goes when it is wrapped around the ball.
glm::vec3 OnBall(glm::vec2 point, float degrees) {
    const float far = glm::length(point), angle = glm::radians(degrees) * far;
    return far < 1e-5f ? glm::vec3(0, 0, 1) : glm::vec3(point / far * std::sin(angle), std::cos(angle));
}

}  // namespace

int Refined(int count, float fineness) {
    constexpr int fewest = 6;  // small parts would lose their shape
    return std::max(std::min(count, fewest), static_cast<int>(std::ceil(count * fineness)));
}

Outline RoundOutline(std::vector<glm::vec3> drawn, int steps) {
    if (drawn.back().x == 0)
        for (int i = int(drawn.size()) - 2; i > 0; --i) drawn.push_back({-drawn[i].x, drawn[i].y, drawn[i].z});
    const int count = drawn.size();
    const auto at = [&](int i) { return drawn[(i + count) % count]; };
    // The line leaves a corner straight for the next point; elsewhere it runs as from the point before to the one
    // after.
    const auto slope = [&](int i, int from, int to) {
        return glm::vec2(at(i).z != 0 ? at(to) - at(from) : (at(i + 1) - at(i - 1)) * 0.5f);
    };
    Outline outline;
    for (int i = 0; i < count; ++i)
        for (int s = 0; s < steps; ++s) {
            const float t = float(s) / steps, t2 = t * t, t3 = t2 * t;
            outline.push_back(glm::vec2(at(i)) * (2 * t3 - 3 * t2 + 1) + slope(i, i, i + 1) * (t3 - 2 * t2 + t) +
                              glm::vec2(at(i + 1)) * (3 * t2 - 2 * t3) + slope(i + 1, i, i + 1) * (t3 - t2));
        }
    return outline;
}

Outline Circle(int sides) {
    Outline outline;
    for (int i = 0; i < sides; ++i) outline.push_back({std::cos(i * 2 * pi / sides), std::sin(i * 2 * pi / sides)});
    return outline;
}

Shape Turned(std::string_view name, int sides, int rings, float fineness) {
    const auto profile = std::ranges::find(profiles, name, &Profile::name);
    if (profile == std::end(profiles)) throw std::runtime_error("there is no shape " + std::string(name));
    if (rings == 0) rings = profile->rings ? profile->rings : sides / 2;
    if (!profile->cut) sides = Refined(sides, fineness), rings = Refined(rings, fineness);
    std::vector<Ring> skin;
    for (int r = 0; r <= rings; ++r) {
        const float t = float(r) / rings;
        const glm::vec2 at = profile->at(t);
        skin.push_back({t, {}});
        for (int i = 0; i < (at.x < 1e-4f ? 1 : sides); ++i) {
            const float angle = i * 2 * pi / sides;
            skin.back().points.push_back({at.x * std::sin(angle), at.y, at.x * std::cos(angle)});
        }
    }
    return Skin(skin);
}

Shape Cushion(const Outline& outline) {
    const glm::vec2 middle = Middle(outline);
    std::vector<Ring> rings;
    for (const auto& [share, height] : {std::pair(0.f, -1.f), {1.f, 0.f}, {0.7f, 0.75f}, {0.f, 1.f}}) {
        Ring ring{0, {}};
        for (const glm::vec2 point : outline) ring.points.push_back({middle + (point - middle) * share, height});
        if (share == 0) ring.points.resize(1);
        rings.push_back(ring);
    }
    Shape shape = Skin(rings);
    std::ranges::transform(shape.points, shape.along.begin(),
                           [](glm::vec3 point) { return std::clamp(point.y, 0.f, 1.f); });
    return shape;
}

Shape Mark(const Outline& outline, float degrees) {
    const glm::vec2 middle = Middle(outline);
    const int layers = std::ceil(degrees * outline.size() / 500);  // as fine inward as around, to lie on the ball
    std::vector<Ring> rings{{0, {{0, 0, 1}}}};
    for (int r = 1; r <= layers; ++r) {
        const float share = float(r) / layers;
        rings.push_back({share, {}});
        for (const glm::vec2 point : outline | std::views::reverse)
            rings.back().points.push_back(OnBall((point - middle) * share, degrees));
    }
    return Skin(rings);
}

Shape Stroke(const Outline& line, float degrees, float thick) {
    std::vector<Ring> rings;
    const int last = int(line.size()) - 1;
    for (int i = 0; i <= last; ++i) {
        const glm::vec2 way = glm::normalize(line[std::min(i + 1, last)] - line[std::max(i - 1, 0)]);
        const glm::vec2 aside = glm::vec2(-way.y, way.x) * thick * std::sin(pi * i / last);
        rings.push_back({0, {OnBall(line[i] + aside, degrees), OnBall(line[i] - aside, degrees)}});
    }
    return Skin(rings);
}

void Shape::Taper(float share) {
    for (glm::vec3& point : points) point *= glm::vec3(1 - share * point.y, 1, 1 - share * point.y);
}

void Shape::Bend(glm::vec2 degrees, float length) {
    const auto curl = [&](float angle, float& out, float& up) {
        if (angle == 0) return;
        const float radius = length / glm::radians(angle), turn = up / radius;
        up = (radius - out) * std::sin(turn);
        out = radius - (radius - out) * std::cos(turn);
    };
    for (glm::vec3& point : points) {
        curl(degrees.x, point.z, point.y);
        curl(degrees.y, point.x, point.y);
    }
}

void Shape::Place(const glm::mat4& place) {
    for (glm::vec3& point : points) point = place * glm::vec4(point, 1);
    const glm::mat3 turn = glm::inverseTranspose(glm::mat3(place));
    for (glm::vec3& normal : normals) normal = glm::normalize(turn * normal);
    if (glm::determinant(place) < 0)  // a mirror turns the skin inside out
        for (glm::uvec3& triangle : triangles) std::swap(triangle.y, triangle.z);
}

std::vector<glm::vec3> Shape::Normals() const {
    if (!normals.empty()) return normals;
    std::vector<glm::vec3> sums(points.size(), glm::vec3(0, 0, 1e-9f));
    for (const glm::uvec3 t : triangles) {
        const glm::vec3 normal = glm::cross(points[t.y] - points[t.x], points[t.z] - points[t.x]);
        for (int corner = 0; corner < 3; ++corner) sums[t[corner]] += normal;
    }
    for (glm::vec3& sum : sums) sum = glm::normalize(sum);
    return sums;
}

}  // namespace Pack
