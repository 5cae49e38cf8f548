#pragma once

#include "engine/core/OwnerMap.h"
#include "engine/data/TypeTable.h"
#include "framework/collections/ListExtender.h"

// Ordered maps with a rule of their own. In all of them, [key] adds a missing key with its default value.
namespace Orvalib {

template <class Key, class Value>
using SafeDictionary = OrderedMap<Key, Value>;
template <class Key>
using IntDictionary = OrderedMap<Key, int>;

// In JSON it is an object where the keys are texts, and else {"keys":[3,5],"values":[10,20]}.
template <class Key, class Value>
struct SerializableDictionary : OrderedMap<Key, Value> {};

// A list for each key, which holds each value once. A list that becomes empty stays.
template <class Key, class Value>
struct DictionaryOfLists : OrderedMap<Key, std::vector<Value>> {
    using Map = OrderedMap<Key, std::vector<Value>>;
    using Map::Remove;

    void Add(const Map::KeyView& key, const Value& value) {
        if (!HasValue(key, value)) (*this)[key].push_back(value);
    }
    void Remove(const Map::KeyView& key, const Value& value) {
        if (std::vector<Value>* list = Map::Find(key)) RemoveFirst(*list, value);
    }
    bool HasValue(const Map::KeyView& key, const Value& value) const {
        const std::vector<Value>* list = Map::Find(key);
        return list && Orvalib::Contains(*list, value);
    }
};

// A set for each key. Even asking about a key adds it.
template <class Key, class Value>
struct DictionaryOfHashSets : OrderedMap<Key, OrderedSet<Value>> {
    using Map = OrderedMap<Key, OrderedSet<Value>>;
    using Map::Remove;

    void Add(const Map::KeyView& key, const Value& value) { (*this)[key].Add(value); }
    void AddRange(const Map::KeyView& key, const std::vector<Value>& values) {
        OrderedSet<Value>& set = (*this)[key];
        for (const Value& value : values) set.Add(value);
    }
    void Remove(const Map::KeyView& key, const Value& value) { (*this)[key].Remove(value); }
    bool HasValue(const Map::KeyView& key, const Value& value) { return (*this)[key].Contains(value); }
};

// Flags that stay set for as long as any owner holds them.
template <class Key>
class ResponsibleBoolMap {
public:
    void SetValue(const Key& id, bool value, Owner responsible) {
        if (value) return responsibleMap.Add(id, responsible);
        responsibleMap.Remove(id, responsible);
        if (responsibleMap[id].empty()) responsibleMap.Remove(id);
    }
    bool GetValue(const Key& id) const { return responsibleMap.Contains(id); }

private:
    DictionaryOfLists<Key, Owner> responsibleMap;
};

// Counts the users of each value, and tells when the first comes and the last goes.
template <class T>
class UsagesCounter {
public:
    void Add(const T& value) {
        if (++map[value] == 1) FirstAddedEvent.Raise(value);
    }
    void Remove(const T& value) {
        if (GetOrDefault(map, value) == 0) throw std::logic_error("The value has been not used yet");
        if (--map[value] > 0) return;
        LastRemoveEvent.Raise(value);
        if (map[value] == 0) map.Remove(value);
    }

    Event<const T&> FirstAddedEvent;
    Event<const T&> LastRemoveEvent;

private:
    IntDictionary<T> map;
};

}  // namespace Orvalib

template <class Key, class Value>
inline constexpr TypeInfo typeOf<Orvalib::SerializableDictionary<Key, Value>> =
    DescribeTable<Key, Value>(std::is_same_v<Key, std::string> ? Kind::Map : Kind::Pairs);
template <class Key, class Value>
inline constexpr TypeInfo typeOf<Orvalib::DictionaryOfLists<Key, Value>> = typeOf<OrderedMap<Key, std::vector<Value>>>;
