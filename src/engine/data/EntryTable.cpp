#include "engine/data/EntryTable.h"

#include <algorithm>

void EntryTable::Clear() {
    for (int place = Next(None); place != None; place = Next(place)) type->destroy(KeyAt(place));
    for (char* block : blocks) delete[] block;
    blocks.clear();
    places.clear();
    buckets.clear();
    firstFree = None;
    count = 0;
}

int EntryTable::Next(int place) const {
    const int end = static_cast<int>(places.size());
    do ++place;
    while (place < end && places[place].next == Free);
    return place < end ? place : None;
}

void EntryTable::Remove(int place) {
    int* link = &buckets[Bucket(places[place].hash)];
    while (*link != place) link = &places[*link].next;
    *link = places[place].next;
    Destroy(place);
}

void EntryTable::Swap(EntryTable& other) noexcept {
    std::swap(type, other.type);
    blocks.swap(other.blocks);
    places.swap(other.places);
    buckets.swap(other.buckets);
    std::swap(firstFree, other.firstFree);
    std::swap(count, other.count);
}

int EntryTable::Construct() {
    if (firstFree == None) {
        const int place = static_cast<int>(places.size());
        if (BlockOf(place) == static_cast<int>(blocks.size()))
            blocks.push_back(new char[std::max(1, place) * type->size]);
        places.push_back({static_cast<std::size_t>(None), Free});
        firstFree = place;
    }
    const int place = firstFree;
    type->construct(KeyAt(place));
    firstFree = static_cast<int>(places[place].hash);
    places[place].next = None;
    ++count;
    return place;
}

void EntryTable::Destroy(int place) {
    type->destroy(KeyAt(place));
    places[place] = {static_cast<std::size_t>(std::exchange(firstFree, place)), Free};
    --count;
}

int EntryTable::Link(int place) {
    const std::size_t hash = type->hash(KeyAt(place));
    const int known = Find(hash, [&](const void* key) { return type->equal(key, KeyAt(place)); });
    if (known != None) return Destroy(place), known;
    Insert(place, hash);
    return place;
}

void EntryTable::Insert(int place, std::size_t hash) {
    places[place].hash = hash;
    // At most half of the buckets are taken, which keeps their chains short.
    if (2 * places.size() <= buckets.size()) {
        Enter(place);
    } else {
        buckets.assign(std::max<std::size_t>(8, buckets.size() * 2), None);
        for (int each = Next(None); each != None; each = Next(each)) Enter(each);
    }
}

void EntryTable::Enter(int place) { places[place].next = std::exchange(buckets[Bucket(places[place].hash)], place); }
