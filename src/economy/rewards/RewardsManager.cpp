#include "economy/rewards/RewardsManager.h"

#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/chests/TimeChestProducts.h"
#include "economy/daily/DailyRewardCards.h"
#include "framework/persistence/SavedNumbers.h"
#include "game/designs/GameLevelConfig.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuest.h"

using namespace Orvalib;
using Game::GameLevelConfig;

namespace App {
namespace {

constexpr int largestOwedAmount = 1000;  // each becomes a thing of its own in the garden
constexpr int highestChestLevel = 100;

SharedReward Shared(const std::optional<Reward>& reward) {
    return reward ? std::make_shared<Reward>(*reward) : nullptr;
}

SharedRewards Shared(const Game::Rewards& rewards) {
    SharedRewards shared;
    for (const Reward& reward : rewards) shared.push_back(std::make_shared<Reward>(reward));
    return shared;
}

}  // namespace

APP_MODULE(RewardsManager, rewards, profile, currency, timeChests)

GameLevelRewardsProvider::Result GameLevelRewardsProvider::Get(const GameLevelConfig& level) const {
    Result result;
    if (level.IsTimeChestLevel()) {
        const auto [chest, instantBuy] = AppManager::rewards->TimeChests.Get(level);
        result.guaranteed = chest;
        result.isTimeChestUnavailable = instantBuy;
    } else {
        result.guaranteed = Shared(level.rewardEntities.GetOnlyReward("LevelGuaranteedReward"));
    }
    if (level.IsTimeLevel())
        for (const auto& race : level.timeLevelConfig.challengeRewards)
            result.stageRewards.push_back(Shared(race.GetOnlyReward("StageReward")));

    const bool isFirstTime = AppManager::profile->GetLevelWinsCount(level.id) == 0 &&
                             !level.firstTimePossibleRewards.formula.Leaves().empty();
    const auto& generator = isFirstTime ? level.firstTimePossibleRewards : level.possibleRewards;
    const std::string rewardsId = level.id + "_reward";
    result.possible = Shared(generator.GenerateResult(rewardsId, NeedToUseNewLevelRewardsSorting(level)));
    result.allPossible = Shared(generator.GenerateAllPossibleProducts(rewardsId));
    return result;
}

bool GameLevelRewardsProvider::NeedToUseNewLevelRewardsSorting(const GameLevelConfig& level) const {
    const FeaturesManager& features = *AppManager::features;
    return features.IsFeatureEnabled(Features::LevelRewardsSortingAsIs) &&
           level.index >= features.TryGetFeatureParam<int>(Features::LevelRewardsSortingAsIs).value_or(0);
}

TimeChestRewardsProvider::Result TimeChestRewardsProvider::Get(const GameLevelConfig& level) const {
    const TimeChestManager& chests = *AppManager::timeChests;
    const bool instantBuy = !chests.NewDepositsAvailable();
    const std::string rewardsId = fmt::format("{}_{}", REWARD_PREFIX, level.index);
    const SharedDeposit deposit = chests.CreateDeposit(chests.CurrentTier(), level.timeChestLevel, !instantBuy);
    if (instantBuy) return {std::make_shared<TimeChestInstantReward>(deposit, rewardsId), true};
    return {std::make_shared<TimeChestReward>(deposit, rewardsId), false};
}

QuestRewardsProvider::Result QuestRewardsProvider::Get(const Game::GameQuest& quest) const {
    return {quest.RewardPreview(), quest.RollRewards()};
}

DailyRewardsProvider::Result DailyRewardsProvider::Get(const RewardConfig& day) const { return {day.Roll()}; }

void RewardsManager::Owe(const SharedRewards& offer) {
    std::vector<OwedReward>& owed = Change().rewards;
    owed.clear();
    for (const SharedReward& reward : offer) {
        if (!reward->ForFree()) continue;
        OwedReward& entry = owed.emplace_back(reward->Id(), reward->entity, reward->amount);
        if (const auto* chest = dynamic_cast<const TimeChestReward*>(reward.get())) entry.deposit = *chest->deposit;
    }
}

void RewardsManager::SetTaken(const Reward& reward, bool taken) {
    if (std::ranges::count(Saved().rewards, reward.Id(), &OwedReward::id) == 0) return;
    std::ranges::find(Change().rewards, reward.Id(), &OwedReward::id)->taken = taken;
}

void RewardsManager::OweMoney(const std::string& currency, int amount) { Change().money[currency] += amount; }

void RewardsManager::CollectOwedMoney(const std::string& currency) {
    const int amount = std::exchange(Change().money[currency], 0);
    if (amount > 0 && AppManager::currency->HasStorage(currency)) AppManager::currency->Collect(currency, amount);
}

void RewardsManager::PayOwed() {
    TimeChestManager& chests = *AppManager::timeChests;
    for (const OwedReward& reward : Saved().rewards) {
        if (reward.taken) continue;
        if (reward.deposit && chests.NewDepositsAvailable())
            chests.AddDeposit(std::make_shared<TimeChestDeposit>(*reward.deposit));
        else AppManager::profile->AddRewardEntity(reward.entity, reward.amount, ProfileManager::RewardSource::Level);
    }
    for (const auto [currency, amount] : Saved().money) CollectOwedMoney(currency);
    if (!Saved().rewards.empty() || !Saved().money.IsEmpty()) Change() = {};
}

void RewardsManager::Prepare() {
    ModuleWithState::Prepare();
    SavedNumbers numbers(persistenceKey);
    for (OwedReward& reward : state.rewards) {
        numbers.Bound(reward.amount, "amount", 0, largestOwedAmount);
        if (reward.deposit) numbers.Bound(reward.deposit->level, "level", 0, highestChestLevel);
    }
    untilDestroyed +=
        Reward::TakenEvent.Subscribe([this](const Reward& reward, bool taken) { SetTaken(reward, taken); });
}

Routine RewardsManager::Init() {
    Guard([this] { PayOwed(); });
    return BaseAppModule::Init();
}

}  // namespace App
