#include "game/touch/DragController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/GameTime.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Renderer.h"
#include "framework/collections/ListExtender.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/components/LandComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/StageUtils.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"
#include "game/touch/UserInteractionController.h"

using App::GameTime;

namespace Game {
namespace {

constexpr float glideTime = 0.5f;

std::optional<Cell> FindCell(const GameEntity& entity, Cell root, const auto& wanted) {
    for (const Cell cell : LayerInteractionController::GetArea(root, entity))
        if (wanted(cell)) return cell;
    return std::nullopt;
}

// What flies stays where the finger lets go of it.
bool IsSeen(const GameEntity& entity) {
    const auto isSeen = [](Cell cell) { return CameraController::Sees(cell); };
    return !entity.IsOnGround() || FindCell(entity, entity.Destination(), isSeen);
}

// The lock over a gate hangs far above its cell, so the key may be laid anywhere on their picture.
const GameEntity* FindGate(const GameContentLayer& layer, EntityType key, Vector3 finger) {
    const Vector2 place = IsometricWorld::current->GridToGlobal(finger);
    for (const Gate* gate : layer.GetItems<Gate>([key](const Gate& each) { return each.keyEntityType == key; }))
        if (const auto picture = BoundsOfTree(gate->entity->Object()); picture && picture->Contains(place))
            return gate->entity;
    return nullptr;
}

// Levels fit the screen, and so does a garden that is seen from afar. A lesson may hold the camera. Who does not yet
// know how to drag the land means the thing, as the lessons show it.
bool CanScroll() {
    constexpr float leastWay = 2;  // less is no more than a twitch
    const CameraController* camera = StageUtils::CurrentCamera();
    if (!camera || camera->IsLocked() || !CameraController::PlayerKnowsHowToDrag()) return false;
    const Vector2 way = camera->GetSoftBounds().Size() - camera->GetWorldSpaceBounds().Size();
    return std::max(way.x, way.y) > leastWay &&
           HasFlag(GameLevelType::Garden | GameLevelType::EventLocation, StageUtils::CurrentLevelType());
}

void LogMovement(const GameEntity& entity, Cell from, MoveType type) {
    App::PVAnalyticsEvent(App::AEvent::move,
                          {{"item", entity}, {"position", entity.GetCell()}, {"oldPosition", from}, {"type", type}})
        .Send();
}

}  // namespace

WORLD_CONTROLLER(DragController, dragController)

void DragController::Prepare() {
    itemsLock.AddDependencies(manager->LocksAgainst(EntityUse::Drag));
    itemsLock.AddDependency(ExternalDependencies());
}

void DragController::Activate() {
    GameSystem::Activate();
    ListenToFinger();
    whileActive +=
        manager->selectionController->OnPointSelected.Subscribe([this](Vector3 point) { OnPointSelected(point); });
    // On a full board the dragged entity can be packed into an orb to free its cell. That ends the drag.
    whileActive += manager->storehouseController->OnLocked.Subscribe([this](GameEntity& entity, IEntityLock&) {
        if (Target() == &entity) DragAbort();
    });
}

// Earlier versions let the mouse carry clouds and bubbles out of the window, and of the world.
void DragController::OnFirstUpdate() {
    ForEach([](Draggable& item) {
        IsometricTransform& place = *item.entity->isometric;
        if (!item.entity->IsOnGround())
            place.SetGroundedPosition(CameraController::IntoReach(place.GroundedPosition()));
    });
}

void DragController::ListenToFinger() {
    TouchInput& input = TouchInput::Current();
    whileActive += input.DragStartEvent.Subscribe([this, &input](Vector2 point, bool) {
        const PickController& pick = *manager->Get<PickController>();
        GameEntity* grasped = pick.Grasped();
        // Who follows the hand that pulls the land takes up nothing that lies there.
        if (pick.FollowsLandHand(point, input.FingerPosition() - point)) return;
        // In a full garden there is no free ground to scroll by. But who swipes as a hand shows means the thing.
        const bool isShown = grasped && grasped == pick.hand.thing.Get();
        if (input.IsSwipe() && CanScroll() && !isShown) return;
        if (grasped && input.MeansWhatItHit()) StartDragging(*grasped, InputTools::GetWorldPoint(point));
    });
    whileActive += input.DragUpdateEvent.Subscribe(
        [this](Vector2, Vector2 point, Vector2) { DragTo(InputTools::GetWorldPoint(point)); });
    whileActive += input.DragStopEvent.Subscribe([this](Vector2 point, Vector2) {
        // A fast finger is released beyond the point of its last update.
        DragTo(InputTools::GetWorldPoint(point));
        StopDragging(GameTime::Pause());
    });
    whileActive += input.DragBreakEvent.Subscribe([this] { DragAbort(); });
}

void DragController::Deactivate() {
    DragAbort();
    GameSystem::Deactivate();
}

// A running drag is simply forgotten: the world was saved with the entity on the cell where it was picked up.
void DragController::Dispose() {
    target = nullptr;
    GameSystem::Dispose();
}

void DragController::OnItemRemoved(Draggable& item) {
    if (target == &item) LetGo();
    if (IsEntityBusy(*item.entity)) DragAbortEvent.Raise(*item.entity);
}

// ---- Carrying ----

Cell DragController::LandingOf(const GameEntity& entity) const {
    return Target() == &entity && entity.IsOnGround() ? targetSnapCell : entity.Destination();
}

bool DragController::StartDragging(GameEntity& entity, Vector3 finger) {
    if (GameTime::Pause() || !IsActive() || target || !HasItem(entity)) return false;
    if (itemsLock.IsLocked(entity) || IsEntityBusy(entity)) {
        LogInfo("can't drag: this entity is locked");
        return false;
    }

    manager->selectionController->TrySelect(entity, SelectionType::drag);
    if (CameraController* camera = StageUtils::CurrentCamera()) {
        camera->StopDragging();
        camera->Follow(entity.Object(), FollowBehaviour::lazy);
    }

    target = GetItem(entity);
    target->dragging = true;
    targetStartPosition = entity.GetCell();
    targetSnapCell = entity.layerInteraction->SnapTarget();
    carriedTo = entity.isometric->GroundedPosition();
    targetOffset = carriedTo - finger;
    snapCellChanged = false;
    glideCell.reset();

    DragStartEvent.Raise(entity);
    if (!target) return false;
    MakeBusy(entity);
    PickedUpEvent.Raise(entity);
    return true;
}

void DragController::DragTo(Vector3 finger) {
    if (!target) return;
    if (GameTime::Pause()) return DragAbort();
    UpdateTargetPosition(finger + targetOffset);
    DragUpdateEvent.Raise(*target->entity);
    if (target) CarriedEvent.Raise(*target->entity);
}

// The entity may glide over ground where it cannot land, but not over mist or water.
void DragController::UpdateTargetPosition(Vector3 position) {
    GameEntity& entity = *target->entity;
    if (const GameEntity* gate = FindGate(*layer, entity.Type(), position - targetOffset)) position = gate->GetCell();
    const Cell cell = CellAt(position);
    snapCellChanged |= entity.IsOnGround() && cell != entity.GetCell();
    if (!snapCellChanged) return entity.isometric->SetGroundedPosition(CameraController::IntoReach(position));

    const auto isClosed = [this](Cell covered) {
        return !fieldController->HasCell(covered) || fieldController->IsMisted(covered);
    };
    if (cell != glideCell && !FindCell(entity, cell, isClosed)) TweenTo(cell);
    RememberWhereItCouldLand(position);
    AimBesideSleepers(cell);
}

// A quick finger skips cells between two frames, so all on its way are looked at.
void DragController::RememberWhereItCouldLand(Vector3 position) {
    const Vector3 start = std::exchange(carriedTo, position), way = position - start;
    const int steps = std::max(1, static_cast<int>(std::ceil(2 * glm::length(way))));
    for (int step = 1; step <= steps; ++step) {
        const Cell cell = CellAt(start + way * (static_cast<float>(step) / static_cast<float>(steps)));
        if (fieldController->CanLand(*target->entity, cell)) targetSnapCell = cell;
    }
}

// Who carries it onto its like wants them together. Where those sleep on dry land it cannot stand, but beside them.
void DragController::AimBesideSleepers(Cell cell) {
    const GameEntity& entity = *target->entity;
    const FieldArea area = LayerInteractionController::GetArea(cell, entity);
    const Cell ways[] = {{area.width, 0, 0}, {-area.width, 0, 0}, {0, area.height, 0}, {0, -area.height, 0}};
    Cells places;
    Entities sleepers;
    const auto addSleepers = [&](Cell from) {
        if (fieldController->IsMisted(from)) return;
        for (GameEntity* other : fieldController->GetEntities(from))
            if (other->Type() == entity.Type() && fieldController->IsEntityLocked(*other) &&
                !Orvalib::Contains(sleepers, other))
                sleepers.push_back(other);
    };
    addSleepers(cell);
    for (std::size_t i = 0; i < sleepers.size(); ++i)
        for (const Cell way : ways) {
            const Cell beside = sleepers[i]->GetCell() + way;
            addSleepers(beside);
            if (fieldController->CanLand(entity, beside)) places.push_back(beside);
        }
    if (places.empty()) return;
    targetSnapCell = std::ranges::min(places, {}, [cell](Cell place) { return DistanceTo(place, cell); });
}

void DragController::TweenTo(Cell cell) {
    GameEntity& entity = *target->entity;
    glideCell = cell;
    snapAnimation.Kill();
    if (entity.view)
        snapAnimation = entity.view->Play(EntityViewAnimationMoveTo(cell, glideTime, true, Ease::OutQuint));
    else entity.SetCell(cell);
}

void DragController::StopDragging(bool aborted) {
    if (!target) return;
    GameEntity& entity = *target->entity;
    LetGo();
    Land(entity, aborted);
}

void DragController::LetGo() {
    GameEntity& entity = *target->entity;
    std::exchange(target, nullptr)->dragging = false;
    std::exchange(snapAnimation, {}).Kill();
    LetGoEvent.Raise(entity);
    manager->selectionController->Deselect();
    if (CameraController* camera = StageUtils::CurrentCamera(); camera && camera->FollowTarget() == &entity.Object())
        camera->StopFollowing();
}

void DragController::Land(GameEntity& entity, bool aborted) {
    LayerInteractionComponent& place = *entity.layerInteraction;
    const Cell releasedAt = glideCell.value_or(entity.GetCell());
    const bool packedAway = manager->storehouseController->IsEntityBusy(entity);
    const bool moves = !aborted && !packedAway && (snapCellChanged || place.SnapTarget() != targetSnapCell);

    if (moves) place.SetSnapTarget(targetSnapCell);
    if (entity.IsOnGround() && !packedAway) place.SnapToGrid();
    MakeFree(entity);
    LogMovement(entity, targetStartPosition, MoveType::drag);
    (aborted ? DragAbortEvent : DragCompleteEvent).Raise(entity);
    if (packedAway || entity.destroyed) return;
    if (entity.Destination() != CellAt(carriedTo) && !IsSeen(entity)) LeftOutOfSightEvent.Raise(entity);
    if (!moves) return;

    const auto isLocked = [this](Cell cell) {
        return fieldController->HasCell(cell) && !fieldController->IsCellUnlocked(cell);
    };
    if (const auto wrong = FindCell(entity, releasedAt, isLocked)) DroppedOnLockedCellEvent.Raise(entity, *wrong);
    MakeRoom(entity);
}

// Pushes other entities out of the landing area. A merge has cleared its own ground, and its members stay. Who puts the
// middle one of three onto the next wants them to merge, which they can once they lie side by side again.
void DragController::MakeRoom(GameEntity& entity) {
    const Entities merging = manager->mergeController->ProcessLock().GetLockedEntities();
    if (Orvalib::Contains(merging, &entity)) return;
    const auto isLike = [&](const GameEntity* other) { return other != &entity && other->Type() == entity.Type(); };
    const bool isOnItsLike = std::ranges::any_of(fieldController->In(entity.Destination()), isLike);
    manager->Get<CellConflictSolver>()->SolveNewEntity(entity, {.keep = merging});
    if (isOnItsLike) manager->mergeController->TryMergeWithNearest(entity);
}

// ---- Sending the selected entity to a point ----

void DragController::OnPointSelected(Vector3 position) {
    GameEntity* entity = manager->selectionController->CurrentTarget();
    if (GameTime::Pause() || !entity || !HasItem(*entity) || itemsLock.IsLocked(*entity) || IsEntityBusy(*entity))
        return;
    // A keeper that was sent there flies by itself.
    if (manager->Get<UserInteractionController>()->IsEntityBusy(*entity)) return;
    if (entity->IsOnGround() && !fieldController->CanLand(*entity, CellAt(position))) return;
    SentEvent.Raise(position);
    if (entity->IsOnGround()) StartRoutine(Teleport(entity, CellAt(position)));
    else TeleportInAir(*entity, position);
}

Routine DragController::Teleport(Ref<GameEntity> entity, Cell cell) {
    const Cell from = entity->GetCell();
    DragStartEvent.Raise(*entity);
    MakeBusy(*entity);
    entity->layerInteraction->SetSnapTarget(cell);
    const EntityAnimationAwaiter move = entity->layerInteraction->SnapToGrid();
    co_await move.TaskStopped();
    if (!entity || entity->destroyed) co_return;
    if (manager->storehouseController->IsEntityBusy(*entity)) {
        MakeFree(*entity);
        co_return DragAbortEvent.Raise(*entity);
    }

    DragUpdateEvent.Raise(*entity);
    MakeFree(*entity);
    LogMovement(*entity, from, MoveType::teleport);
    DragCompleteEvent.Raise(*entity);
    if (!entity->destroyed) MakeRoom(*entity);
}

void DragController::TeleportInAir(GameEntity& entity, Vector3 position) {
    const Cell from = entity.GetCell();
    const TweenConfig& snap = AnimationsConfig::Current().snapToGrid;
    DragStartEvent.Raise(entity);
    MakeBusy(entity);
    if (entity.view) entity.view->MoveTo({position.x, position.y, entity.Position().z}, snap.duration, snap.ease);
    else entity.isometric->SetGroundedPosition(position);
    MakeFree(entity);
    LogMovement(entity, from, MoveType::teleport);
    DragCompleteEvent.Raise(entity);
}

}  // namespace Game
