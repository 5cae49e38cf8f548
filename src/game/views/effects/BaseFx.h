#pragma once

#include <functional>

#include "engine/render/ParticleSystem.h"
#include "game/views/effects/GameEffect.h"

class ClipPlayer;

namespace Game {

// An effect that plays for a while at an entity or a position of the grid.
class BaseFx : public EffectView {
public:
    void Play(GameEntity& target);
    void Play(Vector3 position);
    void Play();  // where it stands

    GameEntity* TargetEntity() const { return Root().Target(); }
    void Reset() override;

    // The handler runs when the effect has played, or the entity that it followed is gone. Reset removes the handlers.
    void OnComplete(std::function<void()> handler) { handlers += CompleteEvent.Subscribe(std::move(handler)); }
    Event<> CompleteEvent;

protected:
    virtual Routine Animation() = 0;
    void OnTargetLost() override { CompleteEvent.Raise(); }

    Vector3 startPosition{};

private:
    Routine Run();

    RoutineRef routine;
    Subscriptions handlers;
};

// Plays all clips and particles of its template, and is complete when the last of them has ended.
class SimpleFx : public BaseFx {
public:
    bool IsComplete() const;

    void OnCreated() override;

protected:
    Routine Animation() override;

private:
    std::vector<ClipPlayer*> clips;
    std::vector<ParticleSystem*> particles;
};

// Keeps a part of an effect at the point of the target at which things are aimed.
class InteractionFx : public Orvalib::BaseComponent {
public:
    Ref<SceneObject> alignObject;
    FIELDS(InteractionFx, alignObject)

    void OnCreated() override;

private:
    Subscription moves;
};

// A flying spark with a trail, used once: it goes when its trail has faded, or when it is switched off.
class ParticlesWithTrailComponent : public Component {
public:
    Ref<ParticleSystem> particles, trail;
    bool withChildren = true;
    FIELDS(ParticlesWithTrailComponent, particles, trail, withChildren)

    void Play();
    bool IsComplete() const;
    void DestroyWhenPossible();

    void OnCreated() override;
    void OnDisabled() override { Object().Destroy(); }

private:
    Routine Fade();
};

}  // namespace Game
