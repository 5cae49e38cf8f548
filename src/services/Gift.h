#pragma once

#include <string>

#include "game/data/EntityType.h"

namespace App {

// Hands out what a present or a letter from the server names. A part that the game does not know, or whose amount is
// absurd, is logged and costs only itself.
class Gift {
public:
    // `source` tells analytics and the log where it came from.
    explicit Gift(std::string source) : source(std::move(source)) {}

    // Both return whether the player gets it. Money goes into the purse at once; things wait for DeliverThings.
    bool GiveMoney(const std::string& currency, int amount) const;
    bool AddThings(const std::string& type, int count);

    // Hands them over in one orb (see Delivery.h). False when there are none.
    bool DeliverThings(Game::EntityType orbType);

private:
    std::string source;
    Game::EntityTypeList things;
};

}  // namespace App
