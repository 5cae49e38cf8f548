#pragma once

#include <functional>

#include "engine/core/Event.h"
#include "ui/tools/LocalFactory.h"

namespace UI {

// How one kind of item shows a value and tells of clicks.
template <class TData, class TRenderer>
struct ListItemAdapter {
    using ClickHandler = std::function<void(const TData&)>;

    std::function<void(TRenderer&, const TData&)> ApplyValue;
    std::function<TData(const TRenderer&)> GetValue;
    std::function<Subscription(TRenderer&, ClickHandler)> SubscribeClick;
};

// Shows values as pooled items under a container, and reports the value that was clicked.
template <class TData, class TRenderer>
class ListViewer {
public:
    ListViewer(SceneObject& container, ListItemAdapter<TData, TRenderer> adapter)
        : factory(container), adapter(std::move(adapter)) {}
    ListViewer(const ListViewer&) = delete;

    Event<const TData&> ClickEvent;

    void SetData(std::vector<TData> values) {
        Clear();
        for (const TData& value : values) AddItem(value);
    }

    void AddItem(const TData& value) {
        TRenderer& renderer = factory.Create();
        // A copy, for a listener may take the item out of the list or show another value on it.
        renderers.push_back(
            {&renderer, adapter.SubscribeClick(renderer, [this](TData shown) { ClickEvent.Raise(shown); })});
        adapter.ApplyValue(renderer, value);
        data.push_back(value);
    }

    // Of a value that is there twice, the first entry goes, and the last item.
    void RemoveItem(TData value) {
        if (const auto entry = std::ranges::find(data, value); entry != data.end()) data.erase(entry);
        for (std::size_t i = renderers.size(); i-- > 0;)
            if (renderers[i].renderer && adapter.GetValue(*renderers[i].renderer) == value) return RemoveRenderer(i);
    }

    void Clear() {
        data.clear();
        while (!renderers.empty()) RemoveRenderer(renderers.size() - 1);
    }

    bool HasItem(const TData& value) const { return std::ranges::find(data, value) != data.end(); }
    auto begin() const { return data.begin(); }
    auto end() const { return data.end(); }

private:
    struct Item {
        Ref<TRenderer> renderer;
        Subscription click;
    };

    void RemoveRenderer(std::size_t place) {
        const Ref<TRenderer> renderer = renderers[place].renderer;
        renderers.erase(renderers.begin() + place);
        if (renderer) factory.Remove(*renderer);
    }

    LocalFactory<TRenderer> factory;
    ListItemAdapter<TData, TRenderer> adapter;
    std::vector<Item> renderers;
    std::vector<TData> data;
};

}  // namespace UI
