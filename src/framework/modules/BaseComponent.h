#pragma once

#include <string>

#include "engine/core/Object.h"
#include "engine/core/TypeIndex.h"

namespace Orvalib {

// What plain objects run their routines on.
using IRoutineHolder = RoutineHolder;

// The base of the game's components. It can see to it that the parts it needs are there.
class BaseComponent : public Component {
public:
    // Its name in loading statistics and analytics.
    virtual std::string AnalyticsName() const { return ShortClassName(typeid(*this)); }

    // Keeps a child that is set; else takes the first T here or below; else makes a child object with one.
    template <class T>
    T& RequireChild(Ref<T>& child, std::string name = ShortClassName<T>()) {
        if (!child) child = Object().FirstInTree<T>();
        if (!child) child = &Object().AddChild(std::move(name)).template Add<T>();
        return *child;
    }

    // The same, but only a T on an object of this name will do, and a child that is set gets the name.
    template <class T>
    T& RequireChildWithName(Ref<T>& child, const std::string& name) {
        for (T* found : Object().GetInTree<T>())
            if (!child && found->Object().name == name) child = found;
        if (!child) child = &Object().AddChild(name).template Add<T>();
        child->Object().name = name;
        return *child;
    }

    // The T on the same object, added when it is missing.
    template <class T>
    T& RequireComponent() {
        T* found = Object().Get<T>();
        return found ? *found : Object().Add<T>();
    }
    template <class T>
    T& RequireComponent(Ref<T>& component) {
        if (!component) component = &RequireComponent<T>();
        return *component;
    }
};

}  // namespace Orvalib
