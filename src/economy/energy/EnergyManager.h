#pragma once

#include "app/ILevelStartBreaker.h"
#include "engine/core/Event.h"
#include "framework/modules/BaseAppModule.h"
#include "game/data/Price.h"

namespace App {

struct CurrencyStorage;

// Energy is what a level costs. It comes back one unit at a time until its storage is full, also while the game is
// closed, and gems fill it at once. Times are milliseconds.
class EnergyManager : public Orvalib::BaseAppModule, public ILevelStartBreaker {
public:
    using Callback = std::function<void(bool confirmed)>;

    int EnergyAmount() const;
    // Milliseconds until the next unit of energy; -1 when the storage is full.
    std::int64_t TimeToReplenish() const;
    std::int64_t GetTimeToReplenishAllEnergy() const;

    static Price GetBuyEnergyPrice(int energyRequired);
    // Buys as much energy as fills the storage.
    void BuyEnergy();

    void ShowDialog() { DialogEvent.Raise({}); }
    // Calls back with true at once if the player has this much; else with the answer of the energy dialog.
    void RequireEnergy(int energy, Callback callback);
    void TryStartLevel(const Game::GameLevelConfig& level, Callback callback) override;

    Event<std::int64_t> ReplenishTimerEvent;  // with TimeToReplenish, whenever its whole seconds change
    Event<> ReplenishEvent;                   // units have come back
    Event<const Callback&> DialogEvent;  // the energy dialog is to open, and to answer the callback if there is one

    Routine Init() override;

private:
    static const CurrencyStorage& Storage();
    static int Missing();
    Routine Refill();
    void CreditDueUnits();
    void OnPurseChanged();
    void RestartWait();

    std::int64_t updateTime = 900'000;
    bool wasFull = false;
    Subscription purseChange;
};

}  // namespace App
