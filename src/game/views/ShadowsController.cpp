#include "game/core/BaseGameController.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/StageUtils.h"
#include "game/views/EntityRenderingController.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {

// Keeps each view's shadow on the ground under its entity, however the entity flies and its view jumps. Over the edge
// of a land in the sky there is none.
class ShadowsController : public BaseGameController {
public:
    void Prepare() override;
    void OnLateUpdate() override;

private:
    void Add(ViewComponent& component);
    void Follow(ViewComponent& component);
    void Place(const ViewComponent& component) const;
    void ShowOverGround(ViewComponent& component) const;

    std::vector<Ref<ViewComponent>> following;  // those that rose, sank or were animated in this frame
};

WORLD_CONTROLLER(ShadowsController)

void ShadowsController::Prepare() {
    untilDisposed += manager->Get<EntityRenderingController>()->ItemAddedEvent.Subscribe(
        [this](ViewComponent& added) { Add(added); });
}

void ShadowsController::Add(ViewComponent& component) {
    if (!component.Shadow()) return;
    component.Shadow()->sortingLayer = EngineLayer(PVSortLayer::Floor);
    component.whileAttached += component.view->EntityTweenAnimator().StartedEvent.Subscribe(
        [this, &component](EntityViewAnimation::Kind kind) {
            // A move takes the view and its shadow along as they are.
            if (kind != EntityViewAnimation::Kind::MoveTo) Follow(component);
        });
    component.whileAttached += component.entity->isometric->MoveEvent.Subscribe(
        [this, &component](IsometricTransform&, Vector3 from, Vector3 to) {
            if (from.z != to.z) Follow(component);
            if (CellAt(from) != CellAt(to)) ShowOverGround(component);
        });
    Place(component);
    Follow(component);
    component.shadowFalls = component.Shadow()->IsEnabled();
    ShowOverGround(component);
}

void ShadowsController::Follow(ViewComponent& component) {
    if (!std::exchange(component.shadowFollows, true)) following.push_back(&component);
}

void ShadowsController::OnLateUpdate() {
    std::erase_if(following, [this](const Ref<ViewComponent>& component) {
        if (!component || !component->Shadow()) return true;
        Place(*component);
        component->shadowFollows = component->view->EntityTweenAnimator().HasAnimations() && component->Visible();
        return !component->shadowFollows;
    });
}

void ShadowsController::Place(const ViewComponent& component) const {
    const GameEntity& entity = *component.entity;
    const Vector3 ground = entity.isometric->GroundedPosition() + entity.layerInteraction->PivotOffset();
    SceneObject& shadow = component.Shadow()->Object();
    shadow.SetPosition(manager->isometricWorld->GridToGlobal(ground));
    shadow.localPosition += component.shadowLocalPosition;
}

void ShadowsController::ShowOverGround(ViewComponent& component) const {
    const bool isOverSea = StageUtils::IsGarden();  // the sea takes shadows, but the sky around a level does not
    const bool falls = isOverSea || manager->terrainLayer->GetCell(component.entity->GetCell());
    // Asked in each cell on the way, so the component remembers it: reaching the shadow itself takes longer.
    if (std::exchange(component.shadowFalls, falls) != falls) component.Shadow()->SetEnabled(falls);
}

}  // namespace Game
