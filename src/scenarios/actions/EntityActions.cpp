/*
 * Carries out the scenario steps that touch things on the board, from splashes and effects to
 * merges, mist and healing. Steps returning a Routine are coroutines that can last over many
 * frames, while the void ones act at once. Execute is const, so whatever changes during a wait
 * lives in the coroutine's locals and goes with them. The two long waits, for a merge and for a
 * mist, race two routines with FirstOf: one for the player's deed, the other for the case that it
 * can no longer come.
 */
#include "scenarios/actions/EntityActions.h"

#include "engine/core/ScopeExit.h"
#include "game/actions/GameEvent.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/HealPowerController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/views/keepers/DragonTalkController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/MergePhantomAnimator.h"
#include "scenarios/actions/ContextActions.h"
#include "scenarios/actions/WaitingActions.h"

using namespace Game;

namespace App {
namespace {

// EnsureCanOpen runs at once and then about once a second for as long as the name finds a mist. A
// missing mist ends the loop before its first wait.
Routine KeepOpenable(std::string mistName, MistController* mists) {
    for (; mists->TryGetMist(mistName); co_await Seconds(1)) mists->EnsureCanOpen(mistName);
}

}  // namespace

GameEntity* FirstOfType(EntityType type, const GameScenarioContext& context) {
    return context.manager.contentLayer->TryFindGameEntity(EntityFilter(type, false));
}

Routine PlayEntitySplashAction::Execute(GameScenarioContext* context) const {
    const EntityFilter filter = EntityFilter::Create(entityFilter);
    std::vector<EntityAnimationAwaiter> splashes;
    for (GameEntity* entity : context->manager.contentLayer->GetEntities())
        if (entity->view && filter.CheckEntity(*entity) &&
            !context->manager.gameFieldController->IsEntityLocked(*entity))
            splashes.push_back(entity->view->PlaySplash());
    // With no splashes the test holds straight away, so a filter that matches nothing does not
    // stall the scenario.
    co_await AsSoonAs([&] { return std::ranges::all_of(splashes, &EntityAnimationAwaiter::HasStopped); });
}

void ShowFxOnEntityAction::Execute(GameScenarioContext* context) const {
    if (GameEntity* entity = FirstOfType(entityType, *context)) context->manager.fxController->ShowFx(fxType, *entity);
}

void EntitySpeakAction::Execute(GameScenarioContext* context) const {
    if (GameEntity* keeper = FirstOfType(entityType, *context))
        context->manager.Get<DragonTalkController>()->Speak(trigger, *keeper);
}

Routine RequireMergeAction::Execute(GameScenarioContext* context) const {
    constexpr float arrowsDelay = 0.5f;
    const Ref pointers = context->manager.arrowsController;
    if (arrows)
        pointers->ShowArrows({GameArrowType::merge3, EntityFilter(type, false), arrowsOnDryLand, arrowsDelay}, this);
    // Runs also when the coroutine is destroyed during a wait. ShowArrows and HideArrows must get
    // the same owner, here the address of the step.
    const ScopeExit hide([&] {
        if (pointers) pointers->HideArrows(this);
    });
    std::optional<MergePhantomAnimator> ghosts;
    if (phantom)
        ghosts.emplace(context->manager, type, OnGround(hardcodedCombinationCells), Cell(hardcodedCombinationRoot, 0));

    co_await FirstOf(Run(WaitFor(GameEvent::merge, type.ToString()), context), UntilMergeIsImpossible(type, context));
    if (GameTime::Pause()) co_await GameYield::Next();
}

Routine HealCellsAction::Execute(GameScenarioContext* context) const {
    for (const Cell cell : OnGround(cellsToHeal)) context->manager.healPowerController->ForceHealCell(cell);
    co_await NextFrame();
}

// If `event` is another one than the removal, the second routine still ends the step, within about
// a second after the mist is gone.
Routine LiftMistAction::Execute(GameScenarioContext* context) const {
    co_await FirstOf(Run(WaitFor(event, mistName), context), KeepOpenable(mistName, context->manager.mistController));
}

Routine LockKeyObjectAction::Execute(GameScenarioContext* context) const {
    context->manager.Get<TerritoryKeyController>()->SetLockKeyObject(territory, isLocked);
    co_await NextFrame();
}

void DoubleMergeContainerSpawnOverride::Execute(GameScenarioContext* context) const {
    if (removeRule) context->UnregisterOverrideDoubleMergeContainersSpawn();
    else context->RegisterOverrideDoubleMergeContainersSpawn(rule);
}

}  // namespace App
