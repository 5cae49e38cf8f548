#pragma once

#include "economy/chests/TimeChestDeposit.h"
#include "game/player/Reward.h"

namespace App {

// A chest that goes into a free place, and unlocks there.
class TimeChestReward final : public Reward {
public:
    TimeChestReward(SharedDeposit deposit, std::string_view idBase)
        : Reward(deposit->ChestType(), idBase), deposit(std::move(deposit)) {}

    bool IsAvailable() const override;
    Orvalib::OAEventParameters GetDescription() const override;

    const SharedDeposit deposit;

private:
    void Give() override;
    void TakeBack() override;
};

// A chest for which no place is free: for the price of its whole time it goes straight to the garden.
class TimeChestInstantReward final : public Reward {
public:
    TimeChestInstantReward(SharedDeposit deposit, std::string_view idBase);

    Orvalib::OAEventParameters GetDescription() const override;

    const SharedDeposit deposit;  // for a place that becomes free while the chest is offered
};

// Buys the time that a chest has left.
class TimeChestUnlockProduct final : public InGameProduct, public IProductWithEntity {
public:
    explicit TimeChestUnlockProduct(SharedDeposit deposit)
        : InGameProduct("TimeChestUnlock", deposit->ForceOpenPrice()), deposit(std::move(deposit)) {}

    Game::EntityType PreviewEntityType() const override { return deposit->ChestType(); }
    bool IsStillOffered() const override { return !deposit->paid && !deposit->unlocked; }
    void Apply() override;
    std::string_view Action() const override { return "TimeChestUnlock"; }
    Orvalib::OAEventParameters GetDescription() const override;

private:
    SharedDeposit deposit;
};

}  // namespace App
