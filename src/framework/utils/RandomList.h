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
        for (const auto& [value, weight] : map)
            if (__builtin_add_overflow(totalWeight, weight, &totalWeight))
                throw std::overflow_error("The weights are too large");
    }

    T GetRandomValue() const {
        if (map.empty()) return {};
        int draw = Random::Global().Range(0, totalWeight);
        for (const auto& [value, weight] : map) {
            if (draw < weight) return value;
            draw -= weight;
        }
        return {};
    }

private:
    Weights map;
    int totalWeight = 0;
};

// A list by its weight, then any of its values.
template <class T>
struct WeightedRandomNestedList : WeightedRandomList<RandomList<T>> {
    using Lists = WeightedRandomList<RandomList<T>>;
    using Lists::Lists;

    T GetRandomValue() const { return Lists::GetRandomValue().GetRandomValue(); }
};

}  // namespace Orvalib
