#pragma once

#include "game/core/GameEntity.h"
#include "game/core/IGameWorldSubController.h"
#include "game/core/QuestsState.h"
#include "game/quests/GameQuest.h"

namespace Game {

struct SpawnResult;

// The quest button takes one reward and presents the next quest; the market's button takes all and presents none.
enum class QuestRewardClaimReason { ClaimPressed, MarketButton };

// Runs the quest chains of a stage, one quest of each at a time. In the garden a completed quest waits until the player
// claims its reward, and only then the next one begins. Elsewhere the reward drops at once; the event island then goes
// on to the next quest, and a level does not.
class GameQuestController : public Orvalib::BaseComponent, public IGameWorldSubController {
public:
    using State = QuestsState;
    struct Tally {
        int done = 0, total = 0;
    };

    // The current stage's quest controller, or null.
    static GameQuestController* Current();

    // In the order of their chains. A quest stays readable until the stage ends, also after its chain has passed it.
    std::vector<GameQuest*> GetActiveQuests() const { return activeQuests; }
    GameQuest* GetActiveQuest(const GameQuestUID& uid) const;
    GameQuestState GetQuestState(const GameQuestUID& uid) const;
    // Whether another open quest of the garden asks for the same, and is further on or, as far, in an earlier chain.
    // The player is shown only that one, and both count.
    bool IsAskedBefore(const GameQuest& quest) const;
    bool IsChainComplete(std::string_view chainId) const;
    bool GetAllChainsAreComplete() const;
    // `done` also counts what was done in chains that the table no longer has.
    Tally GetQuestsProgress() const;

    bool HasRewardToReceive(const GameQuest& quest) const;
    bool HasRewardToClaim() const;
    // These do nothing for a quest that does not run, or is not in the state for it.
    void ClaimReward(const GameQuestUID& uid, QuestRewardClaimReason reason);
    void ClaimCompletedReward(QuestRewardClaimReason reason);
    // Offers the skip for gems. Once that is bought, ForceComplete completes and claims the quest.
    void Skip(const GameQuestUID& uid);
    void ForceComplete(const GameQuestUID& uid);

    // From now on nothing counts for the quests of this visit: the level is won, or the stage is being left.
    void End();
    static bool HasEnded();  // this was called in the current stage

    // The events in a quest's life, in their order.
    Event<GameQuest&> QuestStartEvent, QuestUpdateEvent, QuestCompleteEvent;
    Event<const EntityTypeList&, const SpawnResult&> RewardsSpawnedEvent;
    Event<GameQuest&> QuestRewardReceivedEvent;  // its chain has passed it
    Event<> ProgressUpdateEvent;                 // then, and when a save was loaded
    Event<const std::string&> QuestChainCompleteEvent;
    // A little later: the next quest is to be shown to the player, unless it is done already.
    Event<GameQuest&> PresentQuestEvent;

    bool disabled = false;  // by a scenario, before Play: no quest of this visit runs

    void Init(GameStageConfig& stage) override;
    void LoadFrom(const GameWorldState& saved) override;
    void Play() override;
    void SaveInto(GameWorldState& saved) override;

private:
    struct StartedQuest {
        std::unique_ptr<GameQuest> quest;
        Subscriptions whileCounting;
    };

    const GameQuestChain* FindRunningChain(std::string_view id) const;
    GameQuest& StartQuest(const GameQuestData& data, int progress, bool isNew);
    void OnQuestUpdate(GameQuest& quest);
    void OnQuestComplete(GameQuest& quest, bool whileStarting);
    void SettleIfStuck(GameQuest& quest);
    void SpawnRewards(const GameQuest& quest);
    void PassToNextQuest(GameQuest& quest, bool present);
    Routine PresentLater(Ref<GameQuest> quest);
    void UpdateProfile() const;

    GameStageConfig* currentStage = nullptr;
    std::vector<GameQuestChain> chains;
    State state;
    std::list<StartedQuest> started;  // all quests of this visit
    std::vector<GameQuest*> activeQuests;
    bool running = false;  // Play has begun to start the chains
    bool playing = false;  // and has started all of them
    bool ended = false;
};

}  // namespace Game
