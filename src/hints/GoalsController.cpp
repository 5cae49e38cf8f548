/*
 * Follows goal entities until they are healed and celebrated. Register maps an entity to its
 * config in allGoals; startedGoals holds the ones that may carry an arrow. Leaving the mist starts
 * a goal, and healing takes it out of startedGoals and starts its celebration. The ids in
 * onReachGoalActions form a queue, so that celebrations take turns. Routines hold a Ref and test
 * it before they use the entity after a wait.
 */
#include "hints/GoalsController.h"

#include "engine/core/ScopeExit.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/AnimationsConfig.h"
#include "game/keepers/jobs/GuideController.h"
#include "game/keepers/projectiles/AlarmClocks.h"
#include "game/land/MistController.h"
#include "game/land/TerrainController.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/storage/EmptyStorageDestroyerController.h"
#include "game/quests/InteractiveController.h"
#include "game/stage/GameStageController.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/effects/FxController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "ui/dialogs/NarrativeDialog.h"

using App::AppManager;

namespace Game {
namespace {

constexpr int smallestMerge = 3;

const GoalAnimation& Tuning() { return AnimationsConfig::Current().goalAnimation; }
// A Ref can still be set while its entity is already marked destroyed, so both are tested.
bool IsThere(const Ref<GameEntity>& entity) { return entity && !entity->destroyed; }

}  // namespace

WORLD_CONTROLLER(GoalsController)

void GoalsController::Activate() {
    BaseGameController::Activate();
    if (!GameStageController::current) return;
    InteractiveController& interactives = *GameStageController::current->interactives;
    TerrainController& terrain = *manager->Get<TerrainController>();

    whileActive += manager->mistController->OnUnlocked.Subscribe([this](GameEntity& entity, auto&) { Start(entity); });
    whileActive += terrain.OnUnlocked.Subscribe([this](GameEntity& entity, auto&) { OnHealed(entity); });
    whileActive += terrain.LockedCellClickedEvent.Subscribe([this](Cell cell) {
        for (GameEntity* entity : fieldController->GetEntities(cell)) StopGoalArrow(*entity);
    });
    whileActive += manager->terrainLayer->CellUnlockedEvent.Subscribe([this](Cell) { ShowArrows(); });
    whileActive += interactives.InteractiveEntityCreatedEvent.Subscribe(
        [this](GameEntity& entity, const Interactive& record) { Register(entity, record); });
    whileActive += layer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) { OnEntityRemoved(entity); });

    // Picks up entities that existed before the subscriptions above. Register ignores an entity it
    // already knows, and ShowArrows comes last because it needs startedGoals filled.
    for (const auto [entity, record] : interactives.GetEntities()) Register(*entity, record);
    ShowArrows();
}

void GoalsController::Deactivate() {
    // With both collections empty, an arrow still waiting out its delay finds no started goal and
    // is not shown.
    allGoals.Clear();
    startedGoals.Clear();
    BaseGameController::Deactivate();
}

// ---- The life of a goal ----

void GoalsController::Register(GameEntity& entity, const Interactive& record) {
    const App::GoalConfig* goal = AppManager::goals->TryGetGoal(record.id);
    if (!goal || allGoals.Contains(&entity)) return;
    allGoals[&entity] = goal;
    // Out of the mist but still held by the terrain means the goal is already under way, so it
    // counts as started without waiting for the mist's event.
    if (!manager->mistController->IsEntityBusy(entity) && manager->Get<TerrainController>()->IsEntityBusy(entity))
        startedGoals.Add(&entity);
    // Takes up a celebration that was recorded but not finished. The count keeps an id already in
    // the queue from entering twice.
    if (record.awaitsCelebration && std::ranges::count(onReachGoalActions, entity.id) == 0)
        StartRoutine(OnReachGoal(&entity, *goal));
}

void GoalsController::Start(GameEntity& entity) {
    if (!allGoals.Contains(&entity)) return;
    startedGoals.Add(&entity);
    StartRoutine(ShowGoalArrowLater(&entity));
}

void GoalsController::OnHealed(GameEntity& entity) {
    // Removal doubles as the test: a goal that was not started, or was healed before, ends here.
    if (!startedGoals.Remove(&entity)) return;
    StopGoalArrow(entity);
    // The mark stays on the record until the celebration clears it, so Register can start an
    // interrupted one again.
    GameStageController::current->interactives->SetAwaitsCelebration(entity.id, true);
    StartRoutine(OnReachGoal(&entity, *allGoals[&entity]));
    LogInfo("{}) is healed", entity.Type());
}

void GoalsController::OnEntityRemoved(GameEntity& entity) {
    allGoals.Remove(&entity);
    startedGoals.Remove(&entity);
    StopGoalArrow(entity);
    if (layer->EntitiesCount(entity.Type()) < smallestMerge)
        manager->arrowsController->HideArrows(GameArrowType::merge, entity.Type(), this);
}

// Returns true for a tap on any goal, but for a double tap only if the goal asks for one. With
// arrowType double_tap, a single tap stops the goal arrow yet leaves the single arrow in place
// until the double tap.
bool GoalsController::OnMessage(const Message& message, GameEntity& entity) {
    const auto* goal = allGoals.Find(&entity);
    const bool isTap = message == EntityMessage::tap;
    if (!goal || (!isTap && message != EntityMessage::doubleTap)) return false;

    const bool wasAskedFor = (*goal)->arrowType == (isTap ? GameArrowType::tap : GameArrowType::double_tap);
    if (isTap) StopGoalArrow(entity);
    if (wasAskedFor) manager->arrowsController->HideSingleArrow(entity);
    return isTap || wasAskedFor;
}

// ---- Its arrow ----

void GoalsController::ShowArrows() {
    for (GameEntity* entity : startedGoals) ShowGoalArrow(*entity);
}

Routine GoalsController::ShowGoalArrowLater(Ref<GameEntity> entity) {
    co_await GameYield::WaitFor(Tuning().arrowDelay);
    if (entity) ShowGoalArrow(*entity);
}

void GoalsController::ShowGoalArrow(GameEntity& entity) {
    // Makes repeated calls harmless, and drops a delayed call whose goal was healed meanwhile.
    if (HasGoalArrow(entity) || !startedGoals.Contains(&entity)) return;
    GoalArrowFx* arrow = manager->Get<CustomFxController>()->Create<GoalArrowFx>();
    if (!arrow) return;
    // Recorded before Play, since StopGoalArrow does nothing for an entity without an entry.
    entitiesWithArrow[&entity] = arrow;
    arrow->SetLoc(allGoals[&entity]->arrowLoc);
    arrow->SetTime(Tuning().arrowDuration);
    arrow->OnComplete([this, &entity] { StopGoalArrow(entity); });
    arrow->Play(entity);
}

void GoalsController::StopGoalArrow(GameEntity& entity) {
    if (!HasGoalArrow(entity)) return;
    // The Ref is copied out because the next line drops the entry. With the entry gone first, a
    // completion callback during the removal would find nothing left to stop.
    const Ref<GoalArrowFx> arrow = entitiesWithArrow[&entity];
    entitiesWithArrow.Remove(&entity);
    if (arrow) manager->Get<CustomFxController>()->Remove(*arrow);
}

// ---- Its celebration ----

// Goals that wake together are celebrated one after the other. The thing may vanish during any of the waits.
Routine GoalsController::OnReachGoal(Ref<GameEntity> entity, App::GoalConfig goal) {
    const std::string id = entity->id;
    onReachGoalActions.push_back(id);
    // Leaves the queue on every way out, early returns included; an id left at the front would
    // block all those behind it.
    const ScopeExit leaveQueue([&] { std::erase(onReachGoalActions, id); });
    // With a and b queued, b waits here until a has left, and both wait until the world and this
    // controller are active.
    while (!GameStageController::IsWorldActive() || !IsActive() || onReachGoalActions.front() != id)
        co_await NextFrame();
    if (!IsThere(entity)) co_return;

    GameStageController::CurrentCamera()->Show(entity->GetCell());
    co_await Cheer(entity->Position());
    co_await GameYield::WaitFor(Tuning().narrativeDelay);
    if (!IsThere(entity)) co_return;

    if (!goal.narrativeLoc.empty())
        co_await AppManager::dialogManager->Ask<UI::NarrativeDialog>(
            {.messages = goal.narrativeLoc,
             .overridenSpeakerEntityType = NARRATIVE_DIALOG_KEEPER,
             .configSpeakerName = NARRATIVE_DIALOG_KEEPER_NAME},
            UI::Queued);
    // Cleared only after the narrative, so a celebration cut short before this point keeps its
    // mark.
    GameStageController::current->interactives->SetAwaitsCelebration(id, false);
    co_await GameYield::WaitFor(Tuning().tooltipDelay);
    if (IsThere(entity)) ShowNextAction(*entity, goal.arrowType);
}

Routine GoalsController::Cheer(Vector3 position) {
    // Shared with the callback, which may outlive this routine; a plain local would be gone by
    // then.
    const auto done = std::make_shared<bool>(false);
    manager->Get<GuideController>()->GuideKeeperToObject(
        {.position = position,
         .dragonsAmount = Tuning().keepersCount,
         .animationTriggers = {"Applause_1", "Applause_2", "Sault_1", "Sault_2"}},
        [done] { *done = true; });
    while (!*done) co_await NextFrame();
}

void GoalsController::ShowNextAction(GameEntity& entity, GameArrowType arrowType) {
    // Counts only healed entities: with 2 healed no merge arrows appear, with 3 they do.
    if (arrowType == GameArrowType::merge && layer->HealedEntitiesCount(entity.Type()) >= smallestMerge)
        manager->arrowsController->ShowArrows(entity.Type(), arrowType, this);
    if (arrowType != GameArrowType::tap) return;

    manager->arrowsController->ShowSingleArrow(entity, arrowType);
    // The player may want to keep a chest, a clock or a pile of money for later.
    if (manager->Get<EmptyStorageDestroyerController>()->HasItem(entity) ||
        manager->Get<AlarmClockController>()->HasItem(entity) || manager->Get<CurrencyController>()->HasItem(entity))
        StartRoutine(HideTapArrowLater(&entity));
}

// Started only for the kinds tested in ShowNextAction; other tap goals keep their arrow past this
// delay, and OnMessage hides it on the tap.
Routine GoalsController::HideTapArrowLater(Ref<GameEntity> entity) {
    co_await GameYield::WaitFor(Tuning().arrowHealedDuration);
    if (IsThere(entity)) manager->arrowsController->HideSingleArrow(*entity);
}

}  // namespace Game
