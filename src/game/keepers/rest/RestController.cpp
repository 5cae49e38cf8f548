/*
 * Takes keepers into homes, gives them beds for as long as they owe rest, and lets them out again.
 * CheckIn starts the way through the door, which ends in AddResident; UpdateHome then runs with
 * the world's updates, hands out beds and wakes sleepers, and LetOut puts a resident back on the
 * board. `entering` holds keepers at the door and homesByGuest those inside, and the latter must
 * agree with the residents list of each home. A keeper is busy from CheckIn until StopEntering or
 * LetOut frees it.
 */
#include "game/keepers/rest/RestController.h"

#include <set>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "app/config/FeaturesManager.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"
#include "game/data/GameTools.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/merge/MergeController.h"

using namespace App;
using namespace Orvalib;

namespace Game {
namespace {

// Besides going to analytics, the first two tell LetOut that no sleep was cut short.
const std::string rested = "rested", madeFit = "fit", kickOff = "kick_off";
constexpr int defaultWakeUpCost = 5;
// In cells, as GetDestinationPoint multiplies it by the cell width.
constexpr float leavingGap = 0.5f;

int StaminaOf(EntityType type) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    return description ? description->stamina : 0;
}

// Sets marks and nothing more; the next UpdateHome acts on them.
void ForceWakeUp(RestPlaceResident& resident, const std::string& reason) {
    resident.wakeUpCause = reason;
    resident.forceWakeUp = true;
}

// A bed goes to the next in line at the moment when it became free, so a queue moves on while the game is closed.
void SetInBed(RestPlaceResident& resident, bool inBed, std::multiset<UnixMoment>& freeSince) {
    const UnixMoment now = TimeTools::Now();
    // One that loses its bed keeps what it has slept: the rest still owed becomes its new
    // requirement.
    if (resident.resting && !inBed) resident.restRequired = resident.SleepLeft();
    // The old value tells a new arrival in bed from one who was there before. For a new one the
    // earliest free moment is taken out of the set, so no two residents inherit the same bed. With
    // a bed free since 100, a rest of 300 and a clock at 500, it checks in at 100 and out at 400,
    // so it wakes in this same pass and passes the bed on as free since 400.
    const bool wasInBed = std::exchange(resident.resting, inBed);
    if (inBed && !wasInBed)
        resident.checkInTimestamp = freeSince.empty() ? now : freeSince.extract(freeSince.begin()).value();
    // A clock that was set back must not keep it in bed until that time comes again.
    resident.checkInTimestamp = std::min(resident.checkInTimestamp, now);
    if (inBed) resident.checkOutTimestamp = resident.checkInTimestamp + resident.restRequired;
}

}  // namespace

WORLD_CONTROLLER(RestController, restController)

void RestController::UpdateProperties(RestPlace& place, const EntityDescription& description) {
    place.bedsCount = description.restPlaceBedsCount;
    // Stored in thousandths: 1.5 becomes 1500.
    place.restTime = static_cast<std::int64_t>(description.restPlaceTime * 1000);
}

// The first set of locks is about homes, and a lock there empties the home. The second is about
// keepers, and a lock there sends out just that one.
void RestController::Prepare() {
    dependencies.AddDependencies(manager->LocksAgainst(EntityUse::Inhabit));
    guestDependencies.AddDependencies(manager->LocksAgainst(EntityUse::Sleep));
}

void RestController::Activate() {
    GameSystem::Activate();
    // Must come before the subscriptions, so that their handlers find loaded residents in
    // homesByGuest.
    ForEach([this](RestPlace& place) { AdoptResidents(place); });
    whileActive += dependencies.OnLocked.Subscribe([this](GameEntity& home, IEntityLock&) {
        if (RestPlace* place = GetItem(home)) LetAllOut(*place);
    });
    whileActive += guestDependencies.OnLocked.Subscribe([this](GameEntity& keeper, IEntityLock&) { Checkout(keeper); });
    whileActive += manager->mergeController->BookMergeEvent.Subscribe([this](GameEntity& keeper) { Checkout(keeper); });
    // Losing the stamina item stands for the removal of the keeper.
    whileActive += manager->staminaController->ItemRemovedEvent.Subscribe(
        [this](HasStamina& stamina) { OnKeeperRemoved(*stamina.entity); });
}

void RestController::Dispose() {
    GameSystem::Dispose();
    entering.Clear();
}

// Hides the residents of a loaded home. A keeper that no longer exists is dropped from its list, and one that two homes
// list stays in the first.
void RestController::AdoptResidents(RestPlace& place) {
    std::erase_if(place.residents, [&](const RestPlaceResident& resident) {
        const HasStamina* stamina = manager->staminaController->GetItem(resident.guestId);
        if (!stamina || homesByGuest.Contains(resident.guestId)) return true;
        // Filling the map inside the predicate is what makes a later entry for the same guest fail
        // the test above, even within one list.
        homesByGuest[resident.guestId] = &place;
        MakeBusy(*stamina->entity);
        if (stamina->entity->view) stamina->entity->view->SetVisible(false);
        return false;
    });
}

void RestController::OnKeeperRemoved(GameEntity& keeper) {
    // The entering routine holds a pointer to the keeper and has to stop before the keeper is
    // gone.
    StopEntering(keeper);
    // Goes past LetOut, so a keeper that is being removed is not placed on the board and raises no
    // CheckOutEvent.
    if (RestPlace* place = FindHomeOf(keeper.id)) place->RemoveResident(keeper.id);
    homesByGuest.Remove(keeper.id);
}

// ---- Coming ----

std::vector<RestPlace*> RestController::TryFindRestPlaces(int requiredAmount) const {
    struct Candidate {
        RestPlace* place;
        int load;
    };
    std::vector<Candidate> candidates;
    ForEach([&](RestPlace& place) {
        if (!IsAvailablePlace(place)) return;
        // Keepers on their way are counted by the stamina controller, and those already at the
        // door are added from `entering`. With 2 tired residents, 4 beds and 1 coming, the load is
        // 2 - 4 + 1 = -1, so one bed is left.
        int coming = manager->staminaController->CountWalkingTo(place);
        for (const auto [keeper, at] : entering) coming += at.place == &place;
        candidates.push_back({&place, place.TiredCount() - place.bedsCount + coming});
    });

    std::vector<RestPlace*> places;
    while (!candidates.empty() && std::ssize(places) < requiredAmount) {
        // Each choice adds one to the load, which spreads the keepers. For loads of -2 and -1 and
        // three keepers the result is first, first, second, since a tie goes to the earlier home.
        // A home may thus appear more than once, and full homes are still given out. The result is
        // short only when no home is available.
        Candidate& emptiest = *std::ranges::min_element(candidates, {}, &Candidate::load);
        places.push_back(emptiest.place);
        ++emptiest.load;
    }
    return places;
}

Vector3 RestController::GetDestinationPoint(const GameEntity& keeper, const RestPlace& place, float gap) const {
    const IsometricWorld& world = *manager->isometricWorld;
    Vector3 point = world.GridToGlobal(place.entity->Position());
    // Puts the point on the side of the home where the keeper is, `gap` cells from the middle.
    point.x += world.Config().cellSize.x * (keeper.WorldPosition().x > point.x ? gap : -gap);
    return GameTools::RandomGroundedPositionAround(world.GlobalToGrid(point), 0.5f);
}

// The point that the home's view aims at is its door; what is above the home's foot counts as altitude.
Vector3 RestController::GetEntrancePosition(const RestPlace& place) const {
    const GameEntity& home = *place.entity;
    if (!home.view) return home.Position();
    const Vector3 door = home.view->GetAimPoint(), foot = home.WorldPosition();
    const float altitude = std::max(door.y - foot.y, 0.f);
    // The altitude is taken off before the conversion, or it would be read as a place further
    // along the board. With the door at y 5 and the foot at 3, the altitude is 2 and y 3 is
    // converted.
    return {Vector2(manager->isometricWorld->GlobalToGrid({door.x, door.y - altitude, 0})), altitude};
}

void RestController::CheckIn(GameEntity& keeper, RestPlace& place) {
    MakeBusy(keeper);
    EnteringEvent.Raise(place, keeper);
    // This entry is what StopEntering needs to stop the routine, and what TryFindRestPlaces
    // counts.
    entering[&keeper] = {&place, StartRoutine(Enter(&keeper, &place))};
}

// This routine is stopped when the keeper or the home is removed, so both pointers stay valid.
Routine RestController::Enter(GameEntity* keeper, RestPlace* place) {
    const Vector3 from = keeper->Position(), door = GetEntrancePosition(*place);
    if (keeper->view) keeper->view->LookAt(place->entity->Position());
    for (float time = 0; time < enteringTime; time += GameTime::DeltaTime()) {
        // Computed from the fixed start and not step by step, so the path does not depend on the
        // frame rate. The easing is slow at both ends: after a quarter of the time about 16% of
        // the way is done.
        keeper->SetPosition(Lerp(from, door, glm::smoothstep(0.f, enteringTime, time)));
        co_await GameYield::Next();
    }
    // Must precede AddResident: if a CheckInEvent listener calls Checkout, the keeper has to be
    // treated as a resident and not as one still at the door.
    entering.Remove(keeper);
    if (keeper->view) keeper->view->SetVisible(false);
    AddResident(*keeper, *place);
}

// The working limit may have changed its mind while the keeper went through the door, so its fitness is read only now.
void RestController::AddResident(GameEntity& keeper, RestPlace& place) {
    const HasStamina& stamina = *keeper.Get<HasStamina>();
    const bool isTired = stamina.NeedsToRest();
    // One that is not tired comes in with a progress of 1. For a tired one the requirement is at
    // least 1, because with 0 UpdateHome would let a fit keeper out at once, without a RestEvent.
    RestPlaceResident& resident = place.AddResident(keeper, isTired ? stamina.restProgress : 1, stamina.isNotFit);
    // Only a rest gives stamina back, however little of one is left.
    if (isTired) resident.restRequired = std::max<std::int64_t>(resident.restRequired, 1);
    homesByGuest[keeper.id] = &place;

    // Raised once both the home's list and the map know the keeper, so listeners can look it up.
    CheckInEvent.Raise(place, keeper);
    if (!isTired) return;
    PVAnalyticsEvent(AEvent::rest, {{"item", keeper}, {"restPlace", *place.entity}}).Send();
    RecoveryTimeChangedEvent.Raise(GetTotalTimeForRecovery());
}

bool RestController::StopEntering(GameEntity& keeper) {
    const Entering* at = entering.Find(&keeper);
    if (!at) return false;
    // `at` points into the map, so the routine is stopped before the entry is removed.
    StopRoutine(at->routine);
    entering.Remove(&keeper);
    MakeFree(keeper);
    return true;
}

// ---- Residents ----

RestPlace* RestController::FindHomeOf(std::string_view guestId) const {
    RestPlace* const* place = homesByGuest.Find(guestId);
    return place ? *place : nullptr;
}

RestPlaceResident* RestController::TryGetResidentInHouses(std::string_view guestId) const {
    RestPlace* place = FindHomeOf(guestId);
    return place ? place->TryFindResident(guestId) : nullptr;
}

bool RestController::NeedsRest(const GameEntity& keeper) const {
    // A keeper outside any home gets false here even when it is tired.
    const RestPlaceResident* resident = TryGetResidentInHouses(keeper.id);
    return resident && resident->restRequired > 0;
}

// Not the opposite of NeedsRest: for a keeper that is in no home both are false.
bool RestController::IsInRestPlaceNotTired(std::string_view guestId) const {
    const RestPlaceResident* resident = TryGetResidentInHouses(guestId);
    return resident && resident->restRequired == 0;
}

void RestController::SetResidentFit(std::string_view guestId, bool fit) const {
    // UpdateHome reads the flag on its next run, and lets out a fit resident that owes no rest.
    if (RestPlaceResident* resident = TryGetResidentInHouses(guestId)) resident->isNotFit = !fit;
}

const RestPlaceResident* RestController::FindMostPowerfulSleepingResident(const RestPlace& place,
                                                                          const std::vector<std::string>& excludeIds) {
    const RestPlaceResident* best = nullptr;
    for (const RestPlaceResident& resident : place.residents) {
        // Residents without rest to make up are awake and just waiting for room, so they are no
        // candidates. Among equals the first in the list wins, and the result is null when nobody
        // sleeps.
        if (resident.restRequired == 0 || std::ranges::count(excludeIds, resident.guestId) > 0) continue;
        if (!best || StaminaOf(resident.guestType) > StaminaOf(best->guestType)) best = &resident;
    }
    return best;
}

std::int64_t RestController::GetTotalTimeForRecovery() const {
    std::int64_t total = 0;
    ForEach([&total](const RestPlace& place) {
        // Adds up sleep, not waiting time: residents in line for a bed count with what they still
        // owe, whatever the number of beds.
        for (const RestPlaceResident& resident : place.residents) total += resident.SleepLeft();
    });
    return total;
}

void RestController::OnWorldUpdate() {
    ForEach([this](RestPlace& place) {
        if (place.residents.empty()) return;
        // Also catches a home that became unavailable without a lock event.
        if (IsAvailablePlace(place)) UpdateHome(place);
        else LetAllOut(place);
    });
}

void RestController::UpdateHome(RestPlace& place) {
    std::multiset<UnixMoment> freeSince;  // of each bed that somebody has just left
    int bedsTaken = 0;
    std::vector<std::string> toPark;
    // LetOut erases the current resident and the next one slides into its index, so `i` advances
    // only when the resident stays.
    for (std::size_t i = 0; i < place.residents.size();) {
        RestPlaceResident& resident = place.residents[i];
        // Beds go in list order to those who owe rest. With 2 beds and residents owing 0, 300, 500
        // and 200, the second and third sleep while the fourth waits.
        const bool inBed = resident.restRequired > 0 && bedsTaken < place.bedsCount;
        SetInBed(resident, inBed, freeSince);
        if (resident.restRequired == 0 && !resident.isNotFit) {
            LetOut(place, resident, madeFit);
        } else if (resident.forceWakeUp || (inBed && TimeTools::Now() >= resident.checkOutTimestamp)) {
            // A forced wake-up frees the bed just now, so it leaves no earlier moment behind and
            // the next in line starts from the present.
            if (!resident.forceWakeUp) freeSince.insert(resident.checkOutTimestamp);
            // Cleared before the event, so that listeners asking NeedsRest get false, and LetOut
            // does not raise RestEvent a second time for a forced wake-up.
            resident.restRequired = 0;
            const RestPlaceResident woken = resident;
            RestEvent.Raise(place, *layer->GetEntity(woken.guestId), woken.forceWakeUp);
            // Rested, but beyond the working limit: it stays inside without a bed until it becomes
            // fit. The move waits until the loop is over, so that the list keeps its order while
            // indices run over it.
            if (woken.isNotFit) {
                toPark.push_back(woken.guestId);
                ++i;
            } else {
                LetOut(place, woken, woken.wakeUpCause.empty() ? rested : woken.wakeUpCause);
            }
        } else {
            // Counts just those who sleep on. The bed of one who woke in this pass is free for the
            // next resident in the same pass.
            bedsTaken += inBed;
            ++i;
        }
    }
    for (const std::string& guestId : toPark) place.MoveFromBed(guestId);
}

// ---- Leaving ----

void RestController::TryForceWakeUp(std::string_view guestId, const std::string& reason) const {
    if (RestPlaceResident* resident = TryGetResidentInHouses(guestId)) ForceWakeUp(*resident, reason);
}

void RestController::TryForceWakeUp(RestPlace& place, const std::string& reason) {
    for (RestPlaceResident& resident : place.residents) ForceWakeUp(resident, reason);
}

void RestController::WakeUpAll() const {
    ForEach([](RestPlace& place) { TryForceWakeUp(place, "cheat"); });
}

void RestController::Checkout(GameEntity& keeper) {
    // A keeper at the door is no resident yet, so stopping its routine is all there is to do.
    if (StopEntering(keeper)) return;
    if (RestPlace* place = FindHomeOf(keeper.id)) LetOut(*place, *place->TryFindResident(keeper.id), kickOff);
}

void RestController::LetAllOut(RestPlace& place) {
    for (const auto [keeper, at] : entering)
        if (at.place == &place) StopEntering(*keeper);
    while (!place.residents.empty()) LetOut(place, place.residents.back(), kickOff);
}

// The resident is passed by value because its entry in the list is erased first, while its data is
// needed to the end.
void RestController::LetOut(RestPlace& place, RestPlaceResident resident, const std::string& cause) {
    // Comes before the keeper is looked up: LetAllOut loops until the list is empty, and would not
    // end if a missing keeper left its entry behind.
    place.RemoveResident(resident.guestId);
    homesByGuest.Remove(resident.guestId);
    GameEntity* keeper = layer->GetEntity(resident.guestId);
    if (!keeper) return;
    // A wake-up that was paid for counts also when the keeper is sent out before it took effect.
    if (resident.forceWakeUp && resident.restRequired > 0) RestEvent.Raise(place, *keeper, true);
    if (cause != rested && cause != madeFit) RecoveryTimeChangedEvent.Raise(GetTotalTimeForRecovery());

    // A home that is being packed away has left the board already: its guests stay where its door was.
    if (place.entity->Position() != Vector3(GameContentLayer::buffer))
        keeper->isometric->SetGroundedPosition(GetDestinationPoint(*keeper, place, leavingGap));
    // Shown only after it has been placed, so it does not flash up at the spot where it went in.
    if (keeper->view) keeper->view->SetVisible(true);
    MakeFree(*keeper);

    std::optional<float> progress;
    // Stays unset for one that was not in a bed, whether awake or waiting in line. A forced
    // wake-up counts as a full rest.
    if (resident.resting) progress = resident.forceWakeUp ? 1 : place.ProgressBefore(resident.RestTimeLeft());
    CheckOutEvent.Raise(place, *keeper, progress);
    // One that never got a bed has not slept.
    const std::int64_t sleepTime = resident.checkInTimestamp.IsSet() ? TimeTools::Now() - resident.checkInTimestamp : 0;
    PVAnalyticsEvent(AEvent::wakeUp,
                     {{"item", *keeper}, {"restPlace", *place.entity}, {"sleepTime", sleepTime}, {"cause", cause}})
        .Send();
}

// ---- Waking for gems ----

bool RestController::OnMessage(const Message& message, GameEntity& entity) {
    const RestPlace* place = message == EntityMessage::click ? GetItem(entity) : nullptr;
    if (place) RequestWakeUp(*place);
    // A click on any home counts as handled, even on an empty one, where no offer is made.
    return place;
}

void RestController::RequestWakeUp(const RestPlace& place) {
    if (place.residents.empty()) return;
    if (AppManager::features->IsFeatureEnabled(Features::WakeAll)) {
        // The price counts all residents, including those who are awake and wait for room.
        const int cost = GetWakeUpCostAll(static_cast<int>(place.residents.size()));
        WakeUpOfferEvent.Raise({.home = place.entity, .price = Price(CurrencyType::Gem, cost)});
    } else if (const RestPlaceResident* sleeper = FindMostPowerfulSleepingResident(place)) {
        // A configured 0 means the default of 5. With a multiplier of 1.5 that gives 7.5, which is
        // cut to 7.
        const int configured = AppManager::configManager->appConfig.keepersWakeUpCost;
        const Decimal cost = AppManager::features->GemMultiplier() * (configured != 0 ? configured : defaultWakeUpCost);
        const Price price(CurrencyType::Gem, cost.Truncate());
        WakeUpOfferEvent.Raise({place.entity, layer->GetEntity(sleeper->guestId), price});
    }
}

// A few cost one price. Of more, each costs less than the one before: the whole grows with the root of their number.
int RestController::GetWakeUpCostAll(int residentsCount) {
    const auto count = static_cast<float>(residentsCount);
    // With a multiplier of 1, up to 4 residents cost 12, 5 cost 75 / (3 + 2) = 15, and 12 cost 180
    // / (4 + 2) = 30.
    const float cost = residentsCount < 5 ? 12 : 15 * count / (std::sqrt(count + 4) + 2);
    return RoundToInt(cost * AppManager::features->GemMultiplier().ToFloat());
}

}  // namespace Game
