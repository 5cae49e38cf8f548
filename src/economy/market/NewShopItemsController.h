#pragma once

#include "game/core/BaseGameController.h"

namespace App {

class MarketProduct;

// Announces the products that a quest has unlocked, a moment after its reward was taken in the garden.
class NewShopItemsController : public Game::BaseGameController {
public:
    static inline Event<const std::vector<MarketProduct*>&> NewProductsEvent;

    Game::GameControllerId Id() const override { return Game::GameControllerId::NewShopItems; }
    void Activate() override;

private:
    Routine Announce();

    RoutineRef announcing;
};

}  // namespace App
