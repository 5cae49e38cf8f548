#pragma once

#include <optional>

#include "engine/ui/RectTransform.h"

struct RectPlace {
    Anchors anchors;
    Vector2 position{}, size{};

    FIELDS(RectPlace, anchors, position, size)
};

// Another value for one field of an object.
struct FieldChange {
    Ref<SceneObject> object;
    std::string field;  // "active", "scale", "rotation", or a component's: "Label.style.size"
    std::string value;  // packed, as in a template

    FIELDS(FieldChange, object, field, value)

    // Exchanges the value with the one that the field has now. Throws DataError if the object lacks the field.
    void Swap();
};

// How its object differs on screens of other shapes, so that the interface rearranges itself rather than shrinks.
// Templates write it as `narrow` and `upright`.
class OtherPlaces : public RectComponent {
public:
    struct Shape {
        std::optional<RectPlace> place;
        // Whether a child is active is among the changes of its parent, for nothing runs on an inactive object.
        std::vector<FieldChange> changes;

        FIELDS(Shape, place, changes)
    };

    Shape narrow;   // wider than high, but 3:2 at most
    Shape upright;  // higher than wide

    FIELDS(OtherPlaces, narrow, upright, shown)
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override;

private:
    // Applies or undoes the changes of a screen shape. While they are applied, `changes` holds the usual values.
    void Swap(int shape);

    int shown = 0;  // usual, narrow, upright
};
