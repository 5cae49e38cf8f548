#pragma once

#include "engine/animation/AnimatedField.h"
#include "engine/animation/AnimationSet.h"
#include "engine/core/Event.h"

// What the state machine and the clip player share: one clip of a set runs over the object, on engine time, in the
// animation step of each frame. A player with nothing to do costs nothing. Switching the component off pauses it.
class AnimationPlayer : public Component {
public:
    AnimationSetName animations;
    float speed = 1;
    FIELDS(AnimationPlayer, animations, speed)

    // The player's own set if it has one, else the named set; empty without either.
    const AnimationSet& Animations() const;
    void SetAnimations(std::shared_ptr<const AnimationSet> set);

    Event<Symbol> ClipEvent;  // the clip passed one of its events

    void OnEnabled() override { Wake(); }

protected:
    // Advances the animation, and returns whether it needs another step.
    virtual bool Step(float seconds) = 0;
    void Wake();

    // Starts a clip. With `restoring`, fields that this clip does not move return to their values before any clip ran.
    void Begin(Symbol name, float normalizedTime, float blendSeconds, bool restoring);
    void Advance(float seconds);
    void Show();
    void RestoreFields();

    bool IsBlending() const { return blendLeft > 0; }
    bool IsAtEnd() const { return time >= length; }

    Symbol current;
    const AnimationClip* clip = nullptr;
    float length = 0;
    double time = 0;
    int clipsBegun = 0;

private:
    friend class AwakePlayers;

    struct Binding {
        const std::string* name;
        std::optional<AnimatedField> field;  // none if the object lacks it
        float rest = 0;
        float blendFrom = 0;
        const Curve* curve = nullptr;
        bool moves = false;
    };

    Binding& Bind(const std::string& name);
    void RaiseEvents(double from, double to);

    mutable std::shared_ptr<const AnimationSet> set;
    std::vector<Binding> bindings;
    float blendLength = 0;
    float blendLeft = 0;
    bool fresh = false;  // the events at its very start are still to come
    bool awake = false;
    bool woken = false;
};
