/*
 * Hands a sorting layer and order on to a canvas, either found in the tree below or on the same
 * object.
 */
#include "engine/ui/CanvasSorting.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Canvas.h"

COMPONENT(ChildCanvasSortingSync)
COMPONENT(SortingSyncCanvas)

void ChildCanvasSortingSync::SetSortingOrder(int order) {
    // Searches inactive objects too, so a hidden canvas already has its place when it appears.
    // Order 10 with offset 2 gives 12.
    if (Canvas* canvas = Object().FirstInTree<Canvas>(SceneObject::Inactive::Include))
        canvas->sortingOrder = order + offset;
}

void ChildCanvasSortingSync::SetSortingLayer(SortingLayer layer) {
    if (Canvas* canvas = Object().FirstInTree<Canvas>(SceneObject::Inactive::Include))
        canvas->sortingLayer = layer.SubLayer(SortingLayer::Prefix::UI);
}

void SortingSyncCanvas::SetSortingOrder(int order) {
    sortingOrder = order;
    Apply();
}

void SortingSyncCanvas::Apply() const {
    Canvas* canvas = Object().Get<Canvas>();
    if (!canvas) return;
    canvas->sortingLayer = sortingLayerName;
    canvas->sortingOrder = sortingOrder;
}
