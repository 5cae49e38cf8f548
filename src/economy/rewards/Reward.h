#pragma once

#include "game/data/EntityLists.h"
#include "game/data/Price.h"

namespace App {

ENUM(RewardLevel, common, uncommon, temp)

// Some things of one type that the player may take, or buy.
struct Reward {
    // Its id is `idBase` and a running number, so that no two are taken for each other.
    Reward(Game::EntityType entity, std::string_view idBase);

    bool ForFree() const { return price.IsZero(); }
    Game::EntitiesListDescription Content() const;

    std::string id;
    Price price = Price::Zero();
    RewardLevel level = RewardLevel::common;
    int amount = 1;
    Game::EntityType entity;
};

}  // namespace App
