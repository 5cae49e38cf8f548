#pragma once

#include "engine/data/OrderedMap.h"
#include "engine/data/Types.h"

class Player;

// What a test wishes of the player about buying, through Player::Memory, and what it has bought so far. A player who
// pays buys each thing once that the game offers, and gives up when a purchase does not bring what it promised.
struct PayWish {
    bool pays = false;
    OrderedSet<std::string> bought;  // ids of products and of offers
    int subscriptionGems = 0;        // that the purse has gained from the subscription's instalments

    FIELDS(PayWish, pays, bought, subscriptionGems)
};

// With the festival's ladder open. False when it does not want one.
bool BuyTicket(Player& player, const std::string& eventId);
