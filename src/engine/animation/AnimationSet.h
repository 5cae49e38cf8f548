#pragma once

#include <memory>

#include "engine/animation/Curve.h"
#include "engine/content/AssetName.h"

// What content/animations holds; its README tells the form.

// Curves over the fields of an object, its children and their components.
struct AnimationClip {
    float length = 0;  // none: until its last key or event
    bool loop = false;
    Symbol next;  // in a state machine: the state that follows its end
    OrderedMap<std::string, Curve> tracks;
    OrderedMap<Symbol, float> events;  // by name, with their time

    float Length() const;

    FIELDS(AnimationClip, length, loop, next, tracks, events)
};

// "Appear", "Moving", "not Moving", "State = 2", "State != 2", "Progress > 0.5", "Progress < 1".
struct AnimationCondition {
    enum class Test { Equal, Unequal, Greater, Less };

    Symbol parameter;
    Test test = Test::Unequal;
    float value = 0;

    bool HoldsFor(float actual) const;

    std::string ToText() const;
    void FromText(std::string_view text);
};

struct AnimationTransition {
    std::vector<Symbol> from;  // none: from any other state, and with a trigger also from its own
    Symbol to;
    std::vector<AnimationCondition> when;
    bool atEnd = false;  // not before the state has played once
    float blend = 0;     // seconds

    FIELDS(AnimationTransition, from, to, when, atEnd, blend)
};

// Clips by name. To a state machine each is a state, and it starts in the first.
struct AnimationSet {
    static constexpr char assetType[] = "Animations";

    std::vector<Symbol> triggers, bools, numbers;
    OrderedMap<Symbol, AnimationClip> clips;
    std::vector<AnimationTransition> transitions;  // the first that fits is taken

    // Loads a set that all its players share. A missing set is logged and comes back empty.
    static std::shared_ptr<const AnimationSet> Load(Symbol name);

    bool HasTrigger(Symbol name) const;
    bool HasParameter(Symbol name) const;

    FIELDS(AnimationSet, triggers, bools, numbers, clips, transitions)
};

using AnimationSetName = AssetName<AnimationSet::assetType>;
