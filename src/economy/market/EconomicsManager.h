#pragma once

#include "engine/core/Event.h"
#include "framework/modules/BaseAppModule.h"
#include "game/data/EntityType.h"

namespace App {

// Moves the prices of the market's single things. Buying one makes it dearer by its step, the level below it in its
// chain by three steps, the next by nine. Selling lets them fall likewise, but never below the table's price. None
// rises above ten times the table's price, or above what the purse can hold. Prices in gems and in real money never
// move.
class EconomicsManager : public Orvalib::BaseAppModule {
public:
    // Updates the prices of the products that hold this entity. A rise changes only the prices in `currency`.
    void ChangePricesForEntity(Game::EntityType entity, const std::string& currency, bool lower);

    Routine Init() override;

private:
    Subscriptions listening, inWorld;
};

}  // namespace App
