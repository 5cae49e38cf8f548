#include "game/stages/GameWorldConfig.h"

namespace Game {

void GameWorldConfig::Validate() const {
    for (const GameQuestData& quest : mainQuest.quests) quest.Validate();
    for (const GameQuestChain& chain : quests)
        for (const GameQuestData& quest : chain.quests) quest.Validate();
}

}  // namespace Game
