/*
 * Lets rain clouds water plants, either where a drag ends or on a tap. Both ways go through
 * RainOn, which moves the cloud and starts Shower as a routine; Shower checks everything again
 * after its wait, shortens the growth through GrowToController and takes a charge. While a cloud
 * is dragged, TargetChangedEvent reports the plant it would hit, or null. A tap without a plant in
 * reach spends a charge on the drop formula instead. Clouds without charges are removed.
 */
#include "game/land/goods/RainController.h"

#include "game/core/EntityCreator.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/StageUtils.h"
#include "game/land/TerrainController.h"
#include "game/land/goods/GrowToController.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"

namespace Game {
namespace {

constexpr float secondsBeforeShower = 0.5f;

}  // namespace

WORLD_CONTROLLER(RainController)

void RainController::Prepare() { itemsLock.AddDependencies(manager->LocksAgainst(EntityUse::Water)); }

void RainController::Activate() {
    GameSystem::Activate();
    const auto forClouds = [this](void (RainController::*handle)(Rain&)) {
        return [this, handle](GameEntity& entity) {
            if (Rain* rain = entity.Get<Rain>()) (this->*handle)(*rain);
        };
    };
    DragController& drag = *manager->dragController;
    whileActive += drag.DragStartEvent.Subscribe(forClouds(&RainController::OnDragStart));
    whileActive += drag.DragUpdateEvent.Subscribe(forClouds(&RainController::OnDragUpdate));
    whileActive += drag.DragCompleteEvent.Subscribe(forClouds(&RainController::OnDragComplete));
    whileActive += drag.DragAbortEvent.Subscribe([this](GameEntity& entity) {
        if (entity.Get<Rain>()) TargetChangedEvent.Raise(nullptr);
    });
    // The merged cloud is created between these two events.
    whileActive += manager->mergeController->MergeBeforeRemoveEvent.Subscribe([this](const auto& merge) {
        // Two clouds of 3 charges with 1 and 2 left have rained 2 + 1 = 3 times.
        for (const GameEntity* cloud : merge.used)
            if (const Rain* rain = GetItem(*cloud)) rainedBeforeMerge += cloud->description.rainCharges - rain->charges;
    });
    whileActive += manager->mergeController->MergeEvent.Subscribe([this](auto&) { rainedBeforeMerge = 0; });
}

void RainController::UpdateProperties(Rain& rain, const EntityDescription& description) {
    rain.amount = description.rainAmount;
    rain.dropFormula = description.rainDropFormula ? &*description.rainDropFormula : nullptr;
}

void RainController::SetInitialState(Rain& rain, const EntityDescription& description) {
    // At least one charge remains where the type has any: with 3 rained and a type of 3 charges, 2
    // are missing and 1 is left. The remaining 1 passes to the next cloud of the same merge, and
    // MergeEvent clears what is still over.
    const int missing = std::min(rainedBeforeMerge, std::max(description.rainCharges - 1, 0));
    rainedBeforeMerge -= missing;
    rain.charges = description.rainCharges - missing;
}

// A cloud may have been saved during its last shower.
void RainController::OnItemAdded(Rain& rain) { StartRoutine(RemoveNextFrameIfEmpty(rain.entity)); }

Routine RainController::RemoveNextFrameIfEmpty(Ref<GameEntity> cloud) {
    // Waits a frame so that the cloud is not removed in the middle of being added.
    co_await NextFrame();
    if (cloud) RemoveIfEmpty(*cloud);
}

void RainController::RemoveIfEmpty(GameEntity& cloud) const {
    if (const Rain* rain = GetItem(cloud); rain && rain->charges < 1) cloud.RemoveWithAnimation();
}

void RainController::OnDragStart(Rain& rain) {
    // Stops a shower that has not begun, so picking up the cloud cancels it without using a
    // charge.
    StopRoutine(std::exchange(rain.routine, {}));
    Aim(rain);
}

void RainController::OnDragUpdate(Rain& rain) {
    if (AimedCell(*rain.entity) != rain.lastHighlightCell) Aim(rain);
}

void RainController::OnDragComplete(Rain& rain) {
    TargetChangedEvent.Raise(nullptr);
    if (RainOn(AimedCell(*rain.entity), rain) || itemsLock.IsLocked(*rain.entity)) return;
    // No plant was hit: if the cloud covers something on locked terrain, the player sees its heal
    // progress instead.
    const auto asleep = CoveredCell(*rain.entity, [this](Cell cell) {
        return manager->Get<TerrainController>()->IsLocked(cell) && !fieldController->GetEntities(cell).empty();
    });
    if (asleep) manager->Get<TerrainController>()->ShowHealProgressBar(*asleep);
}

void RainController::Aim(Rain& rain) {
    rain.lastHighlightCell = AimedCell(*rain.entity);
    TargetChangedEvent.Raise(FindTarget(rain.lastHighlightCell));
}

Cell RainController::AimedCell(const GameEntity& cloud) const {
    // Falls back to the cloud's own cell, so callers still have to ask FindTarget.
    return CoveredCell(cloud, [this](Cell cell) { return FindTarget(cell); }).value_or(cloud.GetCell());
}

// The cell under the cloud, or else one that the cloud covers on the screen: people put the cloud onto the plant, and
// not its shadow.
template <class Condition>
std::optional<Cell> RainController::CoveredCell(const GameEntity& cloud, Condition isMeant) const {
    if (isMeant(cloud.GetCell())) return cloud.GetCell();
    const IsometricWorld& space = *manager->isometricWorld;
    const Vector3 shadow = space.GridToGlobal(cloud.isometric->GroundedPosition());
    // Goes from the cloud down towards its shadow: an altitude of 1 tries 1, 0.7, 0.4 and 0.1. The
    // cell below was tested above, and the first hit wins.
    for (float height = cloud.isometric->Altitude(); height > 0; height -= 0.3f)
        if (const Cell covered = CellAt(space.GlobalToGrid(shadow + Vector3(0, height, 0))); isMeant(covered))
            return covered;
    return {};
}

// People tap a cloud to see what it does. In the garden, where clouds are rare, it then finds a plant close by.
Cell RainController::CellNear(const GameEntity& cloud) const {
    constexpr float reach = 4;
    const Cell aimed = AimedCell(cloud);
    if (FindTarget(aimed) || !StageUtils::IsGarden()) return aimed;
    const Cells near = manager->terrainLayer->CellsEnumerator(aimed, 1, [&](const CellTerrainModel& ground) {
        return glm::distance(Vector3(ground.position), Vector3(aimed)) <= reach && FindTarget(ground.position);
    });
    // Without a plant nearby, RainOn fails on the aimed cell, and OnMessage goes on to the drops.
    return near.empty() ? aimed : near.front();
}

// The cloud drifts over the plant first.
bool RainController::RainOn(Cell aimed, Rain& rain) {
    GameEntity& cloud = *rain.entity;
    if (!FindTarget(aimed)) return false;
    if (const TweenConfig& drift = AnimationsConfig::Current().snapToGrid; cloud.view)
        cloud.view->MoveTo({aimed.x, aimed.y, cloud.isometric->Altitude()}, drift.duration, drift.ease);
    else cloud.isometric->SetCell(aimed);
    // A second tap restarts the wait instead of adding another shower, as long as the first has
    // not begun.
    StopRoutine(rain.routine);
    rain.routine = StartRoutine(Shower(&cloud));
    return true;
}

GameEntity* RainController::FindTarget(Cell cell) const {
    for (GameEntity* entity : fieldController->In(cell))
        if (entity->description.rainApplicable && !itemsLock.IsLocked(*entity)) return entity;
    return nullptr;
}

Routine RainController::Shower(Ref<GameEntity> cloud) {
    co_await GameYield::WaitFor(secondsBeforeShower);
    // Cloud, plant and locks may have changed during the wait, so the target found by RainOn is
    // not relied on.
    Rain* rain = cloud ? GetItem(*cloud) : nullptr;
    if (!rain) co_return;
    // From here on a drag must no longer stop the routine, or the busy marks set below would stay.
    rain->routine = {};
    const Ref<GameEntity> plant = FindTarget(cloud->GetCell());
    if (!plant || itemsLock.IsLocked(*cloud) || rain->charges < 1) co_return;
    // Fails for something rainApplicable that does not grow; the charge is then kept.
    if (!manager->Get<GrowToController>()->ApplyRain(*plant, rain->amount)) co_return;

    --rain->charges;
    MakeBusy(*cloud);
    MakeBusy(*plant);
    ShowerEvent.Raise(*cloud, *plant);
    if (cloud->view) co_await GameYield::WaitFor(AnimationsConfig::Current().rainAnimationConfig.rainAnimationDuration);
    if (plant) MakeFree(*plant);
    // An empty cloud is removed while it is still busy, so that it cannot be used in between. It
    // may be gone afterwards, hence the second check.
    if (cloud) RemoveIfEmpty(*cloud);
    if (cloud) MakeFree(*cloud);
}

bool RainController::OnMessage(const Message& message, GameEntity& entity) {
    Rain* rain = message == EntityMessage::click ? GetItem(entity) : nullptr;
    if (!rain || rain->charges < 1) return false;
    // On this path Shower takes the charge later, so it must not be taken here as well.
    if (RainOn(CellNear(entity), *rain)) return true;
    if (rain->dropFormula)
        EntityCreator{.position = entity.GetCell(), .useOrbForLefts = true}.Spawn(rain->dropFormula->GenerateResult());
    // The charge is spent even if the type has no drop formula.
    --rain->charges;
    RainAppliedEvent.Raise(entity);
    RemoveIfEmpty(entity);
    return true;
}

}  // namespace Game
