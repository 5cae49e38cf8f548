/*
 * Puts keepers to work and on stage for a scenario, and coaches the player through two lessons of
 * harvesting, merging and healing. The lessons look at the board in each frame, choose one
 * ArrowTask by priority and hand it to Advice, which changes the arrows only when the choice
 * changes. The stage steps share a keeper by its id: ChooseRandomKeeperAction runs first and
 * stores it under a key, and later steps read it through SavedEntity. The drop cell and the camera
 * lock are bound to locals that undo them when the coroutine ends, whereas the white list of
 * controllers is set back by hand.
 */
#include "scenarios/actions/KeeperActions.h"

#include "engine/core/Random.h"
#include "engine/core/ScopeExit.h"
#include "engine/data/StableSort.h"
#include "game/actions/GameConditionTracker.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/jobs/CarrierController.h"
#include "game/keepers/jobs/EngineeringController.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/HealPowerController.h"
#include "game/land/MistController.h"
#include "game/merge/MergeController.h"
#include "game/touch/UserInteractionController.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/keepers/LookAtUserController.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/actions/CameraActions.h"
#include "scenarios/actions/EntityActions.h"
#include "scenarios/actions/WaitingActions.h"

using namespace Game;

namespace App {
namespace {

// The arrows of a lesson that changes its advice as the board changes.
class Advice {
public:
    // Hides what an earlier step may have left. `shown` starts at null, so a first Show without a
    // task would return early and leave the old arrows standing.
    explicit Advice(GameScenarioContext& context) : context(context) { Hide(); }

    // Without a task the arrows are hidden. A keeper may say a word about them.
    void Show(const ArrowTask* wanted, const Orvalib::LocalizationKey& message = {}) {
        // Tasks are told apart by address, not by content. A caller may therefore call this in
        // each frame without restarting the arrows, but its tasks must stay where they are while
        // the Advice is in use, and a new message for the same task is not shown.
        if (std::exchange(shown, wanted) == wanted) return;
        Hide();
        if (!wanted) return;
        context.ShowArrows(*wanted);
        if (!message.id.empty()) context.ShowBubble(EntityFilter::Keepers(), message);
    }

    // Leaves `shown` as it is: after a call from outside, Show with the same task returns early.
    // Such a call belongs after the last Show.
    void Hide() const {
        context.HideArrows();
        context.HideBubble();
    }

private:
    GameScenarioContext& context;
    const ArrowTask* shown = nullptr;
};

// The caller must keep the result in a local, as the drop cell is reset when that is destroyed,
// also if the routine is dropped during a wait.
auto ResetDropCellAtExit(const GameManager& world) {
    return ScopeExit([carriers = Ref(world.Get<CarrierController>())] {
        if (carriers) carriers->dropCell.reset();
    });
}

// Takes one that has no work if it can, and else calls one away from its job.
GameEntity* TakeHarvester(const GameManager& world) {
    const HarvestController& harvests = *world.harvestController;
    const auto isAwake = [&](const GameEntity& keeper) { return world.staminaController->HasSomeEnergy(keeper); };
    Entities keepers = harvests.GetAvailableWorkers(isAwake, true);
    // False sorts before true, so keepers without work come first, and the stable sort keeps the
    // given order within both groups. With A busy and B and C idle the order becomes B, C, A.
    StableSortBy(keepers, [&](const GameEntity* keeper) { return !harvests.IsAvailableWorker(*keeper); });
    for (GameEntity* keeper : keepers) {
        world.Get<UserInteractionController>()->CallAway(*keeper);
        // Asked again after the call, because the keeper may still not be available. Then the next
        // one is tried.
        if (harvests.IsAvailableWorker(*keeper)) return keeper;
    }
    return nullptr;
}

// Settles on the first cell that holds a target for this keeper. If the task cannot start there,
// the result is false and no further cell is tried.
bool SendToHarvest(GameEntity& keeper, Cell near, const GameManager& world) {
    for (const Cell cell : world.terrainLayer->CellsEnumerator(near))
        if (const IJobTarget* target =
                world.Get<UserInteractionController>()->FindTargetInCell(cell, *world.harvestController, keeper))
            return world.harvestController->TryStartTask(keeper, *target->entity, JobTrigger::scenario);
    return false;
}

// From the end of a harvest until its dew lies on the board.
bool IsAnyKeeperCarrying(const GameManager& world) {
    return world.Get<CarrierController>()->Find([](const Carrier& carrier) { return !carrier.storage->IsEmpty(); });
}

// Goods pass from the harvest controller to the carriers, so both are asked. Looking at harvests
// alone would miss dew that is still on its way.
bool IsAnyKeeperWorking(const GameManager& world) {
    return world.harvestController->NumBusyItems() > 0 || IsAnyKeeperCarrying(world);
}

bool CanAnyBeHarvested(EntityType type, const GameManager& world) {
    return std::ranges::any_of(world.contentLayer->GetEntities(type),
                               [&](const GameEntity* plant) { return CanBeHarvested(*plant, world); });
}

// False when no such thing lies on dry land outside the mist.
bool Wake(EntityType type, const GameManager& world) {
    bool found = false;
    for (const GameEntity* thing : world.contentLayer->GetEntities(type)) {
        const Cell cell = thing->GetCell();
        // A cell that is not locked needs no healing, and one under mist stays as it is. Neither
        // counts as found, while the loop goes on to heal the other dry cells.
        if (!world.terrainLayer->IsLocked(cell) || world.mistController->IsMisted(cell)) continue;
        world.healPowerController->ForceHealCell(cell);
        found = true;
    }
    return found;
}

// Level 0 is the start of the chain. The member must belong to a chain, since the result is used
// without a test.
EntityType FirstOfChain(EntityType member) { return EntityFactory::Current().GetChainOf(member)->GetTypeByLevel(0); }

// Picks one of two strips at random. With a view whose top is 10, the keeper lands at y 8 with x
// between 0 and 7, or at y -13 with x between -7 and 0.
void PlaceAtScreenEdge(GameEntity& keeper, const Rect& view) {
    Random& random = Random::Global();
    const float top = view.max.y;
    if (random.Range(0, 2) == 0) keeper.SetPosition({random.Range(0, 7), top - 2, 0});
    else keeper.SetPosition({random.Range(-7, 0), -3 - top, 0});
}

Routine BringOnStage(Ref<GameEntity> keeper, std::optional<Vector3> place, GameScenarioContext* context) {
    const CameraController& camera = context->Camera();
    const Rect view = camera.GetWorldSpaceBounds();
    const bool inside = view.Contains(Vector2(context->manager.isometricWorld->GridToGlobal(keeper->Position())));
    // A keeper in view with no place to go to needs no walk, and a resting one is left where it
    // is. Both cases leave before anything is locked.
    if ((inside && !place) || context->manager.restController->IsInRestPlace(*keeper)) co_return;

    // The camera stays locked until `lock` is destroyed with the routine. The white list set next
    // has no such guard: MoveKeeperAction opens it again after the walk.
    const Contribution lock = context->manager.gameScenarioController->GetFlag(WorldFlag::CameraLock).Hold(true, &view);
    context->SetControllersWhiteList(GameControllerId::None);
    // Held as if it were guided. One that was on its way home would else be drawn both ways, and never arrive.
    const Ref guide = context->manager.Get<GuideController>();
    guide->MakeBusy(*keeper);
    const ScopeExit release([guide, keeper] {
        if (guide && keeper) guide->MakeFree(*keeper);
    });
    if (!inside) PlaceAtScreenEdge(*keeper, view);
    // Without a saved place the goal is the spot under the camera, read once before the walk
    // begins.
    co_await EntityYield::Move(keeper, place.value_or(camera.GetIsometricPositionUnderCamera()), 1, false);
}

}  // namespace

// ---- Work ----

Routine ForceHarvestAction::Execute(GameScenarioContext* context) const {
    GameManager& world = context->manager;
    if (!message.id.empty()) context->ShowBubble(EntityFilter::Keepers(), message);
    co_await Run(LockedWait(2), context);

    // The scenario's own list, which is saved, stays as it is: after a kill the step begins anew.
    const GameControllerId whiteList = context->state.controllersWhiteList;
    // During the step free behaviour is taken out of the list and harvesting is put in, whatever
    // the list said of them. A list of just these two thus becomes Harvest alone.
    context->SetPassingWhiteList((whiteList & ~GameControllerId::FreeBehaviour) | GameControllerId::Harvest);
    const ScopeExit reset = ResetDropCellAtExit(world);
    world.Get<CarrierController>()->dropCell = Cell(dropCell, 0);

    // After a restart the keeper may be carrying its goods already.
    const Ref keeper = world.Get<CarrierController>()->NumBusyItems() == 0 ? TakeHarvester(world) : nullptr;
    // Without a keeper to take, or a target for it, no harvest starts, and the step goes on to the
    // wait for carriers instead of failing.
    if (keeper && SendToHarvest(*keeper, Cell(harvestCell, 0), world)) {
        if (CameraFollow) {
            context->Camera().ZoomTo(5);
            context->Camera().Follow(keeper->Object(), FollowBehaviour::active, {0, 2, 0});
        }
        // The keeper is tested first, as it may vanish during the wait.
        co_await Until([&] { return !keeper || !world.harvestController->HasTask(*keeper); });
        // Lets a game step pass between the end of the harvest and the first look at the carriers.
        // The loop below ends at once when none of them is busy.
        co_await GameYield::Next();
    }
    context->HideBubble();
    // `hasAsked` is set only when the board is found full, so the request appears once, even if
    // the board gets room and fills up again.
    for (bool hasAsked = false; world.Get<CarrierController>()->NumBusyItems() > 0; co_await NextFrame())
        if (!world.gameFieldController->HasEmptyCells() && !std::exchange(hasAsked, true))
            context->ShowBubble(EntityFilter::Keepers(), "loading_tooltip_7");  // how to make room
    context->HideBubble();

    context->SetControllersWhiteList(whiteList);
    if (CameraFollow) context->Camera().StopFollowing();
}

Routine ForceHealGetHealPlantAction::Execute(GameScenarioContext* context) const {
    const GameManager& world = context->manager;
    Cells sprouts;
    for (const GameEntity* entity : world.contentLayer->GetEntities(plant)) sprouts.push_back(entity->GetCell());
    context->SetHealPriorityTarget(sprouts);

    // The last number is the goal: two plants end the lesson, three small items call for a merge,
    // and one heal item calls for a tap.
    GameConditionTracker plants({GameEvent::collect, plant.ToString(), 2});
    GameConditionTracker smallItems({GameEvent::collect, smallItem.ToString(), 3});
    GameConditionTracker healItems({GameEvent::collect, healItem.ToString(), 1});
    for (GameConditionTracker* tracker : {&plants, &smallItems, &healItems}) tracker->Start();

    constexpr float delay = 1.5f;
    const ArrowTask merge{GameArrowType::merge3, EntityFilter(smallItem, false), false, delay};
    const ArrowTask tap{GameArrowType::tap, EntityFilter(healItem, false), false, delay};
    const ArrowTask harvest{GameArrowType::double_tap, EntityFilter::Create(harvestableFilter), false, delay};
    // Tested from the latest stage back to the first, so with three small items and one heal item
    // collected the arrow asks for the tap, not the merge. No arrow is wanted while healing power
    // is active, nor while a keeper works and neither goal is reached.
    const auto wanted = [&]() -> const ArrowTask* {
        if (world.healPowerController->HasActivePower()) return nullptr;
        if (healItems.IsComplete()) return &tap;
        if (smallItems.IsComplete()) return &merge;
        return IsAnyKeeperWorking(world) ? nullptr : &harvest;
    };

    Advice advice(*context);
    // The player has three seconds of real time before the first arrow. After that the choice is
    // made anew in each frame.
    for (const RealMoment start = clocks.real; !plants.IsComplete(); co_await NextFrame())
        if (clocks.real - start > 3) advice.Show(wanted());
    context->ClearHealPriorityTarget();
    context->HideArrows();
    co_await Run(LookAtEntitiesAction{plant, {.zoom = 4, .duration = 2}, true}, context);
}

Routine HarvestToGetDragonAction::Execute(GameScenarioContext* context) const {
    const GameManager& world = context->manager;
    const GameContentLayer& layer = *world.contentLayer;
    const EntityType egg = FirstOfChain(dragonType), smallItem = FirstOfChain(healItem);
    const ArrowTask hatch{GameArrowType::merge3, EntityFilter(egg, false)};
    const ArrowTask hatchOnDryLand{GameArrowType::merge3, EntityFilter(egg, false), true};
    const ArrowTask tap{GameArrowType::tap, EntityFilter(healItem, false)};
    const ArrowTask merge{GameArrowType::merge3, EntityFilter(smallItem, false)};
    // `harvestMore` has the content of `harvest` but its own address. Advice and `words` go by
    // address, so passing from one to the other brings the new text although the arrows are alike.
    const ArrowTask harvest{GameArrowType::double_tap, EntityFilter(harvestableType, false)}, harvestMore = harvest;
    const auto words = [&](const ArrowTask* task) {
        if (task == &harvest) return message;
        if (task == &harvestMore) return messageForMore;
        return task == &merge ? messageForMerge : Orvalib::LocalizationKey();
    };

    // What is closest to new healing wins. One healed heal item asks for a tap, and otherwise
    // three small ones for a merge. With one or two small ones a free keeper gives `harvestMore`,
    // with none `harvest`.
    const auto wanted = [&]() -> const ArrowTask* {
        if (layer.HealedEntitiesCount(healItem) > 0) return &tap;
        if (layer.HealedEntitiesCount(smallItem) > 2) return &merge;
        if (IsAnyKeeperCarrying(world)) return nullptr;  // what was asked for is on its way
        // Tells a pause from a dead end. It becomes true when something can be harvested and an
        // awake keeper has energy but is not free just now. With nothing to harvest it stays
        // false, however rested the keepers are.
        bool anyHasStamina = false;
        const bool bears = CanAnyBeHarvested(harvestableType, world);
        for (const GameEntity* keeper : world.staminaController->GetAwakeKeepers()) {
            if (bears && world.harvestController->IsAvailableWorker(*keeper) &&
                !world.Get<UserInteractionController>()->IsEntityBusy(*keeper))
                return layer.HealedEntitiesCount(smallItem) > 0 ? &harvestMore : &harvest;
            anyHasStamina |= bears && world.staminaController->HasSomeEnergy(*keeper);
        }
        // There is no bed yet, so no more dew will come. An egg that is awake can still be dropped on the dry ones.
        return anyHasStamina || IsAnyKeeperWorking(world) ? nullptr : &hatchOnDryLand;
    };

    const ScopeExit reset = ResetDropCellAtExit(world);
    Advice advice(*context);
    for (GameMoment quietUntil = clocks.game; !layer.HasEntities(dragonType); co_await NextFrame()) {
        // Set again in each frame, so a reset made elsewhere during the lesson does not last.
        world.Get<CarrierController>()->dropCell = Cell(dropCell, 0);
        // The deadline moves along while healing power is active. If the power runs out at second
        // 20, other advice than `hatch` returns at about second 21.
        if (world.healPowerController->HasActivePower()) quietUntil = clocks.game + 1;
        const ArrowTask* best = clocks.game < quietUntil ? nullptr : wanted();
        // Three healed eggs are enough for the merge, so this overrides both the quiet time and
        // the other advice.
        if (layer.HealedEntitiesCount(egg) > 2) best = &hatch;
        // Tables that give too little dew leave the last eggs asleep, or do not even have them.
        if (best == &hatchOnDryLand && !CanStillMerge(egg, world) && !Wake(egg, world)) break;
        advice.Show(best, words(best));
    }
    advice.Hide();
}

// When `toRemove` is set, the limit held by the step is ignored.
void HarvestLimitSetAction::Execute(GameScenarioContext* context) const {
    if (toRemove) context->RemoveHarvestLimitation();
    else context->SetHarvestLimitation(limit);
}

Routine GuideAction::Execute(GameScenarioContext* context) const {
    const GameEntity* target = FirstOfType(targetEntity, *context);
    if (!target) co_return;
    // A copy, because the step itself is const and the position comes from the board. It is where
    // the target stands at this moment.
    GuidanceScenario order = scenario;
    order.position = target->Position();
    // Shared with the callback, because without `waitForEnd` this routine is over before the
    // guidance ends, and a plain local would be gone by then.
    const auto done = std::make_shared<bool>(false);
    context->manager.Get<GuideController>()->GuideKeeperToObject(order, [done] { *done = true; });
    if (waitForEnd) co_await AsSoonAs([&] { return *done; });
}

void ForceFreeBehaviourTaskAction::Execute(GameScenarioContext* context) const {
    if (const GameEntity* keeper = context->manager.contentLayer->TryFindGameEntity(EntityFilter::Create(entityFilter)))
        context->manager.Get<FreeBehaviourController>()->ForceDoSomething(*keeper);
}

// ---- On stage ----

GameEntity* SavedEntity(std::string_view key, const GameScenarioContext& context) {
    // Only the id is kept between steps, so the entity is looked up anew each time and no step
    // holds a pointer across a save.
    const std::string* id = context.state.contentHolder.savedEntitiesMap.Find(key);
    return id ? context.manager.contentLayer->GetEntity(*id) : nullptr;
}

Routine ChooseRandomKeeperAction::Execute(GameScenarioContext* context) const {
    const GameManager& world = context->manager;
    const StaminaController& keepers = *world.staminaController;
    const auto isWorking = [&](const GameEntity& keeper) {
        return world.harvestController->IsEntityBusy(keeper) ||
               world.Get<EngineeringController>()->IsEntityBusy(keeper);
    };
    // Two lists for two tries: the first choice passes over keepers that merge or work, the second
    // only over those that merge.
    Entities merging, mergingOrWorking;
    for (GameEntity* keeper : keepers.GetAwakeKeepers()) {
        const bool merges = world.mergeController->IsEntityBusy(*keeper);
        if (merges) merging.push_back(keeper);
        if (merges || isWorking(*keeper)) mergingOrWorking.push_back(keeper);
    }

    const bool anyAwake = keepers.AwakenCount() > 0;
    // If each awake keeper is at work, this try finds none and the next one takes a working
    // keeper, which is then waited for. A sleeper is taken only when nobody is awake.
    Ref<GameEntity> keeper =
        anyAwake ? keepers.TryGetRandomAwakeKeeper(mergingOrWorking) : keepers.TryGetRandomKeeper();
    if (!keeper) keeper = keepers.TryGetRandomAwakeKeeper(merging);
    if (!keeper)
        throw std::runtime_error(anyAwake ? "There were no appropriate keepers" : "Player didn't have any keepers");

    // Copied before the wait, as the keeper may be gone after it. The id is stored even then, and
    // SavedEntity gives null to the later steps.
    const std::string id = keeper->id;
    if (anyAwake) {
        // A keeper that is not yet harvesting loses its task, while one in the middle of a harvest
        // may finish it, and the wait below lasts that long.
        if (!world.harvestController->IsEntityHarvesting(*keeper)) world.harvestController->AbortTask(*keeper, "");
        co_await AsSoonAs([&] { return !keeper || !isWorking(*keeper); });
        // `isWorking` does not ask the carriers, so a keeper that passes the wait may still have
        // goods to carry. That job is stopped here.
        if (keeper && !keeper->destroyed) world.Get<CarrierController>()->StopTask(*keeper);
    }
    context->state.contentHolder.savedEntitiesMap[savedKeeperKey] = id;
}

Routine MoveKeeperAction::Execute(GameScenarioContext* context) const {
    auto& positions = context->state.contentHolder.savedObjectsPositionsMap;
    if (GameEntity* keeper = SavedEntity(savedKeeperKey, *context)) {
        // The place is copied before the walk, and its entry is removed only afterwards, so a step
        // that begins anew after a restart still finds it.
        const Vector3* place = positions.Find(savedPositionKey);
        co_await BringOnStage(keeper, place ? std::optional(*place) : std::nullopt, context);
        positions.Remove(savedPositionKey);
    } else {
        LogInfo("there was no saved keeper with {} key, action is skipping", savedKeeperKey);
    }
    // Also without a keeper: the lock may have come back with a save from the middle of the walk.
    context->SetControllersWhiteList(GameControllerId::Any);
}

Routine SetDragonLookAtCameraAction::Execute(GameScenarioContext* context) const {
    // The keeper, its view or the DragonLook on it may be missing. Then nothing is set, and the
    // step just lets a frame pass.
    const GameEntity* keeper = SavedEntity(savedKeeperKey, *context);
    const GameEntityView* view = keeper && keeper->view ? keeper->view->View() : nullptr;
    if (DragonLook* look = view ? view->GetExtender<DragonLook>() : nullptr) look->lookInCamera = shouldLookAtCamera;
    co_await NextFrame();
}

void ForceLookInCamAction::Execute(GameScenarioContext* context) const {
    if (const GameEntity* keeper = context->manager.contentLayer->TryFindGameEntity(EntityFilter::Create(entityFilter)))
        context->manager.Get<LookAtUserController>()->ForceLook(*keeper, overridedTime);
}

Routine DragonAnimationTriggerAction::Execute(GameScenarioContext* context) const {
    const GameEntity* keeper = FirstOfType(entityType, *context);
    // The trigger is tested before it is pulled, so that the wait below does not begin for an
    // animation the keeper does not have.
    if (!keeper || !keeper->view || !keeper->view->Animator().HasTrigger(trigger)) co_return;
    IGameEntityAnimator& animator = keeper->view->Animator();
    animator.Trigger(trigger);
    if (waitForAnimationEnd) co_await animator.WaitForNextAnimationEnd();
}

}  // namespace App
