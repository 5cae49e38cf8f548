#pragma once

#include <ranges>

#include "ui/elements/DataViews.h"
#include "ui/elements/LocalFactory.h"

namespace UI {

// What FillList keeps on a container between two calls.
template <class TData>
struct ListItems : Component {
    static ListItems& Of(SceneObject& container) {
        ListItems* found = container.Get<ListItems>();
        return found ? *found : container.Add<ListItems>(container);
    }
    explicit ListItems(SceneObject& container) : factory(container) {}

    LocalFactory<UiCompositeView<TData>> factory;
    std::vector<Ref<UiCompositeView<TData>>> views;
};

// The one way to fill a list. The container holds a sample item with a composite view, and as a rule a layout group;
// afterwards it shows one copy of the sample for each item, in order. Filling it again reuses the copies. A long strip
// takes a ListScroller instead.
//
//     FillList(*rewards, data.rewards);
//     FillList(*cards, products, *this);   // with a context
//
// It gives the views, for a caller that wants to move or point at one.
template <class Items, class... TContext, class TData = SubjectOf<std::ranges::range_value_t<Items>>>
const std::vector<Ref<UiCompositeView<TData>>>& FillList(SceneObject& container, Items&& items, TContext&... context) {
    auto& list = ListItems<TData>::Of(container);
    for (const auto& view : std::exchange(list.views, {}))
        if (view) list.factory.Remove(*view);
    for (const auto& item : items) {
        UiCompositeView<TData>& view = list.factory.Create();
        list.views.push_back(&view);
        (dynamic_cast<IContextable<TContext>&>(view).SetContext(&context), ...);
        view.SetData(item);
    }
    return list.views;
}

// The same for a caller that needs the views as the class that their template gives them.
template <class TView, class Items, class... TContext>
std::vector<Ref<TView>> FillListOf(SceneObject& container, Items&& items, TContext&... context) {
    std::vector<Ref<TView>> views;
    for (const auto& view : FillList(container, items, context...)) views.push_back(&dynamic_cast<TView&>(*view));
    return views;
}

}  // namespace UI
