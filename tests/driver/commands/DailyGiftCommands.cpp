/*
 * Makes a daily gift due and claims it, by setting the timers of the rewards manager directly
 * instead of letting days pass.
 */
#include "app/AppManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "tests/driver/Driver.h"

using namespace App;

namespace {

const DriverCommands commands{
    {"gift-day DAY", "makes that day's gift (from 0) the one that is due, and opens it",
     [](Driver&, const Arguments& arguments) {
         AppManager::dailyRewardsManager->SetDayTimer(arguments.Get<int>(0));
         AppManager::dailyRewardsManager->SetRewardTimer(0);
     }},
    {"gift-claim", "claims the gift that is due, whatever the time, and prints what is in it",
     [](Driver& driver, const Arguments&) {
         DailyRewardsManager& gifts = *AppManager::dailyRewardsManager;
         // The subscription is a local, so it listens during the claim below and ends with the
         // handler, whose driver it refers to. It must exist before the claim, or the rewards
         // would go by unprinted.
         const Subscription listening = gifts.RewardClaimEvent.Subscribe([&](int, const Game::Rewards& rewards) {
             for (const Reward& reward : rewards) driver.Print("{} x{}", reward.entity, reward.amount);
         });
         gifts.TryClaimReward(gifts.DaysPassed());
     }},
};

}  // namespace
