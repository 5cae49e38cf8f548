#pragma once

#include "app/visits/GardenLoadActionManager.h"
#include "game/data/EntityType.h"

namespace App {

// After a won level: wakes the keeper with most stamina among those in the homes, the first of equals.
class AwakeTheMostPowerfulKeeperAfterLoadAction final : public GardenLoadActionBase {
public:
    void Execute() override;
};

// Coins that were got elsewhere and found no room in the purse: they arrive in an orb.
class HandleCurrencyLoadAction final : public GardenLoadActionBase {
public:
    HandleCurrencyLoadAction(int amount, Game::EntityType orbType) : amount(amount), orbType(orbType) {}
    void Execute() override;

private:
    int amount;
    Game::EntityType orbType;
};

// After a lost time level: leads the player back to the level map.
class OpenLevelsDialogAfterLoadLoadAction final : public GardenLoadActionBase {
public:
    void Execute() override { ShowLevelMapEvent.Raise(); }

    static inline Event<> ShowLevelMapEvent;  // for the module that owns the map
};

}  // namespace App
