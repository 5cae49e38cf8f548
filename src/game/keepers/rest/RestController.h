#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"
#include "game/data/Price.h"

namespace Game {

// What waking would cost: one keeper, or without one, all who are in the home.
struct WakeUpOffer {
    Ref<GameEntity> home;
    Ref<GameEntity> keeper;
    App::Price price;
};

// The homes. It takes keepers in, gives the beds to the tired ones in the order of their arrival, and lets each out
// when its rest is over. Rests run on the wall clock, so they go on while the game is closed. Keepers beyond the
// working limit stay inside without a bed. It is busy with a keeper from the doorstep until it is out again.
class RestController : public GameSystem<RestPlace>, public IEntityMessageHandler {
public:
    // ---- Coming ----

    // Picks a home for each of `requiredAmount` keepers, always the least crowded. Keepers beyond a home's beds wait
    // there.
    std::vector<RestPlace*> TryFindRestPlaces(int requiredAmount) const;
    bool IsAvailablePlace(const RestPlace& place) const { return !dependencies.IsLocked(*place.entity); }
    // Beside the home, on the keeper's side of it.
    Vector3 GetDestinationPoint(const GameEntity& keeper, const RestPlace& place, float gap) const;
    Vector3 GetEntrancePosition(const RestPlace& place) const;
    // The keeper, which must have stamina, goes through the door and becomes a resident.
    void CheckIn(GameEntity& keeper, RestPlace& place);

    // ---- Residents ----

    RestPlace* FindHomeOf(std::string_view guestId) const;
    RestPlaceResident* TryGetResidentInHouses(std::string_view guestId) const;
    bool IsInRestPlace(const GameEntity& keeper) const { return FindHomeOf(keeper.id); }
    bool NeedsRest(const GameEntity& keeper) const;
    bool IsInRestPlaceNotTired(std::string_view guestId) const;
    void SetResidentFit(std::string_view guestId, bool fit) const;
    // Among those that still need rest, the one whose kind has most stamina.
    static const RestPlaceResident* FindMostPowerfulSleepingResident(const RestPlace& place,
                                                                     const std::vector<std::string>& excludeIds = {});
    // Milliseconds of all rest that is still owed, added up.
    std::int64_t GetTotalTimeForRecovery() const;

    // ---- Leaving ----

    // These take effect in the next frame of the world, and are saved until then.
    void TryForceWakeUp(std::string_view guestId, const std::string& reason) const;
    static void TryForceWakeUp(RestPlace& place, const std::string& reason);
    void WakeUpAll() const;
    // Sends the keeper out now, with its rest unfinished.
    void Checkout(GameEntity& keeper);

    // Raises WakeUpOfferEvent if there is somebody to wake.
    void RequestWakeUp(const RestPlace& place);
    static int GetWakeUpCostAll(int residentsCount);  // in gems

    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Prepare() override;
    void Activate() override;
    void OnWorldUpdate() override;
    void Dispose() override;

    static constexpr float enteringTime = 1.4f;    // seconds from the doorstep until it is inside
    Event<RestPlace&, GameEntity&> EnteringEvent;  // at the doorstep
    Event<RestPlace&, GameEntity&> CheckInEvent;
    Event<RestPlace&, GameEntity&, bool> RestEvent;  // its rest is over; true if it was woken
    // Raised when a keeper leaves its home, with the progress of its rest if it left a bed.
    Event<RestPlace&, GameEntity&, std::optional<float>> CheckOutEvent;

    Event<const WakeUpOffer&> WakeUpOfferEvent;
    // Carries the milliseconds until all keepers are awake, for the notification.
    Event<std::int64_t> RecoveryTimeChangedEvent;

private:
    struct Entering {
        RestPlace* place = nullptr;
        RoutineRef routine;
    };

    bool HasComponent(const EntityDescription& description) const override {
        return description.restPlaceBedsCount > 0;
    }
    void UpdateProperties(RestPlace& place, const EntityDescription& description) override;
    void OnItemRemoved(RestPlace& place) override { LetAllOut(place); }

    void AdoptResidents(RestPlace& place);
    void OnKeeperRemoved(GameEntity& keeper);
    Routine Enter(GameEntity* keeper, RestPlace* place);
    void AddResident(GameEntity& keeper, RestPlace& place);
    bool StopEntering(GameEntity& keeper);
    void UpdateHome(RestPlace& place);
    void LetOut(RestPlace& place, RestPlaceResident resident, const std::string& cause);
    void LetAllOut(RestPlace& place);

    EntitiesLockObserver dependencies;       // on homes
    EntitiesLockObserver guestDependencies;  // on keepers: whoever takes one of these locks fetches it out of its home
    OrderedMap<GameEntity*, Entering> entering;
    OrderedMap<std::string, RestPlace*> homesByGuest;
};

}  // namespace Game
