#pragma once

#include "engine/data/Types.h"

namespace Game {

// How far the player has come in one chain of quests.
struct QuestChainState {
    int chainProgress = 0;  // the index of the current quest; the chain's length once all are done
    int questProgress = 0;
    bool questRewardReceived = false;
    bool awaitsClaim = false;  // the current quest is fulfilled

    FIELDS(QuestChainState, chainProgress, questProgress, questRewardReceived, UnlessDefault(awaitsClaim))
};

// The quests of a world as they are saved.
struct QuestsState {
    OrderedMap<std::string, QuestChainState> progress;  // by the chain's id

    FIELDS(QuestsState, progress)
};

}  // namespace Game
