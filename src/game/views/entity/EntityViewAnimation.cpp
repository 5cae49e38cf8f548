#include "game/core/view/EntityViewAnimation.h"

#include "engine/render/SpriteRenderer.h"
#include "game/core/GameEntity.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/AnimationsConfig.h"
#include "game/tools/AnimationHelpers.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {
namespace {

using Kind = EntityViewAnimation::Kind;

const AnimationsConfig& Tuning() { return AnimationsConfig::Current(); }

// These move the entity over the grid, which it reports as any move. The grounded one leaves its altitude alone.
Tween DOPosition(GameEntity& entity, Vector3 positionTo, float duration) {
    return Tween::To(
        entity, [&entity] { return entity.isometric->Position(); },
        [&entity](Vector3 at) { entity.isometric->SetPosition(at); }, positionTo, duration);
}
Tween DOGroundedPosition(GameEntity& entity, Vector3 positionTo, float duration) {
    return Tween::To(
        entity, [&entity] { return entity.isometric->GroundedPosition(); },
        [&entity](Vector3 at) { entity.isometric->SetGroundedPosition(at); }, positionTo, duration);
}

Tween ScaleTo(GameEntityView& view, float scale, float seconds) {
    return Tween::To(view, [&view] { return view.Scale(); }, [&view](float to) { view.SetScale(to); }, scale, seconds);
}

Tween Fade(SpriteMeshRenderer& shadow, float alpha, const TweenConfig& config) {
    return DOColor(shadow, shadow.color.WithAlpha(alpha), config.duration).SetEase(config.ease);
}

void Bounce(Tween& sequence, GameEntityView& view, GameEntity*) {
    const FloatTweenConfig& config = Tuning().selectionAnimation;
    sequence.Join(ScaleTo(view, view.Scale() * config.value, config.duration).SetEase(config.ease));
}

void Grow(Tween& sequence, GameEntityView& view, GameEntity*) {
    const EntityCreationAnimation& config = Tuning().entityCreationAnimation;
    const Vector3 scale = std::exchange(view.Object().localScale, config.startScale);
    sequence.Join(Tween::Scale(view.Object(), scale, config.duration).SetEase(config.ease));
    if (!view.shadow) return;
    const float alpha = std::exchange(view.shadow->color.a, 0);
    sequence.Insert(config.shadowAnimationDelay, Fade(*view.shadow, alpha, config.shadowAnimation));
}

void Shrink(Tween& sequence, GameEntityView& view, GameEntity*) {
    const EntityDisappearCommonAnimation& config = Tuning().entityDisappearCommonAnimation;
    if (view.shadow) sequence.Join(Fade(*view.shadow, 0, config.shadowAnimation));
    sequence.Insert(view.shadow ? config.entityAnimationDelay : 0,
                    Tween::Scale(view.Object(), Vector3(0), config.duration).SetEase(config.ease));
}

void GrowOutOfMist(Tween& sequence, GameEntityView& view, GameEntity*) {
    const TweenConfig& config = Tuning().appearFromMistAnimation;
    const float width = std::exchange(view.Object().localScale, Vector3(0)).x;
    sequence.Join(Tween::Scale(view.Object(), {width, 1, 1}, config.duration).SetEase(config.ease));
}

void FallFromSky(Tween& sequence, GameEntityView& view, GameEntity*) {
    const BoughtAnimationConfig& config = Tuning().purchaseEntityAnimation;
    SceneObject& node = view.Object();
    node.localScale = Vector3(0);
    node.localPosition = {0, config.startAltitude, 0};
    sequence.Join(Tween::Field(node, node.localScale.x, 1, config.duration).SetEase(config.scaleXCurve))
        .Join(Tween::Field(node, node.localScale.z, 1, config.duration).SetEase(config.scaleXCurve))
        .Join(Tween::Field(node, node.localScale.y, 1, config.duration).SetEase(config.scaleYCurve))
        .Join(Tween::LocalMove(node, Vector3(0), config.duration).SetEase(config.yCurve));
}

void Settle(Tween& sequence, GameEntityView& view, GameEntity* entity) {
    constexpr float seconds = 0.2f;
    sequence.Join(DOGroundedPosition(*entity, entity->isometric->GetCell(), seconds).SetEase(Ease::InOutSine))
        .Join(ScaleTo(view, 1, seconds));
}

}  // namespace

EntityViewAnimation EntityViewAnimationBorn(bool special) {
    return {Kind::Born, Grow, special ? AnimatorTrigger::CreationSpecial : AnimatorTrigger::Creation,
            AnimatorTrigger::Creation};
}

EntityViewAnimation EntityViewAnimationDisappear(DisappearType type) {
    return {Kind::Disappear, Shrink,
            type == DisappearType::Purchase ? AnimatorTrigger::DisappearByPurchase : AnimatorTrigger::Disappear};
}

EntityViewAnimation EntityViewAnimationAppearFromMist() { return {Kind::AppearFromMist, GrowOutOfMist}; }
EntityViewAnimation EntityViewAnimationBought() { return {Kind::Bought, FallFromSky}; }
EntityViewAnimation EntityViewAnimationSelection() { return {Kind::Selection, Bounce}; }
EntityViewAnimation EntityViewAnimationTapExtract() { return {Kind::TapExtract, Bounce, AnimatorTrigger::TapExtract}; }
EntityViewAnimation EntityViewAnimationStopMergeReady() { return {Kind::StopMergeReady, Settle}; }

EntityViewAnimation EntityViewAnimationMoveTo(Vector3 position, float duration, bool grounded,
                                              std::optional<Curve> ease) {
    return {Kind::MoveTo, [=](Tween& sequence, GameEntityView&, GameEntity* entity) {
                const Tween move = (grounded ? DOGroundedPosition : DOPosition)(*entity, position, duration);
                sequence.Join(move.SetEase(ease.value_or(Tween::defaultEase)));
            }};
}

EntityViewAnimation EntityViewAnimationSplash(float strength, float scale) {
    return {Kind::Splash, [=](Tween& sequence, GameEntityView& view, GameEntity*) {
                const auto flash = [=, &view, before = view.Scale()](float share) {
                    view.ShaderProxy().SetColorOffset(Color{1, 1, 1, 0} * (strength * share));
                    view.SetScale(Lerp(before, before * scale, share));
                };
                sequence.Join(
                    Tween::Value(view, 0.f, 1.f, 0.2f, flash).SetEase(Ease::InOutQuad).SetLoops(4, LoopType::Yoyo));
            }};
}

EntityViewAnimation EntityViewAnimationStartMergeReady(Vector3 root) {
    return {
        Kind::StartMergeReady, [=](Tween& sequence, GameEntityView& view, GameEntity* entity) {
            constexpr float seconds = 0.6f, reach = 0.3f;
            const Vector3 home = entity->isometric->Position();
            sequence
                .Append(DOGroundedPosition(*entity, MoveTowards(home, root, reach), seconds).SetEase(Ease::OutCubic))
                .Append(DOGroundedPosition(*entity, home, seconds).SetEase(Ease::InCubic))
                .Insert(0, ScaleTo(view, 1.2f, seconds).SetLoops(2, LoopType::Yoyo))
                .SetLoops(Tween::forever);
        }};
}

EntityViewAnimation EntityViewAnimationDrop(const ICarryContainer& carryContainer, const GameEntityView& dropped) {
    // Read these now: the carrier may be gone by the time a hidden view is shown.
    const Vector3 from = carryContainer.GetPosition(*dropped.Object().Parent());
    const Vector3 scale = carryContainer.GetScale(*dropped.Object().Parent());
    return {Kind::Drop, [=](Tween& sequence, GameEntityView& view, GameEntity* entity) {
                const DropAnimationConfig& config = Tuning().entitiesDropAnimation;
                SceneObject& node = view.Object();
                node.localPosition = from;
                node.localScale = scale;
                const Vector3 lift{0, glm::length(from) / 4, 0};
                const std::vector<Vector3> arc{from, lift + 0.6875f * from, lift + 0.3125f * from, Vector3(0)};
                const auto place = [&node](Vector3 at) { node.localPosition = at; };
                sequence.Join(Tween::Scale(node, Vector3(1), config.duration).SetEase(config.scaleEase))
                    .Join(Tween::Path(node, arc, config.duration, place).SetEase(config.yEase))
                    .Join(DOPosition(*entity, entity->layerInteraction->SnapTarget(), config.duration)
                              .SetEase(config.GroundMoveEase));
            }};
}

EntityViewAnimation EntityViewAnimationKeyObjectReward(Vector3 start, Vector3 cell, float curveTime) {
    return {Kind::KeyObjectReward, [=](Tween& sequence, GameEntityView&, GameEntity* entity) {
                const KeyObjectRewardAnimation& config = Tuning().keyObjectRewardAnimation;
                const Vector3 scale = std::exchange(entity->Object().localScale, config.initialScale);
                entity->isometric->SetGroundedPosition(start);
                const float haste = config.nextRewardMoveAcceleration.Evaluate(curveTime) * config.curveLength;
                const float seconds = std::max(config.minimumMoveDuration, config.moveDuration - haste);
                sequence.Join(DOGroundedPosition(*entity, cell, seconds))
                    .Join(Tween::Scale(entity->Object(), scale, config.scaleDuration));
            }};
}

}  // namespace Game
