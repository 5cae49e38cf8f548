/*
 * Sends worn-out or surplus keepers home and tracks their stamina through the stay. Each world
 * update lists the keepers that need a home and are neither walking nor locked, asks
 * RestController for places and starts a walking routine for each place found, which ends in
 * CheckIn. From then on the homes' events drive the state: check-in trims the bonus, the end of a
 * rest refills stamina, and check-out stores the progress. The routine and restPlace fields of
 * HasStamina mark a walk under way, and CloseMoveTask clears them together.
 */
#include "game/keepers/rest/StaminaController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "game/core/GameYield.h"
#include "game/data/AnimationsConfig.h"
#include "game/keepers/rest/KeepersCountRestrictController.h"
#include "game/keepers/rest/RestController.h"

namespace Game {

static constexpr float tiredSpeed = 1;  // cells a second, for every kind

WORLD_CONTROLLER(StaminaController, staminaController)

void StaminaController::UpdateProperties(HasStamina& stamina, const EntityDescription& description) {
    stamina.maxAmount = description.stamina;
    // Only ever raises the personal maximum, so a bonus survives: with a kind's value of 7, a
    // keeper at 5 goes up to 7 and one at 9 stays at 9.
    stamina.currentMax = std::max(stamina.currentMax, description.stamina);
}

// A young keeper may have more than its kind; the bonus fades by one with each visit to a home.
void StaminaController::SetInitialState(HasStamina& stamina, const EntityDescription& description) {
    stamina.currentMax = description.staminaInitial;
    stamina.Restore();
}

void StaminaController::Prepare() {
    dependencies.AddDependencies(manager->LocksAgainst(EntityUse::GoToBed));
    dependencies.AddDependency(ExternalDependencies());
    // A lock taken during the walk calls it off. OnWorldUpdate passes the keeper over while it
    // stays locked, and sends it again later if it still needs a home.
    untilDisposed += dependencies.OnLocked.Subscribe([this](GameEntity& keeper, IEntityLock&) {
        if (HasStamina* stamina = GetItem(keeper)) CloseMoveTask(*stamina);
    });
    // The walking routine holds a plain pointer to this stamina, so it has to end before the item
    // is gone.
    untilDisposed += ItemRemovedEvent.Subscribe([this](HasStamina& stamina) {
        CloseMoveTask(stamina);
        AwakenCountUpdateEvent.Raise();
    });

    // Also while a lesson has switched stamina off: a rest that ends then must not be lost.
    FollowHomes(*manager->restController);
    auto& limit = *manager->Get<KeepersCountRestrictController>();
    untilDisposed += limit.BecomeNotFitEvent.Subscribe([this](const Entities& keepers) { SetFit(keepers, false); });
    untilDisposed += limit.BecomeFitEvent.Subscribe([this](const Entities& keepers) { SetFit(keepers, true); });
}

void StaminaController::FollowHomes(RestController& homes) {
    untilDisposed +=
        homes.CheckInEvent.Subscribe([this](RestPlace&, GameEntity& keeper) { OnCheckIn(*GetItem(keeper)); });
    untilDisposed +=
        homes.RestEvent.Subscribe([this](RestPlace&, GameEntity& keeper, bool) { RestoreStamina(keeper.id); });
    untilDisposed +=
        homes.CheckOutEvent.Subscribe([this](RestPlace&, GameEntity& keeper, std::optional<float> progress) {
            if (HasStamina* stamina = GetItem(keeper)) OnCheckout(*stamina, progress);
        });
    // Walkers hold a plain pointer to the place as well. Once stopped, they are listed again by
    // the next update and can get another home.
    untilDisposed += homes.ItemRemovedEvent.Subscribe([this](const RestPlace& place) {
        ForEach([&](HasStamina& stamina) {
            if (stamina.restPlace.Get() == place.entity) CloseMoveTask(stamina);
        });
    });
}

// ---- Stamina ----

bool StaminaController::HasSomeEnergy(const GameEntity& keeper) const {
    // A keeper without the component, or any keeper while the controller is inactive, counts as
    // having energy.
    const HasStamina* stamina = GetItem(keeper);
    return !IsActive() || !stamina || !stamina->NeedsToRest();
}

void StaminaController::DecreaseStamina(const GameEntity& keeper, int amount) const {
    if (HasStamina* stamina = GetItem(keeper); stamina && IsActive()) stamina->Decrease(amount);
}

// Logs and returns null for an id that has no stamina, so callers must test the result.
HasStamina* StaminaController::Require(std::string_view id) const {
    HasStamina* stamina = GetItem(id);
    if (!stamina) LogError("Unknown entity rested");
    return stamina;
}

void StaminaController::RestoreStamina(std::string_view id) {
    HasStamina* stamina = Require(id);
    if (!stamina) return;
    stamina->Restore();
    // Full stamina ends a walk that was begun for lack of it.
    CloseMoveTask(*stamina);
}

bool StaminaController::IsKeeperRested(std::string_view id) const {
    const HasStamina* stamina = Require(id);
    // The test against zero keeps a keeper at 0 of 0 from passing as rested; 4 of 5 fails too, 5
    // of 5 passes.
    return stamina && stamina->current != 0 && stamina->current == stamina->currentMax;
}

void StaminaController::MoveToRestAll() const {
    // Nobody is moved here. The empty stamina makes the next OnWorldUpdate pick up those that are
    // free to go.
    ForEach([](HasStamina& stamina) { stamina.Set(0); });
}

void StaminaController::MoveFromRestAll() const { manager->restController->WakeUpAll(); }

// ---- Who is awake ----

bool StaminaController::IsAwaken(const GameEntity& keeper) const { return !manager->restController->NeedsRest(keeper); }

int StaminaController::AwakenCount() const {
    const auto isAwake = [this](const GameEntityComponent* item) { return IsAwaken(*item->entity); };
    return static_cast<int>(std::ranges::count_if(items, isAwake));
}

Entities StaminaController::GetAwakeKeepers() const {
    Entities keepers;
    for (const GameEntityComponent* item : items)
        if (IsAwaken(*item->entity)) keepers.push_back(item->entity);
    return keepers;
}

GameEntity* StaminaController::TryGetRandomKeeper(const Entities& ignoredKeepers) const {
    const HasStamina* found =
        FindRandom([&](const HasStamina& stamina) { return std::ranges::count(ignoredKeepers, stamina.entity) == 0; });
    return found ? found->entity : nullptr;
}

GameEntity* StaminaController::TryGetRandomAwakeKeeper(const Entities& ignoredKeepers) const {
    const HasStamina* found = FindRandom([&](const HasStamina& stamina) {
        return IsAwaken(*stamina.entity) && std::ranges::count(ignoredKeepers, stamina.entity) == 0;
    });
    return found ? found->entity : nullptr;
}

// ---- The way home ----

RestPlace* StaminaController::TryGetRestPlace(const GameEntity& keeper) const {
    const HasStamina* stamina = GetItem(keeper);
    // restPlace is set only for the length of the walk, so a keeper already inside has to be
    // looked up through the homes.
    if (stamina && stamina->restPlace) return stamina->restPlace->Get<RestPlace>();
    return manager->restController->FindHomeOf(keeper.id);
}

int StaminaController::CountWalkingTo(const RestPlace& place) const {
    int count = 0;
    ForEach([&](const HasStamina& stamina) { count += stamina.restPlace.Get() == place.entity; });
    return count;
}

void StaminaController::OnWorldUpdate() {
    needRestList.clear();
    ForEachInverse([this](HasStamina& stamina) {
        // The test for a running routine keeps a keeper that is already on its way from being sent
        // twice.
        if (stamina.NeedsToCheckIn() && !stamina.routine && !dependencies.IsLocked(*stamina.entity))
            needRestList.push_back(&stamina);
    });
    if (needRestList.empty()) return;
    // Walkers are not in the list, so with three keepers of which one is on its way the sizes are
    // 2 and 3, and nothing is raised.
    if (std::ssize(needRestList) == NumItems()) AllTired.Raise();

    const auto places = manager->restController->TryFindRestPlaces(static_cast<int>(needRestList.size()));
    // Runs over the places, not the keepers: with four in need and two places, the first two set
    // out and the others are tried again in the next frame.
    for (std::size_t i = 0; i < places.size(); ++i) Send(*needRestList[i], *places[i]);
}

void StaminaController::Send(HasStamina& stamina, RestPlace& place) {
    stamina.restPlace = place.entity;
    // Paired with MakeFree in CloseMoveTask, so every way of ending a walk has to go through
    // there.
    MakeBusy(*stamina.entity);
    stamina.routine = StartRoutine(MoveToRestCoroutine(&stamina, &place));
    // A keeper that goes only because of the working limit still has stamina, and sets out without
    // this event.
    if (stamina.NeedsToRest()) CreatureTryingToRestEvent.Raise(*stamina.entity);
}

// This routine is stopped when the keeper or the home is removed. If the home has moved, the keeper is sent again.
Routine StaminaController::MoveToRestCoroutine(HasStamina* stamina, RestPlace* place) {
    RestController& homes = *manager->restController;
    GameEntity& keeper = *stamina->entity;
    // Remembered to notice a home that was moved during the walk, as the keeper would then arrive
    // at the old spot.
    const Cell cell = place->entity->GetCell();
    const float gap = AnimationsConfig::Current().moveToRestConfig.MoveToRestPlaceGap;
    co_await EntityYield::Move(&keeper, homes.GetDestinationPoint(keeper, *place, gap), tiredSpeed, true);

    if (place->entity->GetCell() == cell && homes.IsAvailablePlace(*place)) homes.CheckIn(keeper, *place);
    // Has to stay the last step, since it stops the very routine that is running. Without a
    // check-in it also frees the keeper for the next update.
    CloseMoveTask(*stamina);
}

void StaminaController::CloseMoveTask(HasStamina& stamina) {
    // Callers don't check for a walk first, so this also runs with an empty routine. The exchange
    // clears the field before the stop, so the keeper no longer counts as walking.
    StopRoutine(std::exchange(stamina.routine, {}));
    stamina.restPlace = {};
    MakeFree(*stamina.entity);
}

void StaminaController::OnCheckIn(HasStamina& stamina) {
    // With a kind's value of 5 and a personal maximum of 8, three visits give 7, 6 and 5; further
    // visits leave it at 5.
    stamina.currentMax = std::max(stamina.currentMax - 1, stamina.maxAmount);
    AwakenCountUpdateEvent.Raise();
    // A resident that needs no rest still counts as awake and holds back the event.
    if (AwakenCount() > 0) return;
    App::PVAnalyticsEvent(App::AEvent::restAll).Send();
    AllFellAsleepEvent.Raise();
}

// A keeper that was sent out of its bed early has no stamina, but keeps its progress for the next rest.
void StaminaController::OnCheckout(HasStamina& stamina, std::optional<float> restProgress) {
    // Without progress the keeper never left a bed, so the stored value stays and no rest is
    // announced.
    if (restProgress) {
        stamina.restProgress = *restProgress;
        CreatureRestedEvent.Raise(*stamina.entity);
    }
    AwakenCountUpdateEvent.Raise();
}

void StaminaController::SetFit(const Entities& keepers, bool fit) {
    for (GameEntity* keeper : keepers) {
        HasStamina* stamina = GetItem(*keeper);
        if (!stamina) continue;
        // Set before the test below, because being beyond the limit is itself a reason to go home.
        stamina->isNotFit = !fit;
        // A keeper that is fit again turns back if it has stamina left, while a tired one walks
        // on.
        if (!stamina->NeedsToCheckIn()) CloseMoveTask(*stamina);
        manager->restController->SetResidentFit(keeper->id, fit);
    }
}

}  // namespace Game
