#include "game/core/components/MergeComponents.h"

#include "framework/utils/TimeTools.h"

using namespace Orvalib;

namespace Game {

bool Mergeable::IsMergeRestrictedBy(MergeRestrictionTarget target, const Mergeable& other) const {
    const int flags = static_cast<int>(target);
    return std::ranges::any_of(mergeRestrictions, [&](const MergeRestriction& restriction) {
        return (static_cast<int>(restriction.target) & flags) == flags && restriction.Filter(*entity, *other.entity);
    });
}

std::int64_t DoubleMergeContainer::TimeRemains() const { return destroyTimestamp - TimeTools::Now(); }

float DoubleMergeContainer::Progress() const {
    return lifetime > 0 ? static_cast<float>(TimeRemains()) / static_cast<float>(lifetime) : 0;
}

void DoubleMergeContainer::AddAdditionalTime(std::int64_t time) {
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
        if (!known) known = &timersMap.Add(timer.nameHash, timer);
        known->interval = timer.interval;
        known->sleepInterval = timer.sleepInterval;
    }
    for (auto [hash, timer] : timersMap)
        if (std::ranges::count(configured, hash, &EntityTimer::nameHash) == 0) timersMap.Remove(hash);
}

void EntityTimers::OnSaved() {
    for (auto [hash, timer] : timersMap) {
        timer.nextTimestamp = {};
        timer.isActive = false;
    }
}

}  // namespace Game
