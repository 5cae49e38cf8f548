#pragma once

#include "engine/animation/AnimationPlayer.h"

// An animation state machine. The game sets parameters; the content says which clip follows from them. A parameter that
// the content does not declare is ignored. When its object is switched off it forgets state and parameters and puts
// every field back, unless it is told to keep them.
class Animator : public AnimationPlayer {
public:
    bool keepStateWhenDisabled = false;
    FIELDS(Animator, Inherited<AnimationPlayer>(*this), keepStateWhenDisabled)

    bool HasParameter(Symbol name) const { return Animations().HasParameter(name); }
    bool HasTrigger(Symbol name) const { return Animations().HasTrigger(name); }

    // A trigger stays set until a transition uses it.
    void SetTrigger(Symbol name) { SetFloat(name, 1); }
    void ResetTriggers();
    void SetBool(Symbol name, bool value) { SetFloat(name, value); }
    void SetInteger(Symbol name, int value) { SetFloat(name, static_cast<float>(value)); }
    void SetFloat(Symbol name, float value);
    bool GetBool(Symbol name) const { return GetFloat(name) != 0; }
    float GetFloat(Symbol name) const;

    // Enters the state at once; a normalized time of 1 shows its last frame.
    void Play(Symbol state, float normalizedTime = 0) { Enter(state, normalizedTime, 0); }
    void Rebind();  // as if it had never run

    Symbol State() const { return current; }  // while it blends, the one that it goes to

    // Ends when the state that the parameters now lead to has played once or is left, or the animator stops running.
    Routine WaitForAnimationEnd() { return WaitForEnd(this); }

    Event<Symbol> StateEnteredEvent;
    Event<Symbol> StateEndedEvent;  // it has played once
    Event<Symbol> StateLeftEvent;

    void OnDisabled() override;

private:
    struct Parameter {
        Symbol name;
        float value;
    };

    static Routine WaitForEnd(Ref<Animator> animator);

    bool Step(float seconds) override;
    bool TakeTransition(bool blending);
    bool Fits(const AnimationTransition& transition) const;
    void Enter(Symbol state, float normalizedTime, float blendSeconds);

    std::vector<Parameter> parameters;  // those that were set
    bool undecided = false;             // parameters have changed since the transitions were last asked
    bool ended = false;
};
