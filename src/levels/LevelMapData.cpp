#include "levels/LevelMapData.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/rewards/RewardsManager.h"
#include "game/designs/LevelFactory.h"
#include "game/player/ProfileManager.h"

using namespace App;

namespace Game {
namespace {

bool IsWon(const GameLevelConfig& level) { return AppManager::profile->GetLevelWinsCount(level.id) > 0; }

// The first level that was never won. Its number says nothing: levels come, go and move between two starts.
const GameLevelConfig* NextLevel() {
    for (const GameLevelConfig* level : ResourcesProvider::LevelFactory->GetLevels())
        if (!level->IsTimeLevel() && !IsWon(*level)) return level;
    return nullptr;
}

}  // namespace

void PassLevels(int count) {
    ProfileManager& profile = *AppManager::profile;
    for (const GameLevelConfig* level : ResourcesProvider::LevelFactory->GetLevels()) {
        if (level->IsTimeLevel() || level->index > count || IsWon(*level)) continue;
        profile.UpdateLevelIsInProgress(level->id, false);  // a win counts only in a record that is there
        profile.IncreaseWinsCount(*level);
    }
    profile.SetLevelsProgress(count);
}

LevelMapDialogDataProvider::LevelMapDialogDataProvider() : levels(ResourcesProvider::LevelFactory->GetLevels()) {
    std::erase_if(levels, [](const GameLevelConfig* level) {
        return level->IsStillTimeLevel(AppManager::profile->GetLevelStageWinsCount(level->id)) &&
               GetLevelType(*level) == LevelMapDialogLevelType::NotPassed;
    });
}

std::vector<LevelMapDialogLevelData> LevelMapDialogDataProvider::SelectItems() const {
    std::vector<LevelMapDialogLevelData> items;
    for (GameLevelConfig* level : levels) items.push_back(GetItem(*level));
    return items;
}

LevelMapDialogLevelType LevelMapDialogDataProvider::GetLevelType(const GameLevelConfig& level) {
    using enum LevelMapDialogLevelType;
    if (level.IsTimeLevel()) {
        if (AppManager::profile->IsTimeLevelStagesCompleted(level.id)) return Passed;
        const GameLevelConfig* behind = ResourcesProvider::LevelFactory->GetLevel(level.index);
        return behind ? GetLevelType(*behind) : NotPassed;
    }
    if (IsWon(level)) return Passed;
    return &level == NextLevel() ? Actual : NotPassed;
}

LevelMapDialogLevelData LevelMapDialogDataProvider::GetItem(GameLevelConfig& level) {
    constexpr std::size_t mostPossibleRewards = 3;
    ProfileManager& profile = *AppManager::profile;
    GameLevelRewardsProvider::Result rewards = AppManager::rewards->GameLevel.Get(level);
    rewards.allPossible.resize(std::min(rewards.allPossible.size(), mostPossibleRewards));
    const std::optional<Reward> winsReward = level.replaysRewards.GetOnlyReward(level.id + "_wins_reward");
    const int races = profile.GetLevelStageWinsCount(level.id);
    return {.type = GetLevelType(level),
            .config = &level,
            .levelNumber = level.index,
            .levelName = level.title,
            .price = AppManager::profile->PriceOf(level),
            .isInProgress = profile.GetLevelIsInProgress(level.id),
            .stars = profile.GetLevelHighscoreStars(level.id),
            .highscore = profile.GetLevelHighscore(level.id),
            .guaranteedReward = rewards.guaranteed,
            .guaranteedRewardAvailable = !rewards.isTimeChestUnavailable,
            .possibleRewards = rewards.allPossible,
            .currentWins = races + std::min(profile.GetLevelWinsCount(level.id), level.replaysCount),
            .targetWins = races + level.replaysCount,
            .winsReward = winsReward ? winsReward->entity : EntityType(),
            .timers = level.timeLevelConfig.timers,
            .stageWins = races,
            .stageRewards = rewards.stageRewards};
}

}  // namespace Game
