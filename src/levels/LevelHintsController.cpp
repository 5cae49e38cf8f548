#include "levels/LevelHintsController.h"

#include "app/AppManager.h"
#include "game/actions/GameEvent.h"
#include "game/designs/GameLevelConfig.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/goods/EntityGeneratorsManager.h"
#include "game/merge/MergeController.h"
#include "game/quests/GameQuestController.h"
#include "game/quests/ui/QuestDeeds.h"
#include "game/stage/ActivityTrackerController.h"
#include "game/touch/DragController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "levels/GameLevelControllers.h"

namespace Game {
namespace {

constexpr int restSeconds = 10;
constexpr double mergelessSeconds = 12;  // after which the hand comes though the player is busy, say with catching dew
constexpr float pointingSeconds = 10;

// The wind brings dew as long as the level lasts.
bool IsWorthWaitingFor(const GameQuest& star, const GameStageConfig& level) {
    return star.FilterKind() == GameAction::Filter::Cells &&
           !App::AppManager::entityGenerators->GetGeneratorConfigs(level).empty();
}

// In a level all keepers may be asleep, or none may have hatched. On healed land only a star for taps needs dew.
bool IsPossible(const QuestDeed& deed) {
    const GameManager& world = *GameManager::current;
    if (deed.gesture == GameArrowType::tap)
        return !world.arrowsController->IsInVain(*deed.things.front(), deed.gesture);
    return deed.gesture != GameArrowType::double_tap || world.harvestController->FindWorker();
}

// Dew that wakes things comes last, for healed land may be the goal.
std::optional<QuestDeed> FindDeedFor(const std::vector<const GameQuest*>& quests) {
    for (const auto find : {FindDeed, FindWaking})
        for (const GameQuest* quest : quests)
            if (std::optional<QuestDeed> deed = find(*quest); deed && IsPossible(*deed)) return deed;
    return {};
}

std::optional<QuestDeed> FindNextDeed(const GameStageConfig& level) {
    std::vector<const GameQuest*> stars, goal;
    for (const GameQuest* quest : GameQuestController::Current()->GetActiveQuests())
        if (!quest->IsComplete())
            (quest->Chain() == GameLevelControllerBase::MAIN_QUEST_CHAIN ? goal : stars).push_back(quest);
    if (std::optional<QuestDeed> deed = FindDeedFor(stars)) return deed;
    const bool waits = std::ranges::any_of(stars, [&](auto* star) { return IsWorthWaitingFor(*star, level); });
    return waits ? std::nullopt : FindDeedFor(goal);
}

}  // namespace

WORLD_CONTROLLER(LevelHintsController)

void LevelHintsController::Activate() {
    BaseGameController::Activate();
    lastMerge = clocks.game;
    whileActive += manager->mergeController->MergeEvent.Subscribe([this](const MergeResultInfo&) {
        lastMerge = clocks.game;
        manager->arrowsController->HideArrows(this);
    });
}

bool LevelHintsController::MayNeedHelp() const {
    ActivityTrackerController& activity = *manager->Get<ActivityTrackerController>();
    const double sinceMerge = clocks.game - lastMerge;
    const bool isAtRest =
        activity.CanTrackPastTime(restSeconds) && activity.GetActivitiesCountPastTime(restSeconds) == 0;
    return (sinceMerge >= mergelessSeconds || (sinceMerge >= restSeconds && isAtRest)) &&
           !manager->dragController->Target();
}

void LevelHintsController::OnWorldUpdate() {
    constexpr double secondsBetweenLooks = 1;
    if (clocks.game < nextLook) return;
    nextLook = clocks.game + secondsBetweenLooks;
    const GameLevelController* level = GameLevelController::Current();
    ArrowPointersController& arrows = *manager->arrowsController;
    if (!level || !level->IsLevelActive() || !level->Config().helpingHand || !MayNeedHelp() ||
        !arrows.IsExclusiveArrowSource<LevelHintsController>())
        return;
    const std::optional<QuestDeed> deed = FindNextDeed(level->Config());
    if (!deed) return;
    arrows.ShowArrows(deed->things, deed->gesture, pointingSeconds, this);
    nextLook = clocks.game + pointingSeconds;
}

}  // namespace Game
