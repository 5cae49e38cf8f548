#include "game/core/view/ViewComponent.h"

#include "engine/render/SortingHandler.h"
#include "engine/render/SpriteRenderer.h"
#include "game/camera/CameraController.h"
#include "game/core/GameEntity.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityDescription.h"
#include "game/stage/GameStageController.h"
#include "game/views/SortingControllers.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/KeeperView.h"

namespace Game {

static Vector3 Normalized(Vector3 vector) { return glm::length(vector) > 1e-5f ? glm::normalize(vector) : Vector3(0); }

ViewComponent::ViewComponent() = default;
ViewComponent::~ViewComponent() = default;

void ViewComponent::Attach(GameEntityView& made) {
    view = &made;
    sorting = std::make_unique<SortingHandler>(*entity);
    made.Init(*entity);
    if (made.shadow) shadowLocalPosition = made.shadow->Object().localPosition;
    whileAttached += entity->ReadyToBeDisposedEvent.Subscribe([this](GameEntity&) { Detach(); });

    if (locked) made.ShaderProxy().IsLocked(true);
    if (superDry) made.ShaderProxy().IsSuperDry(true);
    if (aboveMist) SetAboveMist(true);
    if (!visible) SetVisible(false);
}

void ViewComponent::Detach() {
    whileAttached.Clear();
    SetLocked(false);
    SetSuperDry(false);
    if (Shadow()) Shadow()->Object().localPosition = shadowLocalPosition;
    if (GameEntityView* leaving = std::exchange(view, {}).Get()) leaving->RemoveToPool();
}

GameEntityView* ViewComponent::View() const { return view.Get(); }
IGameEntityAnimator& ViewComponent::Animator() const { return view->EntityAnimator(); }
ICarryContainer& ViewComponent::CarryContainer() const { return view->CarryContainer(); }
SpriteMeshRenderer* ViewComponent::Shadow() const { return view ? view->shadow.Get() : nullptr; }
Vector3 ViewComponent::GetAimPoint() const { return view ? view->GetAimPoint() : entity->WorldPosition(); }

Rect ViewComponent::GetBounds() const {
    return view ? Transformed(view->bounds, entity->Object().LocalToWorld()) : Rect();
}

Rect ViewComponent::GetPicture() const { return (view ? view->AirborneBounds() : std::nullopt).value_or(GetBounds()); }

bool ViewComponent::IsOnScreen() const {
    const CameraController* camera = GameStageController::CurrentCamera();
    return !camera || camera->IsInside(GetBounds());
}

std::vector<Vector3> ViewComponent::GetWorkPlaces() const {
    const WorkersLayoutView* layout = view ? view->GetExtender<WorkersLayoutView>() : nullptr;
    return layout ? layout->places : std::vector<Vector3>();
}

PVSortLayer ViewComponent::SortLayer() const {
    const EntityDescription& description = entity->description;
    const Draggable* draggable = entity->Get<Draggable>();
    if (draggable && draggable->dragging) return PVSortLayer::Air;
    if (description.category == EntityCategory::Power) return PVSortLayer::HealPower;
    const bool flies = description.flying && description.category != EntityCategory::TerritoryKey;
    return flies ? PVSortLayer::Air : PVSortLayer::Content;
}

void ViewComponent::SetVisible(bool value) {
    visible = value || aboveMist;
    if (view) view->Object().SetActive(visible);
    VisibilityChangedEvent.Raise(visible);
}

void ViewComponent::SetLocked(bool value) {
    if (std::exchange(locked, value) == value) return;
    if (view) view->ShaderProxy().IsLocked(value);
    OnMaterialChange.Raise();
}

void ViewComponent::SetSuperDry(bool value) {
    if (std::exchange(superDry, value) == value) return;
    if (view) view->ShaderProxy().IsSuperDry(value);
    OnMaterialChange.Raise();
}

void ViewComponent::SortAboveMist() { SetSortingAboveMist(*entity); }

void ViewComponent::SetAboveMist(bool value) {
    aboveMist = value;
    if (value) SetVisible(true);
    if (!view) return;
    if (value) {
        view->ShaderProxy().IsAboveMist(true);
        OnMaterialChange.Raise();
        view->StopInnerAnimations();
        view->StopInnerParticles();
        return;
    }
    view->ShaderProxy().IsSuperDry(superDry);
    OnMaterialChange.Raise();
    view->ShaderProxy().IsLocked(locked);
    OnMaterialChange.Raise();
    view->PlayInnerAnimations();
    view->PlayInnerParticles();
}

void ViewComponent::PlayUnlock() {
    const bool slept = std::exchange(locked, false);
    if (!view) return;
    view->ShaderProxy().PlayUnlock();
    if (!slept) return;
    Animator().Trigger(AnimatorTrigger::Awake);
    OnMaterialChange.Raise();
}

void ViewComponent::LookAt(Vector3 position) {
    lookDirection = Normalized(position - entity->isometric->GroundedPosition());
}

void ViewComponent::LookBy(float deltaAngle) {
    lookDirection = Normalized(Affine::Of({}, -deltaAngle, Vector3(1)).Point(lookDirection));
}

void ViewComponent::LookMoreAtCamera() {
    const float angle = Rotation3dAnimator::GetCameraRelativeAngle(lookDirection);
    const float most = AnimationsConfig::Current().creatureRotation.angleCorrection;
    if (std::abs(angle) > most) LookBy(std::copysign(most, angle) - angle);
}

EntityAnimationAwaiter ViewComponent::Play(EntityViewAnimation animation) {
    return view ? view->EntityTweenAnimator().Play(std::move(animation)) : EntityAnimationAwaiter();
}

void ViewComponent::PlayRunning(Symbol runningBool) {
    if (view) Animator().Play(runningBool);
}

EntityAnimationAwaiter ViewComponent::MoveTo(Vector3 position, float duration, std::optional<Curve> ease) {
    if (!view) {
        entity->SetPosition(position);
        return {};
    }
    ++moves;
    const EntityAnimationAwaiter move = Play(EntityViewAnimationMoveTo(position, duration, false, std::move(ease)));
    move.OnStopped([self = Ref(this)] {
        if (self) --self->moves;
    });
    return move;
}

void ViewComponent::PlayBornAnimation() {
    bornAnimationRequired = false;
    Play(std::exchange(BornAnimation, {}).value_or(EntityViewAnimationBorn()));
}

void ViewComponent::PlayBoughtAnimation() {
    bornAnimationRequired = !view;
    if (view) Play(EntityViewAnimationBought());
    else BornAnimation = EntityViewAnimationBought();
}

void ViewComponent::AppearFromMistAnimation() {
    if (aboveMist) SetAboveMist(false);
    else Play(EntityViewAnimationAppearFromMist());
}

EntityAnimationAwaiter ViewComponent::PlayKeyObjectReward(Vector3 start, Vector3 cell, float curveTime) {
    return Play(EntityViewAnimationKeyObjectReward(start, cell, curveTime));
}

EntityAnimationAwaiter ViewComponent::PlayDrop(const ICarryContainer& carryContainer) {
    return view ? Play(EntityViewAnimationDrop(carryContainer, *view)) : EntityAnimationAwaiter();
}

Routine ViewComponent::PlayTrigger(Symbol trigger) {
    Animator().Trigger(trigger);
    co_await Animator().WaitForNextAnimationEnd();
}

EntityAnimationAwaiter ViewComponent::PlayDestroyAnimation(DisappearType type) {
    return Play(std::exchange(DestroyAnimation, {}).value_or(EntityViewAnimationDisappear(type)));
}

void ViewComponent::PlaySelectionAnimation() { Play(EntityViewAnimationSelection()); }
void ViewComponent::PlayTapExtract() { Play(EntityViewAnimationTapExtract()); }
EntityAnimationAwaiter ViewComponent::PlaySplash() { return Play(EntityViewAnimationSplash()); }

void ViewComponent::StartMergeReadyAnimation(Vector3 root) {
    Play(EntityViewAnimationStartMergeReady(root));
    hasMergeAnimation = true;
}

void ViewComponent::StopMergeReadyAnimation() {
    Play(EntityViewAnimationStopMergeReady()).OnStopped([self = Ref(this)] {
        if (self) self->hasMergeAnimation = false;
    });
}

}  // namespace Game
