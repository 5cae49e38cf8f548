#pragma once

#include <string>

#include "game/data/EntityType.h"

namespace App {

class MarketProduct;

// Hands out what a present or a letter from the server names. It is filled first, so that what comes can be noted in
// the same frame, before the player has it. A part that the game does not know, or whose amount is absurd, is logged
// and costs only itself.
class Gift {
public:
    // `source` tells analytics and the log where it came from.
    explicit Gift(std::string source) : source(std::move(source)) {}

    // Each returns whether the player will get it.
    bool AddMoney(const std::string& currency, int amount);
    bool AddThings(const std::string& type, int count);
    bool AddProduct(const std::string& productId);

    bool HoldsOnlyMoney() const { return things.empty() && products.empty(); }
    bool IsEmpty() const { return HoldsOnlyMoney() && money.empty(); }

    // The things come in one orb (see Delivery.h).
    void Deliver(Game::EntityType orbType);

private:
    std::string source;
    std::vector<std::pair<std::string, int>> money;
    Game::EntityTypeList things;
    std::vector<MarketProduct*> products;
};

}  // namespace App
