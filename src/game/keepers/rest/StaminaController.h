#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Jobs cost stamina, and only sleep gives it back. This sends a keeper that has none left, or that is beyond the
// working limit, to a home as soon as nothing else holds it, and is busy with it on the way. Where a stage switches
// it off, keepers never tire.
class StaminaController : public GameSystem<HasStamina> {
public:
    bool HasSomeEnergy(const GameEntity& keeper) const;
    void DecreaseStamina(const GameEntity& keeper, int amount) const;
    void RestoreStamina(std::string_view id);
    bool IsKeeperRested(std::string_view id) const;  // fully

    // A keeper is awake unless it is in a home and still needs rest.
    bool IsAwaken(const GameEntity& keeper) const;
    int AwakenCount() const;
    template <class T>
    int GetAwakenCount() const {
        const auto hasComponent = [](const GameEntity* keeper) { return keeper->Get<T>() != nullptr; };
        return static_cast<int>(std::ranges::count_if(GetAwakeKeepers(), hasComponent));
    }
    Entities GetAwakeKeepers() const;
    int GetAllResidentsCount() const { return NumItems(); }  // all keepers, asleep or not
    GameEntity* TryGetRandomKeeper(const Entities& ignoredKeepers = {}) const;
    GameEntity* TryGetRandomAwakeKeeper(const Entities& ignoredKeepers = {}) const;

    // The home that it is walking to or staying in.
    RestPlace* TryGetRestPlace(const GameEntity& keeper) const;
    int CountWalkingTo(const RestPlace& place) const;

    // For the cheats.
    void MoveToRestAll() const;
    void MoveFromRestAll() const;

    GameControllerId Id() const override { return GameControllerId::Stamina; }
    void Prepare() override;
    void OnWorldUpdate() override;

    Event<GameEntity&> CreatureTryingToRestEvent;  // a tired keeper sets out for a home
    Event<GameEntity&> CreatureRestedEvent;        // a keeper has left a bed
    Event<> AwakenCountUpdateEvent;
    Event<> AllFellAsleepEvent;
    Event<> AllTired;  // in every frame in which all keepers need a home and are free to go

private:
    bool HasComponent(const EntityDescription& description) const override { return description.stamina > 0; }
    void UpdateProperties(HasStamina& stamina, const EntityDescription& description) override;
    void SetInitialState(HasStamina& stamina, const EntityDescription& description) override;
    void OnItemAdded(HasStamina&) override { AwakenCountUpdateEvent.Raise(); }

    void FollowHomes(RestController& homes);
    void OnCheckIn(HasStamina& stamina);
    void OnCheckout(HasStamina& stamina, std::optional<float> restProgress);
    void SetFit(const Entities& keepers, bool fit);
    HasStamina* Require(std::string_view id) const;

    void Send(HasStamina& stamina, RestPlace& place);
    Routine MoveToRestCoroutine(HasStamina* stamina, RestPlace* place);
    void CloseMoveTask(HasStamina& stamina);

    EntitiesLockObserver dependencies;
    std::vector<HasStamina*> needRestList;
};

}  // namespace Game
