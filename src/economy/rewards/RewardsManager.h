#pragma once

#include "framework/modules/BaseAppModule.h"
#include "game/data/EntityType.h"

namespace Game {
class GameQuest;
}

namespace App {

struct QuestRewardsProvider {
    struct Result {
        Game::EntityType preview;
        Game::EntityTypeList entities;
    };
    // Rolls anew with every call. Empty for a quest without a reward.
    Result Get(const Game::GameQuest& quest) const;
};

// One provider for each source of rewards, which turns its configuration into what the player gets.
class RewardsManager : public Orvalib::BaseAppModule {
public:
    const QuestRewardsProvider Quests{};
};

}  // namespace App
