#pragma once

#include <algorithm>

#include "game/data/EntityType.h"

namespace Game {

// A bag of things: a reward, the content of a chest, a cost. Types keep the order in which they came, and a type whose
// count falls to 0 stays. Saves hold {"keys":[...],"values":[...]}.
struct EntitiesListDescription : OrderedMap<EntityType, int> {
    int FullCount() const;
    EntityTypeList ToPlainList() const;

    void Add(EntityType type, int count) { (*this)[type] += count; }
    void Add(const OrderedMap<EntityType, int>& list);
    void AddRange(const EntityTypeList& list);

    // Never takes more than there is.
    void Remove(EntityType type, int count);
    void Remove(const OrderedMap<EntityType, int>& list);
    using OrderedMap::Remove;
};

// Values grouped by entity type.
template <class T>
class EntitiesByTypeList {
public:
    const std::vector<T>& operator[](EntityType type) const {
        static const std::vector<T> none;
        const std::vector<T>* list = lists.Find(type);
        return list ? *list : none;
    }
    int Count(EntityType type) const { return static_cast<int>((*this)[type].size()); }

    void Add(EntityType type, T value) { lists[type].push_back(std::move(value)); }
    void Remove(EntityType type, const T& value) {
        std::vector<T>* list = lists.Find(type);
        if (!list) return;
        if (const auto found = std::ranges::find(*list, value); found != list->end()) list->erase(found);
    }
    void Clear() { lists.Clear(); }

    EntityTypeList ToPlainList() const {
        EntityTypeList plain;
        for (auto [type, list] : lists) plain.insert(plain.end(), list.size(), type);
        return plain;
    }

    auto begin() const { return lists.begin(); }
    auto end() const { return lists.end(); }

private:
    OrderedMap<EntityType, std::vector<T>> lists;
};

// Amounts by the id of their currency.
struct ResourcesPack : OrderedMap<std::string, int> {
    ResourcesPack operator+(const ResourcesPack& other) const;
};

}  // namespace Game

template <>
inline constexpr TypeInfo typeOf<Game::EntitiesListDescription> = pairsTypeOf<Game::EntityType, int>;
template <>
inline constexpr TypeInfo typeOf<Game::ResourcesPack> = typeOf<OrderedMap<std::string, int>>;
