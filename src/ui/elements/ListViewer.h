#pragma once

#include "ui/elements/LocalFactory.h"

namespace UI {

// How a ListViewer shows a value in a view of its kind, reads it back, and hears a click on it.
template <class TData, class TRenderer>
struct ListItemAdapter {
    std::function<void(TRenderer& view, const TData& value)> ApplyValue;
    std::function<TData(const TRenderer& view)> GetValue;
    // The subscription ends when the view leaves the list.
    std::function<Subscription(TRenderer& view, std::function<void(TData)> handler)> SubscribeClick;
};

// A short list of values that come and go one by one, while the views of the others stay as they are. FillList shows
// one that is known as a whole.
template <class TData, class TRenderer>
class ListViewer {
public:
    // The container holds a sample of the view.
    ListViewer(SceneObject& container, ListItemAdapter<TData, TRenderer> adapter)
        : factory(container), adapter(std::move(adapter)) {}

    void SetData(const std::ranges::range auto& values) {
        Clear();
        for (const TData& value : values) AddItem(value);
    }
    void AddItem(const TData& value) {
        TRenderer& view = factory.Create();
        renderers.push_back(
            {&view, adapter.SubscribeClick(view, [this](TData clicked) { ClickEvent.Raise(clicked); })});
        adapter.ApplyValue(view, value);
        data.push_back(value);
    }
    // Takes one away of several equal ones.
    void RemoveItem(const TData& value) {
        const auto found = std::ranges::find(data, value);
        if (found == data.end()) return;
        data.erase(found);
        for (std::size_t i = renderers.size(); i-- > 0;)
            if (renderers[i].view && adapter.GetValue(*renderers[i].view) == value) return RemoveRenderer(i);
    }
    void Clear() {
        data.clear();
        while (!renderers.empty()) RemoveRenderer(renderers.size() - 1);
    }

    bool HasItem(const TData& value) const { return std::ranges::count(data, value) > 0; }
    auto begin() const { return data.begin(); }
    auto end() const { return data.end(); }

    Event<const TData&> ClickEvent;

private:
    struct Renderer {
        Ref<TRenderer> view;
        Subscription click;
    };

    void RemoveRenderer(std::size_t index) {
        if (renderers[index].view) factory.Remove(*renderers[index].view);
        renderers.erase(renderers.begin() + index);
    }

    LocalFactory<TRenderer> factory;
    ListItemAdapter<TData, TRenderer> adapter;
    std::vector<Renderer> renderers;
    std::vector<TData> data;
};

}  // namespace UI
