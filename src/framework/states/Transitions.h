#pragma once

#include <functional>
#include <map>
#include <optional>

// The rules of a state machine. They are asked afresh in every step:
//
//     machine.TransitionFrom(running, IfTrue(Or(Compare(&phase, Phase::Over), Compare(&cancelled, true)), To(done)));
namespace Orvalib::Transitions {

using Transition = std::function<std::optional<int>()>;  // the state to go to, if it fires
using Property = std::function<bool()>;

inline Transition Never() {
    return [] { return std::optional<int>(); };
}
inline Transition To(int stateId) {
    return [stateId] { return std::optional(stateId); };
}

// The value must outlive the rule.
template <class T>
Property Compare(const T* value, T testValue) {
    return [value, testValue] { return *value == testValue; };
}
inline Property Or(Property first, Property second) {
    return [first, second] { return first() || second(); };
}

inline Transition Check(Property property, Transition ifTrue, Transition ifFalse) {
    return [property, ifTrue, ifFalse] { return property() ? ifTrue() : ifFalse(); };
}
inline Transition IfTrue(Property property, Transition next) { return Check(property, next, Never()); }
inline Transition IfFalse(Property property, Transition next) { return Check(property, Never(), next); }
template <class T>
Transition IfValue(const T* value, T testValue, Transition next) {
    return IfTrue(Compare(value, testValue), next);
}

// A value without a case does not fire.
template <class T>
Transition Switch(const T* value, std::map<T, Transition> cases) {
    return [value, cases] {
        const auto found = cases.find(*value);
        return found == cases.end() ? std::nullopt : found->second();
    };
}

}  // namespace Orvalib::Transitions
