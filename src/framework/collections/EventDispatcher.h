#pragma once

#include <functional>

#include "engine/core/OwnerMap.h"
#include "engine/data/OrderedMap.h"

namespace Orvalib {

// Listeners for each of many keys. Unlike an Event, it also calls those that it gains while it is triggered.
template <class Key, class Data>
class EventDispatcher {
public:
    using Listener = std::function<void(const Data&)>;

    void addListener(const Key& key, Owner owner, Listener listener) {
        dictionary[key].push_back({owner, std::move(listener)});
    }
    // Removes the owner's first listener for this key.
    void removeListener(const Key& key, Owner owner) {
        std::vector<Entry>& entries = dictionary[key];
        const auto found = std::ranges::find(entries, owner, &Entry::owner);
        if (found != entries.end()) entries.erase(found);
    }
    void triggerEvent(const Key& key, const Data& data) {
        const std::vector<Entry>* entries = dictionary.Find(key);
        // A copy of each listener is called, so that it may remove itself.
        for (std::size_t i = 0; entries && i < entries->size(); ++i)
            Guard([&] { Listener((*entries)[i].listener)(data); });
    }

private:
    struct Entry {
        Owner owner;
        Listener listener;
    };
    OrderedMap<Key, std::vector<Entry>> dictionary;
};

}  // namespace Orvalib
