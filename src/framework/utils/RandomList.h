#pragma once

#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/core/Random.h"
#include "framework/collections/ListExtender.h"

// Lists to draw from. Where there is nothing to draw, they give the default value.
namespace Orvalib {

template <class T>
struct RandomList {
    T GetRandomValue() const { return GetRandomElement(list); }

    std::vector<T> list;
};

template <class T>
class WeightedRandomList {
public:
    using Weights = std::vector<std::pair<T, int>>;

    explicit WeightedRandomList(Weights weights = {}) : map(std::move(weights)) {
        int total = 0;
        for (const auto& [value, weight] : map)
            if (__builtin_add_overflow(total, weight, &total)) throw std::overflow_error("The weights are too large");
    }

    T GetRandomValue() const {
        const auto* drawn = DrawByWeight(map, &std::pair<T, int>::second,
                                         [](int min, int beyond) { return Random::Global().Range(min, beyond); });
        return drawn ? drawn->first : T();
    }

private:
    Weights map;
};

// A list by its weight, then any of its values.
template <class T>
struct WeightedRandomNestedList : WeightedRandomList<RandomList<T>> {
    using Lists = WeightedRandomList<RandomList<T>>;
    using Lists::Lists;

    T GetRandomValue() const { return Lists::GetRandomValue().GetRandomValue(); }
};

}  // namespace Orvalib
