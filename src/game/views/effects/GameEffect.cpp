#include "game/views/effects/GameEffect.h"

#include "engine/core/ComponentClass.h"
#include "engine/scene/Pool.h"
#include "engine/ui/Canvas.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/view/ViewComponent.h"
#include "game/views/SortingControllers.h"

namespace Game {

COMPONENT(GameEffect)

GameEntity* GameEffect::Target() const { return target.Get(); }

void GameEffect::SetTarget(GameEntity* entity) {
    if (entity && entity == Target()) return;
    following.Clear();
    target = entity;
    if (!entity) return;

    UpdateSortingSettings();
    pivotOffset = canHasPivotOffset ? entity->layerInteraction->PivotOffset() : Vector3();
    SetPosition(entity->Position());
    if (!follow) return;
    following +=
        entity->isometric->MoveEvent.Subscribe([this](IsometricTransform&, Vector3, Vector3 to) { SetPosition(to); });
    following += entity->RemoveEvent.Subscribe([this](GameEntity&) { LoseTarget(); });
}

void GameEffect::LoseTarget() {
    SetTarget(nullptr);
    Object().SetActive(false);
    TargetLostEvent.Raise();
}

void GameEffect::Reset() {
    SetTarget(nullptr);
    pivotOffset = {};
}

void GameEffect::SetPosition(Vector3 position) {
    if (Snapping) position = Vector3(RoundToInt(position.x), RoundToInt(position.y), RoundToInt(position.z));
    if (Grounded) position.z = 0;
    Place(position + correction + pivotOffset);
    PositionUpdateEvent.Raise();
}

Vector3 GameEffect::Position() const { return IsometricWorld::current->GlobalToGrid(Object().Position()); }

void GameEffect::Place(Vector3 position) {
    Object().SetPosition(IsometricWorld::current->GridToGlobal(position) + absoluteCorrection);
    Resort();
}

void GameEffect::UpdateSortingSettings() {
    const auto use = [this](PVSortLayer layer, int offset) {
        sortHandler->SetSortingLayer(EngineLayer(layer));
        SortingOffset = offset;
    };
    const auto beside = [&](int offset) {
        const PVSortLayer layer = target && target->view ? target->view->SortLayer() : PVSortLayer::Content;
        use(layer, offset);
        // Keepers are sorted by rank, not by row, so only a sub-layer is reliably behind or in front of one.
        using enum SortingLayer::Prefix;
        if (target && target->Get<Sorting3D>())
            sortHandler->SetSortingLayer(GetSubLayer(layer, offset < 0 ? Particles_Back : Particles_Front));
    };
    switch (Sorting) {
    case Sort::Absolute_floor: use(PVSortLayer::Floor, 1); break;
    case Sort::Relative_back: beside(-4); break;
    case Sort::Relative_front: beside(4); break;
    case Sort::Relative_semiFront: beside(2); break;
    case Sort::Absolute_overlap: use(PVSortLayer::Overlap, SortingOffset); break;
    case Sort::Absolute_middle: use(PVSortLayer::Middle, SortingOffset); break;
    }
    Resort();
}

void GameEffect::Resort() {
    sortHandler->SetSortingOrder(SortingOffset + Sorting2DController::GetOrder(Object().Position()));
}

void EffectView::OnCreated() {
    root = &RequireComponent<GameEffect>();
    targetLost = root->TargetLostEvent.Subscribe([this] { OnTargetLost(); });
}

void EffectView::RemoveToPool() {
    Reset();
    if (pool) pool->ToPool(Object());
    else Object().Destroy();
}

Routine EffectView::Fade(Ref<CanvasGroup> group, float duration) {
    const float start = group->alpha;
    for (float elapsed = 0; elapsed < duration; elapsed += App::GameTime::DeltaTime()) {
        group->alpha = start * (1 - Clamp01(elapsed));
        co_await GameYield::Next();
    }
    group->alpha = 0;
}

}  // namespace Game
