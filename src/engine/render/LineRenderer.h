#pragma once

#include <vector>

#include "engine/render/Painter.h"
#include "engine/render/Renderer.h"

// A line through points of its object's space. Width and colour go from its start to its end.
class LineRenderer : public Renderer {
public:
    std::vector<Vector2> points;
    float startWidth = 0.05f, endWidth = 0.05f;
    Color color;
    std::optional<Color> endColor;
    bool loop = false;
    Sprite sprite;  // stretched along it; without one the line is plain

    void Draw(Painter& painter) override;
    std::optional<Rect> LocalBounds() const override;

    FIELDS(LineRenderer, Inherited<Sorted>(*this), points, startWidth, endWidth, color, endColor, loop, sprite)
};

// The fading line that a moving object leaves behind in the world.
class TrailRenderer : public Renderer {
public:
    float time = 0.3f;  // engine seconds until a point is gone
    float width = 0.2f;
    float minDistance = 0.05f;  // between two points
    Color color;
    Sprite sprite;
    bool additive = false;
    bool emitting = true;

    void Clear();
    bool IsAlive() const { return points.size() > 1; }

    void OnLateUpdate() override;
    void OnDisabled() override;
    void Draw(Painter& painter) override;

    FIELDS(TrailRenderer, Inherited<Sorted>(*this), time, width, minDistance, color, sprite, additive, emitting)

private:
    std::vector<Vector2> points;  // the oldest first
    std::vector<double> moments;
};

// Free triangles over one picture, or plain ones with a colour at each corner.
class MeshRenderer : public Renderer {
public:
    Sprite sprite;
    std::vector<Painter::Corner> vertices;
    std::vector<int> triangles;  // three vertices each
    Look look;

    void Draw(Painter& painter) override;
    std::optional<Rect> LocalBounds() const override;

    FIELDS(MeshRenderer, Inherited<Sorted>(*this), sprite, vertices, triangles, look)
};
