/*
 * Gives access to an entity's place and carries out its removal in two stages. LeaveWorld takes it
 * out of the world at once, and Dispose later destroys its object or, if DisposedEvent has a
 * listener, hands it back without components. RemoveWithAnimation puts the view's animation
 * between the two.
 */
#include "game/core/GameEntity.h"

#include "game/core/GameContentLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityDescription.h"

namespace Game {

GameEntity::GameEntity(std::string id, const EntityDescription& description, GameContentLayer& layer)
    : id(std::move(id)), description(description), layer(layer), type(description.entityType) {
    components.reserve(12);
}

EntityChainId GameEntity::ChainType() const { return description.chainType; }
int GameEntity::Level() const { return description.level; }
UnixMoment GameEntity::CreationTime() const { return metaData->creationTimestamp; }
Vector3 GameEntity::Position() const { return isometric->Position(); }
void GameEntity::SetPosition(Vector3 position) { isometric->SetPosition(position); }
void GameEntity::SetCell(Cell cell) { isometric->SetCell(cell); }
Cell GameEntity::Destination() const { return IsOnGround() ? layerInteraction->SnapTarget() : GetCell(); }
bool GameEntity::IsOnGround() const { return layerInteraction->LayerChild(); }

void GameEntity::Remove() {
    if (LeaveWorld()) Dispose();
}

void GameEntity::RemoveWithAnimation(DisappearType type) {
    if (!LeaveWorld()) return;
    if (!view) return Dispose();
    // The entity may be destroyed by other means before the animation stops, so the handler holds
    // a Ref and not the bare pointer.
    view->PlayDestroyAnimation(type).OnStopped([self = Ref(this)] {
        if (self) self->Dispose();
    });
}

bool GameEntity::LeaveWorld() {
    // Set before any event, so a handler that removes the entity again gets false here.
    // `destroyed` is still false during BeforeRemoveEvent.
    if (std::exchange(leaving, true)) return false;
    BeforeRemoveEvent.Raise(*this);
    destroyed = true;
    layer.OnEntityRemoved(*this);
    RemoveEvent.Raise(*this);
    return true;
}

void GameEntity::Dispose() {
    ReadyToBeDisposedEvent.Raise(*this);
    if (!DisposedEvent.HasHandlers()) return Object().Destroy();
    Object().SetActive(false);
    layer.StartRoutine(HandBack());
}

// Whoever hears of the entity in this frame may still look at its components.
Routine GameEntity::HandBack() {
    const Ref self = this;
    co_await EndOfFrame();
    // The entity may have gone while the routine waited.
    if (!self) co_return;
    destroyed = false;
    metaData = nullptr;
    isometric = nullptr;
    layerInteraction = nullptr;
    view = nullptr;
    components.clear();
    DisposedEvent.Raise(*this);
}

}  // namespace Game
