#pragma once

#include <functional>
#include <vector>

#include "framework/modules/BaseComponent.h"

namespace Orvalib {

// A service of the game that lives for the whole run: profile, resources, dialogs. BaseAppManager starts it.
class BaseAppModule : public BaseComponent {
public:
    // Names the modules that must be initialized before Init begins. One that does not exist is an error, and this
    // module never starts. As a rule, the line that puts the module into the program sets it.
    std::function<std::vector<BaseAppModule*>()> Dependencies = [] { return std::vector<BaseAppModule*>(); };

    // Its share of the loading bar.
    virtual float LoadingProgressWeight() const { return 1; }
    virtual bool IsInitialized() const { return isInitialized; }

    // Runs for every module before the first Init.
    virtual void Prepare() {}
    // An override sets isInitialized itself, as a rule at its end.
    virtual Routine Init() {
        isInitialized = true;
        co_return;
    }

protected:
    bool isInitialized = false;
};

// A module that can tell how far its Init has come, from 0 to 1.
class IProgressProvider {
public:
    virtual float Progress() const = 0;

protected:
    ~IProgressProvider() = default;
};

}  // namespace Orvalib
