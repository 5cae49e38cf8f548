#pragma once

#include "engine/render/Renderer.h"

// A part of a view that takes the view's layer and order in its own way.
class ISortingSync : public Component {
public:
    virtual void SetSortingOrder(int order) = 0;
    virtual void SetSortingLayer(SortingLayer layer) = 0;
    virtual bool SyncLayer() const { return true; }
    virtual bool SyncOrder() const { return true; }
};

// The one place where the owner of a view says where it is drawn. The values go to the syncs in the view, or, when it
// has none, to one sorting group on its root.
class SortingHandler {
public:
    explicit SortingHandler(Component& component);

    // Collects the sorting syncs below it again. Call it after the view's content has changed.
    void Checkout();

    int SortingOrder() const { return order; }
    void SetSortingOrder(int order);
    void SetSortingLayer(SortingLayer layer);

private:
    void Add(ISortingSync& sync);
    void PushOrder();
    void PushLayer();

    Ref<Component> component;
    Ref<SortingGroup> group;
    std::vector<Ref<ISortingSync>> layerSync, orderSync;
    int order = 0;
    std::optional<SortingLayer> layer;
    bool simpleSorting = true;
    bool initialized = false;
};

// Puts the sorting group of its object into a sub-layer of the view's layer, or some places off the view's order.
class SortingSync : public ISortingSync {
public:
    SortingLayer::Prefix subLayer = SortingLayer::Prefix::Sprites;
    bool syncLayer = true, syncOrder = true;
    int orderOffset = 0;

    void SetSortingOrder(int order) override;
    void SetSortingLayer(SortingLayer layer) override;
    bool SyncLayer() const override { return syncLayer; }
    bool SyncOrder() const override { return syncOrder; }

    FIELDS(SortingSync, subLayer, syncLayer, syncOrder, orderOffset)
};

// Sorts a model. Its depth follows the order; as a model is drawn like a sprite, it also takes layer and order.
class Sorting3dSync : public ISortingSync {
public:
    static constexpr float start = -150, gap = 0.3f;

    void SetSortingOrder(int order) override;
    void SetSortingLayer(SortingLayer layer) override;

private:
    SortingLayer layer;
};

// Gives some groups of a view one fixed order.
class SortingProxy : public Component {
public:
    int order = 0;
    std::vector<Ref<SortingGroup>> groups;

    void SetSortingOrder(int order);
    void OnCreated() override;

    FIELDS(SortingProxy, order, groups)
};
