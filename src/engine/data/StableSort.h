#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

// Sorts by a key, which is asked once for each item; items with equal keys keep their order. The standard library's
// stable sort does not compile without warnings here.
template <class T, class Key>
void StableSortBy(std::vector<T>& items, Key key) {
    std::vector<std::pair<std::decay_t<std::invoke_result_t<Key&, T&>>, std::size_t>> order;
    order.reserve(items.size());
    for (std::size_t place = 0; place < items.size(); ++place)
        order.emplace_back(std::invoke(key, items[place]), place);
    std::ranges::sort(order);
    std::vector<T> sorted;
    sorted.reserve(items.size());
    for (const auto& [value, place] : order) sorted.push_back(std::move(items[place]));
    items = std::move(sorted);
}
