#pragma once

#include "game/data/EntityType.h"
#include "game/stage/GardenLoadActionManager.h"

namespace App {

// Coins that were got elsewhere and found no room in the purse: they arrive in an orb.
class HandleCurrencyLoadAction final : public GardenLoadActionBase {
public:
    HandleCurrencyLoadAction(int amount, Game::EntityType orbType) : amount(amount), orbType(orbType) {}
    void Execute() override;

private:
    int amount;
    Game::EntityType orbType;
};

}  // namespace App
