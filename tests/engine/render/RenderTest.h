#pragma once

#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/DrawOrder.h"
#include "engine/render/Screen.h"
#include "engine/render/SpriteRenderer.h"
#include "tests/support/FrameTest.h"

// A small screen with a camera for which a world unit is ten pixels and the origin the lower left corner.
struct RenderTest : FrameTest {
    RenderTest() {
        Screen::Current().Resize({200, 100});
        camera.Object().localPosition = {10, 5, 0};
        camera.backgroundColor = {0, 0, 0, 1};
    }

    static SpriteRenderer& AddBox(SceneObject& parent, Rect rect, Color color = {}) {
        auto& box = parent.AddChild("box").Add<SpriteRenderer>();
        box.Object().localPosition = {rect.Center(), 0};
        box.sprite = "plain";
        box.size = rect.Size();
        box.color = color;
        return box;
    }

    // Draws whatever a test likes, in world units.
    struct Sketch : Renderer {
        explicit Sketch(std::function<void(Painter&)> draw) : draw(std::move(draw)) {}
        void Draw(Painter& painter) override { draw(painter); }
        std::function<void(Painter&)> draw;
    };

    const DrawList& Record() {
        DrawOrder::Current().RecordScreen(list, Screen::Current().Size());
        return list;
    }

    Camera& camera = frame.Root().AddChild("camera").Add<Camera>();
    DrawList list;
};
