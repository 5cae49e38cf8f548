/*
 * Two purchases that wake keepers, built from an offer. Each notes at construction what its
 * description will report, looks at the residents afresh in IsStillOffered, and in Apply leaves
 * the waking to RestController.
 */
#include "game/keepers/rest/WakeUpProducts.h"

#include "analytics/game/PVAnalyticsValueFilter.h"

namespace Game {
namespace {

const std::string paid = "paid";

const RestPlaceResident* ResidentOf(const Ref<GameEntity>& keeper) {
    return keeper ? GameManager::current->restController->TryGetResidentInHouses(keeper->id) : nullptr;
}

// The clock runs on while the dialog stops the world, so a rest may be over although its keeper is still inside.
bool WouldBeWoken(const RestPlaceResident& resident) {
    // A resident still waiting for a bed can be woken; one in bed with 0 milliseconds left cannot.
    return !resident.forceWakeUp && !(resident.resting && resident.RestTimeLeft() <= 0);
}

}  // namespace

WakeUpProduct::WakeUpProduct(const WakeUpOffer& offer) : InGameProduct("WakeUp", offer.price), keeper(offer.keeper) {
    // A copy, so the id and the description outlast the resident's stay.
    if (const RestPlaceResident* found = ResidentOf(keeper)) resident = *found;
}

bool WakeUpProduct::IsStillOffered() const {
    const RestPlaceResident* now = ResidentOf(keeper);
    return now && now->restRequired > 0 && WouldBeWoken(*now);
}

void WakeUpProduct::Apply() { GameManager::current->restController->TryForceWakeUp(resident.guestId, paid); }

Orvalib::OAEventParameters WakeUpProduct::GetDescription() const {
    // Without a bed no rest is running yet, so the whole required time is reported.
    return {{"restTimeLeft", resident.resting ? resident.RestTimeLeft() : resident.restRequired},
            {"checkInTimestamp", resident.checkInTimestamp.value},
            {"type", resident.guestType}};
}

WakeUpAllProduct::WakeUpAllProduct(const WakeUpOffer& offer)
    : InGameProduct("WakeUpAll", offer.price), home(offer.home) {
    if (home) residentsCount = static_cast<int>(home->Get<RestPlace>()->residents.size());
}

bool WakeUpAllProduct::IsStillOffered() const {
    // False for an empty home, and one resident worth waking is enough.
    return home && std::ranges::any_of(home->Get<RestPlace>()->residents, WouldBeWoken);
}

void WakeUpAllProduct::Apply() { RestController::TryForceWakeUp(*home->Get<RestPlace>(), paid); }

Orvalib::OAEventParameters WakeUpAllProduct::GetDescription() const {
    return {{"residents wake count", residentsCount}};
}

}  // namespace Game
