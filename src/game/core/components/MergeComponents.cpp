/*
 * Decides whether restrictions forbid a merge, keeps the countdown of a double merge container,
 * and matches an entity's timers to their configuration. A merge check selects the restrictions
 * meant for the root or the neighbours, then compares storage contents or searches a zone. The
 * countdown is not stored: it is derived from destroyTimestamp and the current time whenever it is
 * asked for, so moving that timestamp is enough to change it.
 */
#include "game/core/components/MergeComponents.h"

#include "framework/utils/TimeTools.h"
#include "game/core/GameManager.h"
#include "game/core/board/EntityZoneController.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/TextHash.h"

using namespace Orvalib;

namespace Game {
namespace {

// The first type in the storage; none if the storage is empty or missing.
EntityType FirstContent(const GameEntity& entity, const std::string& storage) {
    const Storehouse* storehouse = entity.Get<Storehouse>();
    const EntityStorage* source = storehouse ? storehouse->storageMap.Find(TextHash(storage)) : nullptr;
    const EntityTypeList pack = source ? source->FirstPackPreview() : EntityTypeList();
    return pack.empty() ? EntityType() : pack.front();
}

// Whether the restriction refuses `other` a place in the group of `target`.
bool Refuses(const MergeRestriction& restriction, const GameEntity& target, const GameEntity& other) {
    // Equal first types refuse the merge. Two storages that are empty or missing both yield the
    // default type, so they count as equal too.
    if (restriction.type == MergeRestrictionType::storageMatch)
        return FirstContent(target, restriction.storage) == FirstContent(other, restriction.storage);
    // The zone is the one around `other`, and a single entity in it that passes the filter is
    // enough to refuse. For a root check `other` is the root itself.
    return std::ranges::any_of(
        GameManager::current->Get<EntityZoneController>()->GetEntities(other, TextHash(restriction.zone)),
        [&](const GameEntity* entity) { return restriction.filter.CheckEntity(entity->description); });
}

}  // namespace

bool Mergeable::IsMergeRestrictedBy(MergeRestrictionTarget target, const Mergeable& other) const {
    const int flags = static_cast<int>(target);
    return std::ranges::any_of(mergeRestrictions, [&](const MergeRestriction& restriction) {
        // The restriction must carry every bit of the asked target: flags of 2 match a restriction
        // of 2 or 3, but not of 1. This test comes first, so storages and zones are looked up only
        // for restrictions that apply.
        return (static_cast<int>(restriction.target) & flags) == flags && Refuses(restriction, *entity, *other.entity);
    });
}

std::int64_t DoubleMergeContainer::TimeRemains() const { return destroyTimestamp - TimeTools::Now(); }

float DoubleMergeContainer::Progress() const {
    return lifetime > 0 ? static_cast<float>(TimeRemains()) / static_cast<float>(lifetime) : 0;
}

void DoubleMergeContainer::AddAdditionalTime(std::int64_t time) {
    // This must come before the new end is set, because TimeRemains reads the old one. The time
    // already spent stays part of the lifetime: with 10000 in all, 4000 left and 9000 asked for,
    // the lifetime becomes 15000 and Progress gives 0.6.
    lifetime += time - TimeRemains();
    destroyTimestamp = TimeTools::Now() + time;
    intendedDestroyTimestamp = {};
    additionalTimeAdded = true;
}

void DoubleMergeContainer::DispatchWarning() {
    WarningEvent.Raise();
    warningWasShown = true;
}

void EntityTimers::UpdateTimersProperties(const std::vector<EntityTimer>& configured) {
    for (const EntityTimer& timer : configured) {
        EntityTimer* known = timersMap.Find(timer.nameHash);
        // A new timer is copied whole. For a known one just the intervals below change, so its
        // nextTimestamp and isActive survive.
        if (!known) known = &timersMap.Add(timer.nameHash, timer);
        known->interval = timer.interval;
        known->sleepInterval = timer.sleepInterval;
    }
    for (auto [hash, timer] : timersMap)
        if (std::ranges::count(configured, hash, &EntityTimer::nameHash) == 0) timersMap.Remove(hash);
}

void EntityTimers::OnSaved() {
    // The intervals stay; just the running state is cleared.
    for (auto [hash, timer] : timersMap) {
        timer.nextTimestamp = {};
        timer.isActive = false;
    }
}

}  // namespace Game
