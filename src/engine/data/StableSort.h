#pragma once

#include <algorithm>
#include <functional>
#include <vector>

// Sorts a short list by a key; items with equal keys keep their order. The standard library's stable sort does not
// compile without warnings here.
template <class T, class Key>
void StableSortBy(std::vector<T>& items, Key key) {
    for (auto next = items.begin(); next != items.end(); ++next)
        std::rotate(std::ranges::upper_bound(items.begin(), next, std::invoke(key, *next), {}, key), next, next + 1);
}
