/*
 * Does the arithmetic on bags of entities and packs of currencies, going entry by entry in the
 * order of the map.
 */
#include "game/data/EntityLists.h"

namespace Game {

int EntitiesListDescription::FullCount() const {
    int sum = 0;
    for (auto [type, count] : *this) sum += count;
    return sum;
}

EntityTypeList EntitiesListDescription::ToPlainList() const {
    EntityTypeList plain;
    // A negative count would turn into a huge unsigned length, so it is raised to 0: counts of 2
    // and -1 give two items in all.
    for (auto [type, count] : *this) plain.insert(plain.end(), std::max(count, 0), type);
    return plain;
}

void EntitiesListDescription::Add(const OrderedMap<EntityType, int>& list) {
    for (auto [type, count] : list) Add(type, count);
}

void EntitiesListDescription::AddRange(const EntityTypeList& list) {
    for (const EntityType type : list) Add(type, 1);
}

void EntitiesListDescription::Remove(EntityType type, int count) {
    int* stored = Find(type);
    // Taking 5 from 2 leaves 0; a missing type is not added.
    if (stored && *stored > 0) *stored = std::max(*stored - count, 0);
}

void EntitiesListDescription::Remove(const OrderedMap<EntityType, int>& list) {
    for (auto [type, count] : list) Remove(type, count);
}

ResourcesPack ResourcesPack::operator+(const ResourcesPack& other) const {
    ResourcesPack sum = *this;
    // A currency found only in `other` gets a new entry.
    for (auto [currency, amount] : other) sum[currency] += amount;
    return sum;
}

}  // namespace Game
