#pragma once

#include "engine/data/EntryTable.h"

// The map of the game: finds by hash, and goes through its entries in the order in which their keys came. A removed
// entry leaves its place to the next new key. Entries never move: a reference to a value holds until the value is
// removed, and going through a map allows to add and to remove.
//
//     for (auto [id, component] : components) ...
//
template <class Key, class Value>
class OrderedMap {
public:
    using KeyView = typename KeyTable<Key>::View;
    using SoughtKey = typename KeyTable<Key>::Sought;

    OrderedMap() = default;
    OrderedMap(OrderedMap&&) = default;
    OrderedMap& operator=(OrderedMap&&) = default;
    OrderedMap(const OrderedMap& other) {
        for (auto [key, value] : other) (*this)[key] = value;
    }
    OrderedMap& operator=(const OrderedMap& other) { return *this = OrderedMap(other); }

    Value* Find(const SoughtKey& key) { return static_cast<Value*>(table.ValueOf(key)); }
    const Value* Find(const SoughtKey& key) const { return static_cast<const Value*>(table.ValueOf(key)); }
    bool Contains(const SoughtKey& key) const { return Find(key); }

    // Adds a missing key with a default value.
    Value& operator[](const KeyView& key) { return *static_cast<Value*>(table.Add(key)); }

    // Adds an entry whose key must be new.
    Value& Add(const KeyView& key, Value value) {
        if (Contains(key)) throw std::invalid_argument("The map already holds this key");
        return (*this)[key] = std::move(value);
    }

    bool Remove(const SoughtKey& key) { return table.Remove(key); }
    void Clear() { table.Clear(); }

    int Count() const { return table.Count(); }
    bool IsEmpty() const { return Count() == 0; }

    auto begin() { return Iterator<Value>(&table, table.Next(table.None)); }
    auto end() { return Iterator<Value>(&table, table.None); }
    auto begin() const { return Iterator<const Value>(&table, table.Next(table.None)); }
    auto end() const { return Iterator<const Value>(&table, table.None); }

private:
    struct Entry {
        static constexpr std::size_t valueOffset = (sizeof(Key) + alignof(Value) - 1) / alignof(Value) * alignof(Value);
        Key key{};
        Value value{};
    };

    template <class V>
    struct Item {
        const Key& key;
        V& value;
    };
    template <class V>
    static Item<V> ItemAt(const EntryTable& table, int place) {
        return {*static_cast<const Key*>(table.KeyAt(place)), *static_cast<V*>(table.ValueAt(place))};
    }
    template <class V>
    using Iterator = EntryIterator<&ItemAt<V>>;

    KeyTable<Key> table{entryTypeOf<Key, Entry>};
};

// The set of the game, in the order in which its keys came.
template <class Key>
class OrderedSet {
public:
    using KeyView = typename KeyTable<Key>::View;
    using SoughtKey = typename KeyTable<Key>::Sought;

    OrderedSet() = default;
    OrderedSet(OrderedSet&&) = default;
    OrderedSet& operator=(OrderedSet&&) = default;
    OrderedSet(const OrderedSet& other) {
        for (const Key& key : other) Add(key);
    }
    OrderedSet& operator=(const OrderedSet& other) { return *this = OrderedSet(other); }

    void Add(const KeyView& key) { table.Add(key); }
    bool Remove(const SoughtKey& key) { return table.Remove(key); }
    bool Contains(const SoughtKey& key) const { return table.ValueOf(key); }
    void Clear() { table.Clear(); }

    int Count() const { return table.Count(); }
    bool IsEmpty() const { return Count() == 0; }

    auto begin() const { return Iterator(&table, table.Next(table.None)); }
    auto end() const { return Iterator(&table, table.None); }

private:
    struct Entry {
        static constexpr std::size_t valueOffset = 0;
        Key key{};
    };
    static const Key& KeyAt(const EntryTable& table, int place) { return *static_cast<const Key*>(table.KeyAt(place)); }
    using Iterator = EntryIterator<&KeyAt>;

    KeyTable<Key> table{entryTypeOf<Key, Entry>};
};
