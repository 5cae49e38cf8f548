#pragma once

#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "tests/support/TouchTest.h"

// A canvas over the screen, where a unit is a pixel.
struct InterfaceTest : TouchTest {
    static constexpr Vector2 middle{800, 450};

    static RectTransform& AddRect(SceneObject& parent, Vector2 size, Vector2 position = {}) {
        auto& rectangle = parent.AddChild("rect").Add<RectTransform>();
        rectangle.sizeDelta = size;
        rectangle.anchoredPosition = position;
        return rectangle;
    }

    // A template of the kit, laid out.
    template <class T>
    T& Make(Symbol name, SceneObject* parent = nullptr) {
        T& made = Template::Get(name).Instantiate<T>(parent ? *parent : object);
        Step();
        return made;
    }

    static Vector2 MiddleOf(const SceneObject& target) {
        RectTransform& rectangle = *RectTransform::Of(target);
        return rectangle.ScreenPoint(rectangle.LocalRect().Center());
    }

    // "left,bottom widthxheight", in pixels.
    static std::string OnScreen(RectTransform& rectangle) {
        const Vector2 min = rectangle.ScreenPoint(rectangle.LocalRect().min);
        const Vector2 size = rectangle.ScreenPoint(rectangle.LocalRect().max) - min;
        return fmt::format("{},{} {}x{}", RoundToInt(min.x), RoundToInt(min.y), RoundToInt(size.x), RoundToInt(size.y));
    }

    Canvas& canvas = object.Add<Canvas>();
};
