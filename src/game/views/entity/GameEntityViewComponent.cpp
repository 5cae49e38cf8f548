#include "game/views/entity/GameEntityViewComponent.h"

#include "engine/core/ComponentClass.h"
#include "game/core/GameEntity.h"

namespace Game {

COMPONENT(WorkersLayoutView)

void GameEntityViewComponent::Init(GameEntity& entity, IGameEntityAnimator& animator) {
    entityAnimator = &animator;
    gameEntity = &entity;
    OnInit(entity);
}

Vector3 DummyCarryContainer::GetPosition(const SceneObject& space) const {
    return space.LocalToWorld().Inverse().Point(node.Position());
}

Vector3 DummyCarryContainer::GetScale(const SceneObject& space) const {
    const Affine seen = space.LocalToWorld().Inverse() * node.LocalToWorld();
    return {glm::length(seen.right), glm::length(seen.up), seen.depthScale};
}

}  // namespace Game
