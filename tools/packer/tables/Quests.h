#pragma once

#include "game/designs/GameQuestData.h"
#include "tools/packer/tables/Reach.h"

namespace Pack {

inline constexpr std::string_view questChainKind = "chain of quests";
inline constexpr std::string_view scenarioKind = "script or dialogue", flagKind = "flag";
inline constexpr std::string_view liveEventKind = "live event", festivalKind = "festival";

// Refuses an unknown action, a filter that does not suit its action, and what can never come true on that stage. All
// that the filter names is required.
void CheckCondition(Packer& packer, const Game::GameCondition& condition, const Place& place,
                    std::string_view stage = garden);

// The same for a quest, with its picture and its text. Its reward becomes the formula as the game reads it.
void PackQuest(Packer& packer, Game::GameQuestData& quest, const Place& place, std::string_view stage = garden);

// Refuses more done quests than the garden has.
void CheckQuestsDone(Packer& packer, int count, const Place& place);

}  // namespace Pack
