#pragma once

#include <functional>

#include "engine/ui/ScrollView.h"
#include "ui/elements/DataViews.h"
#include "ui/elements/LocalFactory.h"

namespace UI {

// Additive updates the entries that match in place and appends the others. With ClearUnused, the renderers of entries
// that the new data lacks are given none, and whoever wants them gone calls RemoveItem.
enum class ListUpdateMethod { Overwrite, Additive, ClearUnused, AdditiveClearUnused };

// Where the cards of a strip lie, and which of them are in view. The content hangs on the left edge of its viewport.
class BaseListScroller : public RectComponent {
public:
    Ref<ScrollView> scrollRect;
    int verticalPadding = 0, horizontalPadding = 0;
    int horizontalMarginLeft = 0, horizontalMarginRight = 0;
    int gap = 0;
    // With it, cards that overflow the viewport's width stand in as many rows as its height holds, column by column.
    bool wrapsIntoRows = false;
    int rowGap = 0;

    FIELDS(BaseListScroller, scrollRect, verticalPadding, horizontalPadding, horizontalMarginLeft,
           horizontalMarginRight, gap, wrapsIntoRows, rowGap)

    // Brings the entry to the middle, as far as the ends allow.
    void ScrollTo(int index, bool animate);
    void ResetScroll();
    void Rearrange();  // after a change of the margins

    Vector2 GetPosition(int index);  // of the card's lower left corner, from that of the content
    Vector2 ContentPosition() const { return Content().anchoredPosition; }
    Vector2 ContentSize() const { return Content().Size(); }
    Vector2 ViewportSize() const { return scrollRect->Viewport().Size(); }

    void OnEnabled() override;

protected:
    static constexpr float MIN_SCROLL_SPEED = 0.3f;  // seconds that the shortest animated scroll takes

    struct Range {
        int first = 0, end = 0;
        bool Contains(int index) const { return index >= first && index < end; }
    };

    virtual Vector2 RendererSize() = 0;
    virtual void UpdateRenderers() = 0;
    virtual void PlaceRenderers() = 0;
    virtual void DoScroll(float x, bool animate);

    RectTransform& Content() const { return *scrollRect->content; }
    Range VisibleRange(int count);
    void SizeContent(int count);
    void Place(SceneObject& renderer, int index);

private:
    int RowsThatSuit();
    void OnViewportResized();
    void ScrollInside(float x, bool animate);

    int places = 0;  // for how many cards the content is sized
    int rows = 1, placedGap = 0;
};

// A long strip of equal cards, of which only those in view exist. The cards are copies of a sample in the scroll view's
// content, so a list is as a rule no more than its name:
//
//     struct ProductsList : ListScroller<MarketProduct*> {};
//     COMPONENT(ProductsList)
template <class TItem, class TRenderer = UiCompositeView<SubjectOf<TItem>>>
class ListScroller : public BaseListScroller {
public:
    void SetData(const std::vector<TItem>& items, ListUpdateMethod method = ListUpdateMethod::Overwrite);
    // Both do nothing for an item that matches no entry. RemoveItem moves no card and keeps the content's size.
    void UpdateData(const TItem& item);
    void RemoveItem(const TItem& item);

    bool IsDataSet() const { return isDataSet; }
    int ItemsCount() const { return static_cast<int>(model.size()); }
    const TItem& Item(int index) const { return model.at(index).data; }
    int FindItem(const std::function<bool(const TItem&)>& filter) const;  // -1 when there is none
    bool IsModelVisible(const TItem& item) { return TryGetRenderer(IndexOf(item)); }

    TRenderer* TryGetRenderer(int index) const {
        return index >= 0 && index < ItemsCount() ? model[index].renderer.Get() : nullptr;
    }
    std::vector<TRenderer*> Renderers() const;

    Event<const TItem&> ItemSeenEvent;  // for the first time since SetData

protected:
    virtual TRenderer& CreateRenderer(const TItem&, int /*index*/) { return Factory().Create(); }
    virtual void RemoveRenderer(TRenderer& renderer) { Factory().Remove(renderer); }
    Vector2 RendererSize() override { return Ref(Factory().Sample())->Rectangle().Size(); }
    // `item` is none for an entry that the new data lacks.
    virtual void SetRendererData(TRenderer& renderer, const TItem* item) {
        if (item) renderer.SetData(*item);
        else renderer.SetData(nullptr);
    }
    virtual bool IsDataMatch(const TItem& a, const TItem& b) const {
        if constexpr (std::equality_comparable<TItem>) return a == b;
        else return false;
    }
    virtual bool IsItemSeenCheckAllowed(const TItem&) const { return true; }

    virtual void OnDataSet() {}
    virtual void OnRenderersUpdate() {}  // cards have come or gone
    virtual void InternalOnRendererCreate(TRenderer&) {}
    virtual void InternalOnRendererRemove(TRenderer&) {}

    void UpdateRenderers() override;
    void PlaceRenderers() override {
        for (int index = shown.first; index < shown.end; ++index)
            if (TRenderer* renderer = TryGetRenderer(index)) Place(renderer->Object(), index);
    }

private:
    struct ListItemModel {
        TItem data;
        Ref<TRenderer> renderer;
        bool unseen = true;
    };

    LocalFactory<TRenderer>& Factory() { return factory ? *factory : factory.emplace(Content().Object()); }
    int IndexOf(const TItem& item) const {
        return FindItem([&](const TItem& each) { return IsDataMatch(each, item); });
    }
    void Merge(const std::vector<TItem>& items, bool clearUnused);
    bool Show(int index);
    bool Hide(int index);

    std::vector<ListItemModel> model;
    Range shown;  // no entry outside it has a renderer
    std::optional<LocalFactory<TRenderer>> factory;
    bool isDataSet = false;
};

// The same with a context, which each card gets before its data.
template <class TItem, class TContext, class TRenderer = UiContextableCompositeView<SubjectOf<TItem>, TContext>>
class ListScrollerContextable : public ListScroller<TItem, TRenderer>, public IContextable<TContext> {
public:
    void SetContext(TContext* value) override { context = value; }

protected:
    void InternalOnRendererCreate(TRenderer& renderer) override { renderer.SetContext(context); }
    void InternalOnRendererRemove(TRenderer& renderer) override { renderer.SetContext(nullptr); }

    TContext* context = nullptr;
};

template <class TItem, class TRenderer>
void ListScroller<TItem, TRenderer>::SetData(const std::vector<TItem>& items, ListUpdateMethod method) {
    using enum ListUpdateMethod;
    isDataSet = true;
    const bool clearUnused = method == ClearUnused || method == AdditiveClearUnused;
    if (method == Overwrite) {
        for (int index = shown.first; index < shown.end; ++index) Hide(index);
        model.clear();
        for (const TItem& item : items) model.push_back({item});
    } else if (method != ClearUnused) {
        Merge(items, clearUnused);
    }
    SizeContent(clearUnused ? static_cast<int>(items.size()) : ItemsCount());
    UpdateRenderers();
    OnDataSet();
}

template <class TItem, class TRenderer>
void ListScroller<TItem, TRenderer>::Merge(const std::vector<TItem>& items, bool clearUnused) {
    // Backwards and by index, because a card that is given null may have its entry removed at once.
    for (int index = ItemsCount(); index-- > 0;) {
        ListItemModel& entry = model[index];
        const auto match =
            std::ranges::find_if(items, [&](const TItem& each) { return IsDataMatch(entry.data, each); });
        const TItem* item = match == items.end() ? nullptr : &*match;
        entry.unseen = item;
        if (item) entry.data = *item;
        if (entry.renderer && (item || clearUnused)) SetRendererData(*entry.renderer, item);
    }
    for (const TItem& item : items)
        if (IndexOf(item) < 0) model.push_back({item});
}

template <class TItem, class TRenderer>
void ListScroller<TItem, TRenderer>::UpdateData(const TItem& item) {
    const int index = IndexOf(item);
    if (index < 0) return;
    model[index].data = item;
    if (TRenderer* renderer = TryGetRenderer(index)) SetRendererData(*renderer, &item);
}

template <class TItem, class TRenderer>
void ListScroller<TItem, TRenderer>::RemoveItem(const TItem& item) {
    const int index = IndexOf(item);
    if (index < 0) return;
    Hide(index);
    model.erase(model.begin() + index);
    if (index < shown.first) --shown.first;
}

template <class TItem, class TRenderer>
int ListScroller<TItem, TRenderer>::FindItem(const std::function<bool(const TItem&)>& filter) const {
    for (int index = 0; index < ItemsCount(); ++index)
        if (filter(model[index].data)) return index;
    return -1;
}

template <class TItem, class TRenderer>
std::vector<TRenderer*> ListScroller<TItem, TRenderer>::Renderers() const {
    std::vector<TRenderer*> renderers;
    for (int index = shown.first; index < shown.end; ++index)
        if (TRenderer* renderer = TryGetRenderer(index)) renderers.push_back(renderer);
    return renderers;
}

// It looks only at the entries that were or are in view, so the length of the list costs nothing.
template <class TItem, class TRenderer>
void ListScroller<TItem, TRenderer>::UpdateRenderers() {
    if (!isDataSet) return;
    const Range visible = VisibleRange(ItemsCount()), before = std::exchange(shown, visible);
    bool changed = false;
    for (int index = before.first; index < before.end; ++index)
        if (!visible.Contains(index)) changed |= Hide(index);
    for (int index = visible.first; index < std::min(visible.end, ItemsCount()); ++index) changed |= Show(index);
    if (changed) OnRenderersUpdate();
}

template <class TItem, class TRenderer>
bool ListScroller<TItem, TRenderer>::Show(int index) {
    if (model[index].renderer) return false;
    const TItem item = model[index].data;
    if (model[index].unseen && IsItemSeenCheckAllowed(item)) {
        model[index].unseen = false;
        ItemSeenEvent.Raise(item);
        if (index >= ItemsCount() || model[index].renderer) return true;  // a listener has changed the list
    }
    TRenderer& renderer = CreateRenderer(item, index);
    model[index].renderer = &renderer;
    Place(renderer.Object(), index);
    InternalOnRendererCreate(renderer);
    SetRendererData(renderer, &item);
    return true;
}

template <class TItem, class TRenderer>
bool ListScroller<TItem, TRenderer>::Hide(int index) {
    TRenderer* renderer = TryGetRenderer(index);
    if (!renderer) return false;
    model[index].renderer = {};
    InternalOnRendererRemove(*renderer);
    RemoveRenderer(*renderer);
    return true;
}

}  // namespace UI
