#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/EntityViewAnimation.h"
#include "game/data/EntityDescription.h"

namespace Game {

ENUM(MoveType, drag, teleport)

// Lets the player carry an entity over the board, or send the selected one to a tapped cell. The entity lands on the
// last cell where it could stand. A drag that is broken off ends where it began.
class DragController : public GameSystem<Draggable> {
public:
    GameEntity* Target() const { return target ? target->entity : nullptr; }
    // Where an entity on the ground comes to stand: the one that is carried, if the finger let go of it now. What flies
    // is there already.
    Cell LandingOf(const GameEntity& entity) const;

    // The finger's actions, in grid positions. StartDragging returns false when the entity cannot be picked up now.
    bool StartDragging(GameEntity& entity, Vector3 finger);
    void DragTo(Vector3 finger);
    void StopDragging(bool aborted);
    void DragAbort() { StopDragging(true); }

    std::string AnalyticsName() const override { return "drag"; }
    GameControllerId Id() const override { return GameControllerId::Drag; }
    void Prepare() override;
    void Activate() override;
    void OnFirstUpdate() override;
    void Deactivate() override;
    void Dispose() override;

    // Every start is followed by one of the last two, also when the entity is removed on the way.
    Event<GameEntity&> DragStartEvent;
    Event<GameEntity&> DragUpdateEvent;
    Event<GameEntity&> DragCompleteEvent;
    Event<GameEntity&> DragAbortEvent;

    // Only while a finger carries the entity, not while it is sent to a cell.
    Event<GameEntity&> PickedUpEvent, CarriedEvent, LetGoEvent;
    Event<Vector3> SentEvent;                           // where to, by a tap on the ground
    Event<GameEntity&, Cell> DroppedOnLockedCellEvent;  // the entity has landed elsewhere, and may be merging
    Event<GameEntity&> LeftOutOfSightEvent;             // on the last land that it has crossed, or where it began

private:
    bool HasComponent(const EntityDescription& description) const override { return description.draggable; }
    void OnItemRemoved(Draggable& item) override;

    void ListenToFinger();
    void UpdateTargetPosition(Vector3 position);
    void RememberWhereItCouldLand(Vector3 position);
    void AimBesideSleepers(Cell cell);
    void TweenTo(Cell cell);
    void LetGo();
    void Land(GameEntity& entity, bool aborted);
    void MakeRoom(GameEntity& entity);

    void OnPointSelected(Vector3 position);
    Routine Teleport(Ref<GameEntity> entity, Cell cell);
    void TeleportInAir(GameEntity& entity, Vector3 position);

    EntitiesLockObserver itemsLock;
    Draggable* target = nullptr;
    Vector3 targetOffset{};  // from the finger
    Vector3 carriedTo{};
    Cell targetStartPosition{};
    Cell targetSnapCell{};  // where it lands
    bool snapCellChanged = false;
    std::optional<Cell> glideCell;
    EntityAnimationAwaiter snapAnimation;
};

}  // namespace Game
