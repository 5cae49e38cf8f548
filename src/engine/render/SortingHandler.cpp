/*
 * Passes one layer and one order from a view's owner to whatever sorts the view. Checkout decides
 * who receives them: a sync on the root, else the syncs in the tree, else a plain group on the
 * root. The setters remember the values and push them on, and Checkout pushes them again to those
 * it has just collected.
 */
#include "engine/render/SortingHandler.h"

#include "engine/core/ComponentClass.h"

COMPONENT(SortingSync)
COMPONENT(Sorting3dSync)
COMPONENT(SortingProxy)

namespace {

// Adds the group when there is none, so all who ask on one object share the same one.
SortingGroup& GroupOf(SceneObject& object) {
    SortingGroup* group = object.Get<SortingGroup>();
    return group ? *group : object.Add<SortingGroup>();
}

}  // namespace

SortingHandler::SortingHandler(Component& component) : component(&component) { Checkout(); }

void SortingHandler::Checkout() {
    layerSync.clear();
    orderSync.clear();
    if (!component) return;
    SceneObject& root = component->Object();
    group = &GroupOf(root);

    // A sync on the root that takes the layer or the order speaks for the whole view, and those
    // below it are then ignored.
    ISortingSync* own = root.Get<ISortingSync>();
    const bool syncsAsOne = own && (own->SyncLayer() || own->SyncOrder());
    if (syncsAsOne) Add(*own);
    else
        for (ISortingSync* sync : root.GetInTree<ISortingSync>(SceneObject::Inactive::Include)) Add(*sync);
    simpleSorting = layerSync.empty() && orderSync.empty();
    // With syncs only further down, the root's group is switched off, since it would tie their
    // groups into one unit and its layer would override theirs.
    group->SetEnabled(syncsAsOne || simpleSorting);
    // The layer goes first because Sorting3dSync needs it to work out its depth from the order.
    PushLayer();
    PushOrder();
}

void SortingHandler::Add(ISortingSync& sync) {
    if (sync.SyncLayer()) layerSync.push_back(&sync);
    if (sync.SyncOrder()) orderSync.push_back(&sync);
}

void SortingHandler::SetSortingOrder(int newOrder) {
    // Without `initialized`, a first order of 0 would look like no change.
    if (initialized && order == newOrder) return;
    initialized = true;
    order = newOrder;
    PushOrder();
}

void SortingHandler::SetSortingLayer(SortingLayer newLayer) {
    if (layer == newLayer) return;
    layer = newLayer;
    PushLayer();
}

void SortingHandler::PushOrder() {
    if (simpleSorting && group) group->sortingOrder = order;
    for (const auto& sync : orderSync)
        if (sync) sync->SetSortingOrder(order);
}

void SortingHandler::PushLayer() {
    // Until an owner has set a layer, the groups and syncs keep their own.
    if (!layer) return;
    if (simpleSorting && group) group->sortingLayer = *layer;
    for (const auto& sync : layerSync)
        if (sync) sync->SetSortingLayer(*layer);
}

void SortingSync::SetSortingOrder(int order) { GroupOf(Object()).sortingOrder = orderOffset + order; }

void SortingSync::SetSortingLayer(SortingLayer layer) { GroupOf(Object()).sortingLayer = layer.SubLayer(subLayer); }

void Sorting3dSync::SetSortingOrder(int order) {
    static const SortingLayer interface = SortingLayer::Named("UI");
    // Order 10 gives a depth of -0.3 * 10 - 150 = -153, and just -3 in the layer "UI".
    Object().localPosition.z = -gap * order + (layer == interface ? 0 : start);
    GroupOf(Object()).sortingOrder = order;
}

void Sorting3dSync::SetSortingLayer(SortingLayer newLayer) { GroupOf(Object()).sortingLayer = layer = newLayer; }

void SortingProxy::SetSortingOrder(int newOrder) {
    if (order == newOrder) return;
    order = newOrder;
    // The same step serves creation and change: it writes the order into the groups that still
    // exist.
    OnCreated();
}

void SortingProxy::OnCreated() {
    for (const auto& group : groups)
        if (group) group->sortingOrder = order;
}
