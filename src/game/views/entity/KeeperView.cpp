#include "game/views/entity/KeeperView.h"

#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "game/core/GameEntity.h"
#include "game/core/IsometricWorld.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/touch/Collider2D.h"

namespace Game {

COMPONENT(KeeperView)
COMPONENT(Rotation3dAnimator)

static const Symbol idle = "idle", fly = "fly", appear = "appear";

void KeeperView::OnCreated() {
    animator = Object().Get<Animator>();
    model = Object().FirstInTree<KeeperRenderer>();
    if (!animator || !model) return LogError("{} lacks its Animator or its model", Object().Path());
    touched = model->Object().Get<Collider2D>();
    if (touched) reach = touched->box.value_or(Rect());
    states = animator->StateEnteredEvent.Subscribe([this](Symbol state) { Play(ClipFor(state)); });
}

void KeeperView::OnWorldUpdate() {
    if (!animator || !model) return;
    if (animator->State() == idle && model->clip != ClipFor(idle)) Play(ClipFor(idle));
    const Vector2 carried = model->Displacement();
    if (touched) touched->box = {reach.min + carried, reach.max + carried};
}

Symbol KeeperView::ClipFor(Symbol state) const {
    constexpr float leastFlyingAltitude = 0.3f;
    return state == idle && gameEntity && gameEntity->Position().z > leastFlyingAltitude ? fly : state;
}

void KeeperView::Play(Symbol clip) {
    if (!model || (clip == fly && model->clip == fly)) return;
    // Keepers who begin together do not breathe and flap in step.
    const float ahead = KeeperRenderer::ClipLoops(clip) ? Random::Cosmetic().Value() : 0;
    model->Play(clip, clip == appear ? 0 : 0.2f, ahead * KeeperRenderer::ClipLength(clip));
}

float Rotation3dAnimator::GetCameraRelativeAngle(Vector3 lookDirection) {
    const IsometricSpaceConfig space =
        IsometricWorld::current ? IsometricWorld::current->Config() : IsometricWorld::boardSpace;
    const Vector3 seen = Affine::Of({}, space.worldAngle, {space.cellSize, 1}).Point(lookDirection);
    if (seen == Vector3(0)) return 0;
    const float angle = glm::degrees(std::acos(std::clamp(-glm::normalize(seen).y, -1.f, 1.f)));
    return seen.x > 0 ? -angle : angle;
}

float Rotation3dAnimator::ShownAngle(float relativeAngle) {
    const Rotation3dSettings& settings = AnimationsConfig::Current().creatureRotation;
    const float size = std::abs(relativeAngle);
    const float correction = size > 140 ? 30 : settings.angleCorrection;
    const float pulledBack = std::copysign(size - std::clamp(size - correction, 0.f, correction), relativeAngle);
    return -std::clamp(pulledBack, settings.angleLimitMin, settings.angleLimitMax);
}

void Rotation3dAnimator::OnInit(GameEntity&) {
    model = Object().FirstInTree<KeeperRenderer>();
    if (model && Random::Cosmetic().Value() < 0.5f) model->angle = -model->angle;
}

void Rotation3dAnimator::OnUpdate() {
    if (!model || !gameEntity || gameEntity->view->lookDirection == Vector3(0)) return;
    const Vector3 direction = gameEntity->view->lookDirection;
    if (std::exchange(seenDirection, direction) != direction) goal = ShownAngle(GetCameraRelativeAngle(direction));
    model->angle = Lerp(model->angle, goal, 5 * static_cast<float>(clocks.engineDelta));
}

}  // namespace Game
