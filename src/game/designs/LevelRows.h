/*
 * Holds the stage tables in their stored form, with one struct for the rows of each table.
 * AddStages reads a table into them, passes over rows without an asset and lets Fill write the
 * others into new configs. Cells with a syntax of their own stay plain strings until then.
 */
#pragma once

#include "game/designs/GameLevelConfig.h"

namespace Game {

// A row of the level table, as it is stored.
struct GameLevelConfigRecord {
    // Expects a new config, because product ids are appended to those already there.
    void Fill(GameLevelConfig& config) const;  // throws CellError

    // Names the world file. Complete looks it up among the added worlds.
    std::string asset;
    std::string title;
    std::string description;
    int price = 0;
    std::string id;
    // The key in levelsMap or timeLevelsMap; a later row of the same kind and number takes the
    // place there.
    int index = 0;
    int time_chest_level = 0;
    std::string rewards;
    std::string first_time_possible_rewards;
    std::string possible_rewards;
    std::string quests_rewards;
    std::string replays_rewards;
    int replays_count = 0;
    std::string random_fill;
    int random_fill_count = 0;
    std::string challenge_time;
    std::string challenge_reward_1;
    std::string challenge_reward_2;
    std::string challenge_reward_3;
    std::string products;
    std::string event_id;
    bool free_further_price = false;
    bool helping_hand = false;
    std::string next_level;
    int coins_for_level_quantity = 0;
    int gems_for_level_quantity = 0;

    FIELDS(GameLevelConfigRecord, asset, title, description, price, id, index, time_chest_level, rewards,
           first_time_possible_rewards, possible_rewards, quests_rewards, replays_rewards, replays_count, random_fill,
           random_fill_count, challenge_time, challenge_reward_1, challenge_reward_2, challenge_reward_3, products,
           event_id, free_further_price, helping_hand, next_level, coins_for_level_quantity, gems_for_level_quantity)
};

// A row of the table of event locations.
struct EventLocationConfigRecord {
    // Copies strings only and parses nothing.
    void Fill(EventLocationConfig& config) const;

    std::optional<std::string> unused;
    std::string id;
    std::string title;
    std::string description;
    std::string asset;
    // The key by which TryGetConfigByEventId finds the location.
    std::string event_id;

    FIELDS(EventLocationConfigRecord, unused, id, title, description, asset, event_id)
};

}  // namespace Game
