// The game actions that count quests.
#include "game/actions/GameEventHandler.h"
#include "game/quests/GameQuestController.h"

namespace Game {
namespace {

using Handler = GameEventHandler;

GameQuestController& Quests() {
    if (!GameQuestController::Current()) throw DataError("Quests are counted on a stage that has none");
    return *GameQuestController::Current();
}

template <Event<GameQuest&> GameQuestController::* event>
void FollowQuest(Handler& handler) {
    handler.On(Quests().*event, [&handler, uid = GameQuestUID::FromString(handler.filter)](const GameQuest& quest) {
        handler.CountIf(quest.UID() == uid);
    });
}

template <GameQuestState state>
void CheckQuest(Handler& handler) {
    handler.CountIf(Quests().GetQuestState(GameQuestUID::FromString(handler.filter)) == state);
}

const GameActionSources sources{
    {GameEvent::quest_complete, FollowQuest<&GameQuestController::QuestCompleteEvent>,
     CheckQuest<GameQuestState::Completed>},
    {GameEvent::quest_claim_reward, FollowQuest<&GameQuestController::QuestRewardReceivedEvent>,
     CheckQuest<GameQuestState::ReceivedReward>},
    {GameEvent::quest_complete_any, [](Handler& handler) { handler.CountEach(Quests().QuestRewardReceivedEvent); }},
};

}  // namespace
}  // namespace Game
