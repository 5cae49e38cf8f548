#pragma once

#include "game/core/BaseGameController.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityMessage.h"
#include "hints/GoalsManager.h"

namespace Game {

class GoalArrowFx;
struct Interactive;

// Runs the story's goals. A goal starts when its thing comes out of the mist: an arrow with a line points at it, and
// again whenever some land heals. When its own land heals, the keepers come and cheer, one of them speaks, and an arrow
// may show what to do with it. If the player leaves before the line, they celebrate on the next visit.
class GoalsController : public BaseGameController, public IEntityMessageHandler {
public:
    static constexpr const char* NARRATIVE_DIALOG_KEEPER = "Keeper_1_1";
    static constexpr const char* NARRATIVE_DIALOG_KEEPER_NAME = "garden_tutorial_keeper_name";

    bool HasGoalArrow(GameEntity& entity) const { return entitiesWithArrow.Contains(&entity); }

    GameControllerId Id() const override { return GameControllerId::Goals; }
    std::string AnalyticsName() const override { return "GoalsController"; }
    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Activate() override;
    void Deactivate() override;

private:
    void Register(GameEntity& entity, const Interactive& record);
    void Start(GameEntity& entity);
    void OnHealed(GameEntity& entity);
    void OnEntityRemoved(GameEntity& entity);

    void ShowArrows();
    Routine ShowGoalArrowLater(Ref<GameEntity> entity);
    void ShowGoalArrow(GameEntity& entity);
    void StopGoalArrow(GameEntity& entity);

    Routine OnReachGoal(Ref<GameEntity> entity, App::GoalConfig goal);
    Routine Cheer(Vector3 position);
    void ShowNextAction(GameEntity& entity, GameArrowType arrowType);
    Routine HideTapArrowLater(Ref<GameEntity> entity);

    OrderedMap<GameEntity*, const App::GoalConfig*> allGoals;
    OrderedSet<GameEntity*> startedGoals;
    OrderedMap<GameEntity*, Ref<GoalArrowFx>> entitiesWithArrow;
    std::vector<std::string> onReachGoalActions;  // the things whose celebration runs or waits, by id
};

}  // namespace Game
