#include "game/views/effects/BaseFx.h"

#include <algorithm>

#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameEntity.h"
#include "game/core/view/ViewComponent.h"

namespace Game {

COMPONENT(SimpleFx)
COMPONENT(InteractionFx)
COMPONENT(ParticlesWithTrailComponent)

void BaseFx::Play(GameEntity& target) {
    Root().SetTarget(&target);
    Play();
}

void BaseFx::Play(Vector3 position) {
    startPosition = position;
    Root().SetPosition(position);
    Play();
}

void BaseFx::Play() {
    StopRoutine(routine);
    routine = StartRoutine(Run());
}

Routine BaseFx::Run() {
    co_await Animation();
    CompleteEvent.Raise();
}

void BaseFx::Reset() {
    StopRoutine(routine);
    handlers.Clear();
    EffectView::Reset();
}

void SimpleFx::OnCreated() {
    BaseFx::OnCreated();
    clips = Object().GetInTree<ClipPlayer>();
    particles = Object().GetInTree<ParticleSystem>();
    for (ParticleSystem* system : particles) system->playOnAwake = false;
}

bool SimpleFx::IsComplete() const {
    return std::ranges::none_of(clips, [](const ClipPlayer* clip) { return clip->IsPlaying(); }) &&
           std::ranges::none_of(particles, [](const ParticleSystem* system) { return system->IsAlive(false); });
}

Routine SimpleFx::Animation() {
    for (ClipPlayer* clip : clips) clip->Play();
    for (ParticleSystem* system : particles) {
        system->Clear(false);
        system->Play(false);
    }
    if (!IsComplete()) co_await Until([this] { return IsComplete(); });
}

void InteractionFx::OnCreated() {
    GameEffect& root = RequireComponent<GameEffect>();
    moves = root.PositionUpdateEvent.Subscribe([this, &root] {
        const GameEntity* target = root.Target();
        if (alignObject && target && target->view) alignObject->SetPosition(target->view->GetAimPoint());
    });
}

void ParticlesWithTrailComponent::OnCreated() {
    particles->playOnAwake = false;
    if (!withChildren) return;
    for (ParticleSystem* system : particles->Object().GetInTree<ParticleSystem>()) system->playOnAwake = false;
}

void ParticlesWithTrailComponent::Play() {
    particles->Clear(withChildren);
    particles->Play(withChildren);
}

bool ParticlesWithTrailComponent::IsComplete() const { return !particles->IsAlive(withChildren); }

void ParticlesWithTrailComponent::DestroyWhenPossible() {
    particles->Stop(false);
    particles->Clear(false);
    trail->Stop();
    if (Object().IsActiveInTree()) StartRoutine(Fade());
    else Object().Destroy();
}

Routine ParticlesWithTrailComponent::Fade() {
    co_await Until([this] { return !particles->IsAlive(false) && !trail->IsAlive(); });
    Object().Destroy();
}

}  // namespace Game
