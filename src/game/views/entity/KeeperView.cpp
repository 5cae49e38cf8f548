#include "game/views/entity/KeeperView.h"

#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "game/core/GameEntity.h"
#include "game/core/IsometricWorld.h"
#include "game/views/AnimationsConfig.h"
#include "game/views/entity/ViewComponent.h"

namespace Game {

COMPONENT(KeeperView)
COMPONENT(Rotation3dAnimator)

void KeeperView::OnCreated() {
    Animator* animator = Object().Get<Animator>();
    const Ref model = Object().FirstInTree<KeeperRenderer>();
    if (!animator || !model) return LogError("{} lacks its Animator or its model", Object().Path());
    states = animator->StateEnteredEvent.Subscribe([model](Symbol state) {
        // Keepers who begin together do not breathe and flap in step.
        const float ahead = KeeperRenderer::ClipLoops(state) ? Random::Cosmetic().Value() : 0;
        const float fade = state == "appear" ? 0 : 0.2f;
        if (model) model->Play(state, fade, ahead * KeeperRenderer::ClipLength(state));
    });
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

void Rotation3dAnimator::OnInit(GameEntity&) { model = Object().FirstInTree<KeeperRenderer>(); }

void Rotation3dAnimator::OnWorldUpdate() {
    if (!IsEnabled() || !model || !gameEntity || gameEntity->view->lookDirection == Vector3(0)) return;
    const float goal = ShownAngle(GetCameraRelativeAngle(gameEntity->view->lookDirection));
    model->angle = Lerp(model->angle, goal, 5 * static_cast<float>(clocks.engineDelta));
}

}  // namespace Game
