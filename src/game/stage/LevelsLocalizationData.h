#pragma once

#include <optional>
#include <string_view>

#include "game/actions/GameEvent.h"

// The keys of the texts on the level map and in time levels.
namespace Game::LevelsLocalizationData {

inline constexpr char LOC_PLAY[] = "level_map_dialog_play";
inline constexpr char LOC_REPLAY[] = "level_map_dialog_replay";
inline constexpr char LOC_CONTINUE[] = "level_map_dialog_continue";
inline constexpr char LOC_REWARD_VIEW_ITEM_LEVEL_KEY[] = "time_level_card_reward_item_level";
inline constexpr char LOC_REWARD_VIEW_WINS[] = "time_level_card_reward_win_title";

// The word over the picture of a time level's goal; none for any other action.
constexpr std::optional<std::string_view> TryGetLevelActionText(std::string_view action) {
    if (action == GameEvent::merge) return "time_level_goal_merge";
    if (action == GameEvent::harvest) return "time_level_goal_harvest";
    if (action == GameEvent::get) return "time_level_goal_get";
    return std::nullopt;
}

}  // namespace Game::LevelsLocalizationData
