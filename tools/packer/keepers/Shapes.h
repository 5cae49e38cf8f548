#pragma once

#include <glm/glm.hpp>
#include <string_view>
#include <vector>

namespace Pack {

// What keepers are made of: shapes from formulas, about one unit large, that grow upward from their root at (0, 0, 0).
struct Shape {
    std::vector<glm::vec3> points;
    std::vector<glm::uvec3> triangles;  // counterclockwise from outside
    std::vector<float> along;           // of each point: 0 at the root, 1 at the tip
    std::vector<glm::vec3> normals;     // of what lies on a ball, to be lit like it; others have those of their faces

    void Taper(float share);
    // Curls a shape of the given length, forward and sideways: degrees from its root to its tip.
    void Bend(glm::vec2 degrees, float length);
    void Place(const glm::mat4& place);

    std::vector<glm::vec3> Normals() const;
};

// So many sides, rings or steps as a mesh of this fineness has instead of a usual one.
int Refined(int count, float fineness);

using Outline = std::vector<glm::vec2>;

// Rounds a few drawn points to a closed line. A point with a third value stays a corner, and a line that ends on the
// middle axis is the right half of a symmetrical one.
Outline RoundOutline(std::vector<glm::vec3> drawn, int steps);
Outline Circle(int sides);

// Turned on a lathe: ball, horn, tear, spindle, barrel or gem. With 0 rings it has as many as suit it.
Shape Turned(std::string_view profile, int sides, int rings, float fineness);
// A flat thing, stuffed.
Shape Cushion(const Outline& outline);
// Painted on the front of the unit ball; one unit of the outline spans the given angle.
Shape Mark(const Outline& outline, float degrees);
// A line painted there with a brush: thin ends, thick in the middle.
Shape Stroke(const Outline& line, float degrees, float thick);

}  // namespace Pack
