#include "framework/utils/EnumTools.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "tests/driver/Driver.h"

using namespace Game;

namespace {

GameQuestController& Quests() {
    if (!GameStageController::IsWorldActive() || !GameQuestController::Current()) throw DataError("no quests run");
    return *GameQuestController::Current();
}

GameQuest& QuestOf(const Arguments& arguments) {
    for (GameQuest* quest : Quests().GetActiveQuests())
        if (quest->Chain() == arguments.Get(0)) return *quest;
    throw DataError("no quest of this chain runs");
}

void PrintQuests(Driver& driver, const Arguments& arguments) {
    for (const GameQuest* quest :
         arguments.words.empty() ? Quests().GetActiveQuests() : std::vector{&QuestOf(arguments)}) {
        const GameQuestData& goal = quest->data;
        driver.Print("{} {} {}/{}: {}{}{}", quest->UID().ToString(),
                     Orvalib::EnumTools::NameOf(Quests().GetQuestState(quest->UID())), quest->Progress(), quest->target,
                     goal.action, goal.filter.empty() ? "" : " ", goal.filter);
    }
}

void Claim(Driver&, const Arguments& arguments) {
    Quests().ClaimReward(QuestOf(arguments).UID(), QuestRewardClaimReason::ClaimPressed);
}

void Pass(Driver&, const Arguments& arguments) {
    for (int left = arguments.Get(1, 1); left > 0; --left) {
        GameQuest& quest = QuestOf(arguments);
        quest.ForceComplete();
        Quests().ClaimReward(quest.UID(), QuestRewardClaimReason::MarketButton);
    }
}

const DriverCommands commands{
    {"quests [CHAIN]", "prints the running quests with their state and progress", PrintQuests},
    {"quest-done CHAIN", "completes the running quest of a chain",
     [](Driver&, const Arguments& arguments) { QuestOf(arguments).ForceComplete(); }},
    {"quest-claim CHAIN", "takes the reward of its completed quest", Claim},
    {"quest-pass CHAIN [COUNT]", "completes and claims so many quests of a chain", Pass},
};

}  // namespace
