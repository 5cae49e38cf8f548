#pragma once

#include <optional>

#include "engine/core/Object.h"
#include "engine/data/MathFields.h"
#include "engine/render/Layers.h"

class Painter;

// What has a place in the order of drawing: by layer, then by order, then as the scene tree lists it.
// A class that overrides OnEnabled or OnDisabled calls these.
class Sorted : public Component {
public:
    SortingLayer sortingLayer;
    int sortingOrder = 0;

    SortingLayer LayerInScene() const;  // that of the outermost group around it

    void OnEnabled() override;
    void OnDisabled() override;

    FIELDS(Sorted, sortingLayer, sortingOrder)

protected:
    explicit Sorted(bool isGroup) : isGroup(isGroup) {}

private:
    friend class DrawOrder;
    Sorted* nextOnObject = nullptr;
    const bool isGroup;
};

// Makes all that is drawn on its object and below it one unit: they are sorted among themselves, and nothing else
// comes between them.
class SortingGroup : public Sorted {
public:
    SortingGroup() : Sorted(true) {}

    // An embedded renderer is skipped by cameras; its holder draws it with Painter::DrawEmbedded, as a canvas does.
    bool embedded = false;

    FIELDS(SortingGroup, Inherited<Sorted>(*this), embedded)
};

// A component that cameras see while it is enabled.
class Renderer : public Sorted {
public:
    Renderer() : Sorted(false) {}

    // The painter's transform is that of the object. Only called when a picture is made, so nothing that the game
    // relies on may happen here.
    virtual void Draw(Painter& painter) = 0;

    // Around all that it draws, in its object's space. Without bounds it is drawn wherever the camera looks.
    virtual std::optional<Rect> LocalBounds() const { return {}; }
    std::optional<Rect> Bounds() const;  // in the world
};

// Around all enabled renderers of an object and below it, in the world.
std::optional<Rect> BoundsOfTree(const SceneObject& object);

Rect Transformed(const Rect& rect, const Affine& transform);  // the upright rectangle around it
