#pragma once

#include "engine/data/Symbol.h"

namespace UI {

// A component that wants to know when the animator of its object leaves a state that an OnAnimationExitHandler names.
class IAnimationExitListener {
public:
    virtual void OnAnimationExit(Symbol state) = 0;

protected:
    ~IAnimationExitListener() = default;
};

}  // namespace UI
