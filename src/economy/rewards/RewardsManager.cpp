#include "economy/rewards/RewardsManager.h"

#include "app/AppManager.h"
#include "game/quests/GameQuest.h"

namespace App {

APP_MODULE(RewardsManager, rewards)

QuestRewardsProvider::Result QuestRewardsProvider::Get(const Game::GameQuest& quest) const {
    if (!quest.rewardFormula) return {};
    return {quest.RewardPreview(), quest.rewardFormula->GenerateResult()};
}

}  // namespace App
