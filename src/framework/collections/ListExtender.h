#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <ranges>
#include <vector>

#include "engine/data/OrderedMap.h"
#include "framework/utils/RandomUtility.h"

// What the game does with lists and maps beyond the standard algorithms. Where an element is asked of an empty list,
// the answer is the default value.
namespace Orvalib {

template <class Range, class T>
bool Contains(const Range& items, const T& item) {
    return std::find(std::begin(items), std::end(items), item) != std::end(items);
}

// The first element that fits, or null.
template <class Range, class Predicate>
auto* TryFind(Range& items, Predicate fits) {
    const auto found = std::ranges::find_if(items, fits);
    return found == std::end(items) ? nullptr : &*found;
}

// The index of the first element that fits, or -1.
template <class Range, class Predicate>
int TryFindIndex(const Range& items, Predicate fits) {
    const auto found = std::ranges::find_if(items, fits);
    return found == std::end(items) ? -1 : static_cast<int>(found - std::begin(items));
}

// Like any_of, but asks about every element, even after one holds.
template <class Range, class Predicate>
bool AnyOfAll(Range&& items, Predicate holds) {
    return std::ranges::count_if(items, holds) > 0;
}

// NaN lies below every number.
template <class Value>
bool IsBelow(const Value& a, const Value& b) {
    if constexpr (std::is_floating_point_v<Value>) return a < b || (std::isnan(a) && !std::isnan(b));
    else return a < b;
}

// The element whose value is better than all others'. Each element is asked for its value only once.
template <class Range, class Selector, class IsBetter>
std::ranges::range_value_t<Range> SelectWithCompare(Range&& items, Selector valueOf, IsBetter isBetter) {
    auto best = std::begin(items);
    if (best == std::end(items)) return {};
    auto bestValue = std::invoke(valueOf, *best);
    for (auto item = best; ++item != std::end(items);)
        if (auto value = std::invoke(valueOf, *item); isBetter(value, bestValue)) best = item, bestValue = value;
    return *best;
}

// The element with the largest or smallest value; of equal ones the earliest.
template <class Range, class Selector>
auto MaxSelf(Range&& items, Selector valueOf) {
    return SelectWithCompare(items, valueOf, [](const auto& value, const auto& best) { return IsBelow(best, value); });
}
template <class Range, class Selector>
auto MinSelf(Range&& items, Selector valueOf) {
    return SelectWithCompare(items, valueOf, [](const auto& value, const auto& best) { return IsBelow(value, best); });
}

template <class T>
T TakeAt(std::vector<T>& items, std::size_t index) {
    T taken = std::move(items[index]);
    items.erase(items.begin() + index);
    return taken;
}
template <class T>
T Shift(std::vector<T>& items) {
    return items.empty() ? T() : TakeAt(items, 0);
}
template <class T>
T Pop(std::vector<T>& items) {
    return items.empty() ? T() : TakeAt(items, items.size() - 1);
}

// Removes only the first equal element. False if there is none.
template <class T, class Equal>
bool RemoveFirst(std::vector<T>& items, const Equal& item) {
    const auto found = std::find(items.begin(), items.end(), item);
    if (found == items.end()) return false;
    items.erase(found);
    return true;
}
template <class T, class Range>
void RemoveRange(std::vector<T>& items, const Range& leaving) {
    for (const auto& item : leaving) RemoveFirst(items, item);
}

// Removes all elements that fit and returns them, the last one first.
template <class T, class Predicate>
std::vector<T> ExtractAll(std::vector<T>& items, Predicate fits) {
    std::vector<T> taken;
    for (std::size_t i = items.size(); i-- > 0;)
        if (std::invoke(fits, items[i])) taken.push_back(TakeAt(items, i));
    return taken;
}

// The different elements of `from` that are not in `what`.
template <class T, class Range>
OrderedSet<T> Exclude(const std::vector<T>& from, const Range& what) {
    OrderedSet<T> rest;
    for (const T& item : from) rest.Add(item);
    for (const auto& item : what) rest.Remove(item);
    return rest;
}

// The list without duplicates: of equal elements the first stays.
template <class T, class AreEqual = std::equal_to<>>
std::vector<T> Distinct(const std::vector<T>& items, AreEqual areEqual = {}) {
    std::vector<T> kept;
    for (const T& item : items)
        if (std::ranges::none_of(kept, [&](const T& earlier) { return areEqual(earlier, item); })) kept.push_back(item);
    return kept;
}

template <class Range>
std::ranges::range_value_t<Range> GetRandomElement(const Range& items) {
    if (std::empty(items)) return {};
    return items[RandomUtility::Range(0, static_cast<int>(std::size(items)))];
}

template <class Key, class Value>
Value GetOrDefault(const OrderedMap<Key, Value>& map, const typename OrderedMap<Key, Value>::KeyView& key,
                   std::type_identity_t<Value> otherwise = {}) {
    const Value* found = map.Find(key);
    return found ? *found : otherwise;
}

// Adds all of `other` to the map. Where both have a key, the value of `other` wins.
template <class Key, class Value>
void Merge(OrderedMap<Key, Value>& map, const OrderedMap<Key, Value>& other) {
    for (const auto [key, value] : other) map[key] = value;
}

}  // namespace Orvalib
