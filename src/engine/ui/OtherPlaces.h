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

// Usual is wider than 3:2, Narrow wider than high, Upright higher than wide.
ENUM(ScreenShape, Usual, Narrow, Upright)

// How its object differs on screens of other shapes, so that the interface rearranges itself rather than shrinks.
// Templates write it as `narrow` and `upright`.
class OtherPlaces : public RectComponent {
public:
    struct Difference {
        std::optional<RectPlace> place;
        // Whether a child is active is among the changes of its parent, for nothing runs on an inactive object.
        std::vector<FieldChange> changes;

        FIELDS(Difference, place, changes)
    };

    Difference narrow, upright;

    FIELDS(OtherPlaces, narrow, upright, shown)
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override;

private:
    // Applies or undoes what differs on a shape of screen. While it is applied, `changes` holds the usual values.
    void Swap(ScreenShape shape);

    ScreenShape shown = ScreenShape::Usual;
};
