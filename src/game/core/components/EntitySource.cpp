#include "game/core/components/EntitySource.h"

#include <algorithm>

namespace Game {
namespace {

bool AnyIsAllowed(const EntityTypeList& types, const EntityFilter& blacklist) {
    return std::ranges::any_of(types, [&](EntityType type) { return !blacklist.CheckEntityType(type); });
}

}  // namespace

EntityPack PackOf(const EntityTypeList& types) {
    EntityPack pack;
    pack.reserve(types.size());
    for (const EntityType type : types) pack.push_back(LazyEntity::Create(type));
    return pack;
}

EntityPack PackOf(const Entities& entities) {
    EntityPack pack;
    for (GameEntity* entity : entities) pack.push_back(LazyEntity::Create(*entity));
    return pack;
}

EntityTypeList TypesOf(const EntityPack& pack) {
    EntityTypeList types;
    for (const LazyEntity& item : pack) types.push_back(item.type);
    return types;
}

void EntityStorage::Init() {
    contentMap.Clear();
    for (const EntityPack& pack : Packs()) Count(pack, 1);
    UpdateFlags();
    UpdateEvent.Raise();
}

std::optional<EntityPack> EntityStorage::TryExtract() {
    if (IsEmpty()) return {};
    EntityPack pack = std::move(Packs().front());
    Packs().erase(Packs().begin());
    Count(pack, -1);
    UpdateFlags();
    RemovedEvent.Raise(pack);
    UpdateEvent.Raise();
    return pack;
}

std::optional<EntityPack> EntityStorage::TryExtractBonus() const {
    return IsEmpty() ? std::nullopt : std::optional(Packs().front());
}

// Listeners get a pack of their own, for one of them may take the stored one out again.
void EntityStorage::Insert(int place, EntityPack pack) {
    Packs().insert(Packs().begin() + place, pack);
    Count(pack, 1);
    UpdateFlags();
    AddedEvent.Raise(pack);
    UpdateEvent.Raise();
}

void EntityStorage::Clear() {
    for (const EntityPack& pack : std::vector(Packs())) RemovedEvent.Raise(pack);
    Packs().clear();
    content.clear();
    Init();
}

void EntityStorage::Count(const EntityPack& pack, int each) {
    for (const LazyEntity& item : pack) contentMap[item.type] += each;
}

void EntityStorage::UpdateFlags() {
    isEmpty = Packs().empty();
    hasPlace = hasFreeSpace = Amount() < limit;
}

EntityType EntityStorage::GetPreviewType() const {
    return IsEmpty() || Packs().front().empty() ? EntityType() : Packs().front().front().type;
}

bool EntityStorage::HasContentNotInBlacklist(const EntityFilter& blacklist) const {
    return AnyIsAllowed(FirstPackPreview(), blacklist);
}

IEntitySource::Counts EntityStorage::GetEntitiesAmount(const EntityTypeList& types) const {
    if (types.empty()) return contentMap;
    Counts counts;
    for (const EntityType type : types) {
        const int* held = contentMap.Find(type);
        counts[type] += held ? *held : 0;
    }
    return counts;
}

void EntityStorage::SetOverride(std::vector<EntityPack> packs) {
    contentOverride = std::move(packs);
    Init();
}

void EntityStorage::ClearOverride() {
    contentOverride.reset();
    Init();
}

std::optional<EntityPack> InfiniteEntitySource::TryExtract() {
    EntityPack pack = PackOf(formula);
    RemovedEvent.Raise(pack);
    return pack;
}

bool InfiniteEntitySource::HasContentNotInBlacklist(const EntityFilter& blacklist) const {
    return AnyIsAllowed(products, blacklist);
}

IEntitySource::Counts InfiniteEntitySource::GetEntitiesAmount(const EntityTypeList&) const {
    Counts counts;
    for (const EntityType type : formula.GenerateResult()) counts[type] = endless;
    return counts;
}

EmptyEntitySource& EmptyEntitySource::Instance() {
    static EmptyEntitySource instance;
    return instance;
}

IEntitySource::Counts EmptyEntitySource::GetEntitiesAmount(const EntityTypeList& types) const {
    Counts counts;
    for (const EntityType type : types) counts[type] = 0;
    return counts;
}

}  // namespace Game
