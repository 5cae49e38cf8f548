/*
 * Sends the nearest free keepers to a place and tells the caller once when the last of them is
 * done. All keepers of one call share an Order, whose `awaited` counts those still under way. Each
 * runs its own Guide routine, and Release is the one exit for all of them, whether they have
 * acted, were locked by something else, were removed or the controller is deactivated. The last
 * Release runs the callback.
 */
#include "game/keepers/jobs/GuideController.h"

#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "engine/data/StableSort.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/GameTools.h"
#include "game/keepers/WingsController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/touch/UserInteractionController.h"

namespace Game {

WORLD_CONTROLLER(GuideController)

void GuideController::Prepare() {
    // These locks decide who can be chosen. The interrupting ones below decide who is called off
    // once under way, and they may differ.
    dependencies.AddDependencies(manager->LocksAgainst(EntityUse::Guide));
    interruptingDependencies.AddDependencies(manager->LocksAgainst(EntityUse::StayGuide));
}

void GuideController::Activate() {
    BaseGameController::Activate();
    whileActive += interruptingDependencies.OnLocked.Subscribe(
        [this](GameEntity& keeper, IEntityLock&) { Release(keeper, false); });
    whileActive += layer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) { Release(entity, false); });
}

void GuideController::Deactivate() {
    for (GameEntity* keeper : GetLockedEntities()) Release(*keeper, false);
    BaseGameController::Deactivate();
}

// Pending callbacks are dropped, because their callers end with the world too.
void GuideController::Dispose() {
    BaseGameController::Dispose();
    guided.Clear();
}

Entities GuideController::ChooseKeepers(const GuidanceScenario& scenario) const {
    Entities keepers;
    manager->harvestController->ForEach([&](const Harvester& harvester) {
        if (!dependencies.IsLocked(*harvester.entity)) keepers.push_back(harvester.entity);
    });
    if (keepers.empty()) LogInfo("No available keeper for guidance");
    StableSortBy(keepers, [&scenario](const GameEntity* keeper) {
        return glm::distance(Vector2(keeper->Position()), Vector2(scenario.position));
    });
    // Asking for 3 with 2 free keepers gives 2, and a negative amount gives none.
    keepers.resize(std::clamp(scenario.dragonsAmount, 0, static_cast<int>(keepers.size())));
    return keepers;
}

void GuideController::GuideKeeperToObject(const GuidanceScenario& scenario, std::function<void()> callback) {
    const bool enabled = App::AppManager::features->IsFeatureEnabled(App::Features::Accents);
    const Entities keepers = enabled ? ChooseKeepers(scenario) : Entities();
    if (keepers.empty()) {
        if (callback) callback();
        return;
    }

    // The count is complete before any routine starts, so a keeper that ends at once cannot bring
    // it to 0 while others are still to be sent.
    const auto order = std::make_shared<Order>(scenario, std::move(callback), static_cast<int>(keepers.size()));
    for (GameEntity* keeper : keepers) {
        guided[keeper].order = order;
        MakeBusy(*keeper);
        const RoutineRef routine = StartRoutine(Guide(keeper, order));
        // Without a flight, Guide can run through to Release inside StartRoutine. The entry is
        // gone then, and writing through `guided[keeper]` would bring it back.
        if (Guided* stillGuided = guided.Find(keeper)) stillGuided->routine = routine;
    }
}

Routine GuideController::Guide(Ref<GameEntity> keeper, std::shared_ptr<Order> order) {
    const GuidanceScenario& scenario = order->scenario;
    if (scenario.guidanceType == GuidanceType::FlyThenAct) {
        const float speed =
            manager->Get<WingsController>()->GetBaseSpeed(*keeper) * UserInteractionController::speedMultiplier;
        co_await EntityYield::Move(keeper, GameTools::RandomPositionAround(scenario.position, 1, 1), speed, true);
        if (keeper->view) keeper->view->LookAt(scenario.position);
    }
    ActEvent.Raise(*keeper, scenario);
    // Comes last, because Release may stop this very routine.
    Release(*keeper, true);
}

void GuideController::Release(GameEntity& keeper, bool hasActed) {
    const Guided* found = guided.Find(&keeper);
    if (!found) return;
    // Copied, since Remove destroys the entry that `found` points to. With the entry gone first, a
    // second Release of the same keeper, from a lock or its removal, does nothing and the count
    // drops only once.
    const auto [order, routine] = *found;
    guided.Remove(&keeper);
    StopRoutine(routine);
    MakeFree(keeper);
    if (--order->awaited > 0 || !order->callback) return;
    // Only the last keeper decides on the pause: if it was interrupted, the callback runs at once,
    // even if others have acted.
    if (hasActed) StartRoutine(CallAfterPause(order));
    else order->callback();
}

// Holds the order by value, as the entries in `guided` that shared it are gone by now.
Routine GuideController::CallAfterPause(std::shared_ptr<Order> order) {
    co_await GameYield::WaitFor(order->scenario.endPause);
    order->callback();
}

}  // namespace Game
