/*
 * Wraps a vector and an ordered map so that a change first updates the storage and then raises its
 * event; a handler that reads the collection finds the new state. Events carry the element, or key
 * and value, but no position. In the list, Add goes through Insert and Remove through RemoveAt, so
 * they share checks and events.
 */
#pragma once

#include "engine/core/Event.h"
#include "framework/collections/ListExtender.h"

// Collections that tell of every element that enters or leaves, after the change. Replacing one is a leaving and then
// an entering.
namespace Orvalib {

template <class T>
class ObservableList {
public:
    void Add(T item) { Insert(Count(), std::move(item)); }
    void Insert(int index, T item) {
        if (index < 0 || index > Count()) throw std::out_of_range("The list has no such place");
        items.insert(items.begin() + index, item);
        // Passes the local copy, because a handler that changes the list could move or destroy the
        // element inside the vector.
        ItemAddedEvent.Raise(item);
    }
    void Set(int index, T item) {
        // The new element is already in place when the old one is reported. For a bad index, at
        // throws before either event.
        ItemRemovedEvent.Raise(std::exchange(items.at(index), item));
        ItemAddedEvent.Raise(item);
    }
    bool Remove(const T& item) {
        const int index = IndexOf(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(int index) {
        const T item = items.at(index);
        items.erase(items.begin() + index);
        ItemRemovedEvent.Raise(item);
    }
    void Clear() {
        // The list is emptied before the first event, so handlers start from a Count of 0, and
        // what they add meanwhile stays.
        for (const T& item : std::exchange(items, {})) ItemRemovedEvent.Raise(item);
    }

    const T& operator[](int index) const { return items.at(index); }
    int Count() const { return static_cast<int>(items.size()); }
    int IndexOf(const T& item) const {
        return TryFindIndex(items, [&](const T& each) { return each == item; });
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    auto begin() const { return items.begin(); }
    auto end() const { return items.end(); }

    Event<const T&> ItemAddedEvent;
    Event<const T&> ItemRemovedEvent;

private:
    std::vector<T> items;
};

template <class Key, class Value>
class ObservableDictionary {
public:
    // For a key that must be new.
    void Add(Key key, Value value) {
        map.Add(key, value);
        ItemAddedEvent.Raise(key, value);
    }
    void Set(Key key, Value value) {
        // A new key raises only the added event; a known one raises both, the removed one with the
        // old value.
        if (!map.Contains(key)) return Add(std::move(key), std::move(value));
        ItemRemovedEvent.Raise(key, std::exchange(map[key], value));
        ItemAddedEvent.Raise(key, value);
    }
    bool Remove(Key key) {
        if (!map.Contains(key)) return false;
        const Value value = std::move(map[key]);
        map.Remove(key);
        ItemRemovedEvent.Raise(key, value);
        return true;
    }
    void Clear() {
        for (const auto [key, value] : std::exchange(map, {})) ItemRemovedEvent.Raise(key, value);
    }

    const Value* Find(const Key& key) const { return map.Find(key); }
    bool ContainsKey(const Key& key) const { return map.Contains(key); }
    int Count() const { return map.Count(); }
    auto begin() const { return map.begin(); }
    auto end() const { return map.end(); }

    Event<const Key&, const Value&> ItemAddedEvent;
    Event<const Key&, const Value&> ItemRemovedEvent;

private:
    OrderedMap<Key, Value> map;
};

}  // namespace Orvalib
