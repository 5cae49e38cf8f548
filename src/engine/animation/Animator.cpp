/*
 * Runs a state machine in which each state is a clip of the set. Setting a parameter marks the
 * choice as undecided and wakes the player; the next Step asks the transitions, enters the state
 * they lead to and then advances its clip. Events are raised in the middle of this and their
 * listeners may enter another state, so the code compares clipsBegun before and after to notice
 * it.
 */
#include "engine/animation/Animator.h"

#include "engine/core/ComponentClass.h"

COMPONENT(Animator)

void Animator::ResetTriggers() {
    // Removing a parameter equals setting it to 0, which is what GetFloat answers for one it does
    // not find.
    std::erase_if(parameters, [this](const Parameter& parameter) { return HasTrigger(parameter.name); });
}

void Animator::SetFloat(Symbol name, float value) {
    // An unset parameter reads as 0, so setting it to 0 stores nothing and wakes nobody.
    if (GetFloat(name) == value || !HasParameter(name)) return;
    const auto known = std::ranges::find(parameters, name, &Parameter::name);
    if (known == parameters.end()) parameters.push_back({name, value});
    else known->value = value;
    undecided = true;
    Wake();
}

float Animator::GetFloat(Symbol name) const {
    const auto known = std::ranges::find(parameters, name, &Parameter::name);
    return known == parameters.end() ? 0 : known->value;
}

void Animator::Rebind() {
    parameters.clear();
    RestoreFields();
    Wake();
}

// Switching off the component alone keeps the state, as the object is then still active in the
// tree.
void Animator::OnDisabled() {
    if (!Object().IsActiveInTree() && !keepStateWhenDisabled) Rebind();
}

Routine Animator::WaitForEnd(Ref<Animator> animator) {
    const auto runs = [&] { return animator && animator->IsActiveInTree(); };
    // A new animator has no clip until its first step.
    const auto hasBegun = [&] { return animator->clip || animator->Animations().clips.IsEmpty(); };
    // Parameters set just before the wait must first go through a step, or the wait would be for
    // the state they are about to leave.
    co_await Until([&] { return !runs() || (!animator->undecided && hasBegun()); });
    if (!runs()) co_return;
    const int begun = animator->clipsBegun;
    while (runs() && animator->clip && animator->clipsBegun == begun && (!animator->ended || animator->IsBlending()))
        co_await NextFrame();
}

bool Animator::Step(float seconds) {
    // Cleared first, so that a parameter set by a listener during this step marks it again.
    undecided = false;
    if (Animations().clips.IsEmpty()) return false;
    const bool starting = !clip;
    if (starting) Enter((*Animations().clips.begin()).key, 0, 0);
    // Transitions come before the clip's own next. In the very first step they are asked right
    // after the first state is entered, and without a blend.
    if (clip && !TakeTransition(!starting) && ended && !clip->next.IsEmpty()) Enter(clip->next, 0, 0);
    if (!clip) return false;

    const int begun = clipsBegun;
    Advance(seconds);
    // A state shows its end for one frame, so that whoever waits for it sees it.
    if (begun == clipsBegun && IsAtEnd() && !std::exchange(ended, true)) {
        StateEndedEvent.Raise(current);
        // One more step is needed, for that is where transitions with atEnd and the clip's next
        // are considered.
        return true;
    }
    return clip && (!ended || IsBlending() || clip->loop);
}

bool Animator::TakeTransition(bool blending) {
    for (const AnimationTransition& transition : Animations().transitions) {
        if (!Fits(transition)) continue;
        // Used up before Enter raises its events, so that a listener can set the same trigger
        // again without losing it.
        for (const AnimationCondition& condition : transition.when)
            if (HasTrigger(condition.parameter))
                std::erase_if(parameters, [&](const Parameter& set) { return set.name == condition.parameter; });
        Enter(transition.to, 0, blending ? transition.blend : 0);
        return true;
    }
    return false;
}

bool Animator::Fits(const AnimationTransition& transition) const {
    if (transition.atEnd && !ended) return false;
    if (!transition.from.empty() && !std::ranges::count(transition.from, current)) return false;
    bool triggered = false;
    for (const AnimationCondition& condition : transition.when) {
        if (!condition.HoldsFor(GetFloat(condition.parameter))) return false;
        triggered = triggered || HasTrigger(condition.parameter);
    }
    // Without this, a transition to Run when "Moving" that names no from would restart Run in
    // every step. A trigger may restart the current state.
    return triggered || !transition.from.empty() || transition.to != current;
}

void Animator::Enter(Symbol state, float normalizedTime, float blendSeconds) {
    if (!Animations().clips.Contains(state))
        return LogWarning("Animations '{}' on {} have no state '{}'", animations, Object().Path(), state);
    const Symbol left = current;
    Begin(state, normalizedTime, blendSeconds, true);
    ended = false;
    const int begun = clipsBegun;
    // Shown before the events, so that listeners find the object in its new state. If one of them
    // enters yet another state, the entered event of this one is dropped.
    Show();
    if (!left.IsEmpty()) StateLeftEvent.Raise(left);
    if (begun == clipsBegun) StateEnteredEvent.Raise(state);
}
