#pragma once

#include "engine/render/SortingHandler.h"

// Puts the first canvas on its object or below it, such as a view's bar, above the sprites of the view's layer.
class ChildCanvasSortingSync : public ISortingSync {
public:
    int offset = 0;

    void SetSortingOrder(int order) override;
    void SetSortingLayer(SortingLayer layer) override;

    FIELDS(ChildCanvasSortingSync, offset)
};

// Gives the canvas of its object a fixed place in the order, whatever it is inside.
class SortingSyncCanvas : public Component {
public:
    SortingLayer sortingLayerName;
    int sortingOrder = 0;

    void SetSortingOrder(int order);

    void OnCreated() override { Apply(); }

    FIELDS(SortingSyncCanvas, sortingLayerName, sortingOrder)

private:
    void Apply() const;
};
