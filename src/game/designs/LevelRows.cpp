/*
 * Turns stored rows into stage configs. Plain columns are copied, while rewards, drops and timers
 * go through parsers. A cell that cannot be parsed throws midway and leaves the config half
 * filled, so the caller has to drop it, as AddStages does.
 */
#include "game/designs/LevelRows.h"

#include "framework/tables/ParseUtils.h"
#include "game/data/tables/TableRows.h"

namespace Game {

void GameLevelConfigRecord::Fill(GameLevelConfig& config) const {
    // Seven reward columns share this parser, so a change here reaches them all.
    const auto generator = [this](const std::string& cell) {
        return ParseCell(*this, cell, [](std::string_view text) { return LevelRewardGenerator(text); });
    };
    config.id = id;
    config.title = title;
    config.description = description;
    config.index = index;
    // The table holds a bare amount; the currency is fixed here.
    config.initialLevelPrice = App::Price(App::CurrencyType::Energy, price);
    config.freeFurtherPrice = free_further_price;
    config.helpingHand = helping_hand;

    config.timeChestLevel = time_chest_level;
    config.rewardEntities = generator(rewards);
    config.firstTimePossibleRewards = generator(first_time_possible_rewards);
    config.possibleRewards = generator(possible_rewards);
    config.replaysRewards = generator(replays_rewards);
    config.replaysCount = replays_count;
    config.questRewards = ParseCell(*this, quests_rewards, DropFormula::TryCreate);
    config.fillLevelConfig.AddChains(random_fill);
    config.fillLevelConfig.totalSpawns = random_fill_count;

    TimeLevelConfig& races = config.timeLevelConfig;
    // An empty cell keeps the timers that the config starts with.
    if (!challenge_time.empty()) races.timers = ParseCell(*this, challenge_time, Orvalib::ParseUtils::ToFloatArray);
    // The order follows the columns: the first entry comes from challenge_reward_1.
    races.challengeRewards = {generator(challenge_reward_1), generator(challenge_reward_2),
                              generator(challenge_reward_3)};
    // An empty cell must add no id, whatever Split makes of it; "a,b" adds two.
    if (!products.empty())
        for (const std::string_view product : Split(products, ',')) races.productIds.emplace_back(product);

    config.nextLevel = next_level;
    config.coinsForLevelQuantity = coins_for_level_quantity;
    config.gemsForLevelQuantity = gems_for_level_quantity;
}

void EventLocationConfigRecord::Fill(EventLocationConfig& config) const {
    config.id = id;
    config.title = title;
    config.description = description;
    config.eventId = event_id;
}

}  // namespace Game
