#pragma once

#include "engine/render/ParticleSystem.h"
#include "game/core/GameEntity.h"
#include "game/views/effects/GameEffect.h"

namespace Game {

// On the picture of a hand that slides, which a clip moves along its way, and on the marks of that way.
class SlidingHand : public Component {
public:
    Vector2 way{};       // in the world
    float share = 0;     // of it
    bool turns = false;  // a mark looks ahead
    FIELDS(SlidingHand, share, turns)

    void OnLateUpdate() override;
};

// An arrow over an entity, which it follows. All arrows of a kind move in step. It waits until the entity has come out
// of the mist.
class ArrowPointer : public EffectView {
public:
    static constexpr float PADDING = 0.5f;  // world units above the entity's picture

    Ref<SceneObject> view;
    Ref<SceneObject> tip;      // the part of the view that touches the thing
    Ref<ParticleSystem> ring;  // around the middle of a thing that belongs to others
    Ref<SceneObject> words;    // what a hand without a target asks for
    bool isHand = false;       // a hand touches its middle, a pin its top
    FIELDS(ArrowPointer, view, tip, Optional(ring), Optional(words), isHand)

    void SetTarget(GameEntity& target);
    void SetWanted(bool value);  // false: another hand points already
    void Slide(Vector2 way) const;

    void OnCreated() override;
    void OnUpdate() override;

private:
    void KeepInReach();
    void Align() const;

    Subscription moves;
    bool wanted = true;
    Vector2 touch{};  // where a hand touches the thing, from the middle of its picture
    double seenAt = 0, lookAgainAt = 0;
};

// By the things that carry them.
using Arrows = OrderedMap<GameEntity*, Ref<ArrowPointer>>;

}  // namespace Game
