#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/Event.h"

// Whoever is responsible for a lock, a filter or a flag. Only the address counts.
using Owner = const void*;

class OwnerMapBase : public Referable {
public:
    virtual void Remove(Owner owner) = 0;
};

// Takes an owner's contribution back when it goes. The map may go first.
class [[nodiscard]] Contribution {
public:
    Contribution() = default;
    Contribution(OwnerMapBase* map, Owner owner) : map(map), owner(owner) {}
    Contribution(Contribution&& other) noexcept : map(std::exchange(other.map, {})), owner(other.owner) {}
    Contribution& operator=(Contribution other) noexcept {
        std::swap(map, other.map);
        std::swap(owner, other.owner);
        return *this;
    }
    ~Contribution() { End(); }

    void End() {
        if (OwnerMapBase* held = std::exchange(map, {}).Get()) held->Remove(owner);
    }

private:
    Ref<OwnerMapBase> map;
    Owner owner = nullptr;
};

// A value that several owners have a say in: time locks, screen locks, filters of the HUD. Each contributes one value,
// and `Combine` folds them, in the order in which the owners came, onto the value that holds without any.
//
//     OwnerMap<bool, std::logical_or<>> locks;
//     const Contribution lock = locks.Hold(this, true);
template <class Value, class Combine>
class OwnerMap final : public OwnerMapBase {
public:
    struct Entry {
        Owner owner;
        Value value;
    };

    explicit OwnerMap(Value withoutOwners = {}) : withoutOwners(withoutOwners), composed(std::move(withoutOwners)) {}

    const Value& Composed() const { return composed; }
    const std::vector<Entry>& Entries() const { return entries; }
    bool Contains(Owner owner) const { return std::ranges::find(entries, owner, &Entry::owner) != entries.end(); }

    // A second value of an owner replaces the first.
    void Set(Owner owner, Value value) {
        const auto known = std::ranges::find(entries, owner, &Entry::owner);
        if (known == entries.end()) entries.push_back({owner, std::move(value)});
        else known->value = std::move(value);
        Compose();
    }
    Contribution Hold(Owner owner, Value value) {
        Set(owner, std::move(value));
        return {this, owner};
    }
    void Remove(Owner owner) override {
        std::erase_if(entries, [owner](const Entry& entry) { return entry.owner == owner; });
        Compose();
    }
    void Clear() {
        entries.clear();
        Compose();
    }

    Event<const Value&> ChangedEvent;  // only when the composed value does

private:
    void Compose() {
        Value next = withoutOwners;
        for (const Entry& entry : entries) next = Combine()(next, entry.value);
        if (next == composed) return;
        composed = std::move(next);
        ChangedEvent.Raise(composed);
    }

    std::vector<Entry> entries;
    const Value withoutOwners;
    Value composed;
};

// True while any owner says so.
using OwnerFlag = OwnerMap<bool, std::logical_or<>>;
