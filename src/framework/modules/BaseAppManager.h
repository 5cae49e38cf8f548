#pragma once

#include <string_view>
#include <vector>

#include "framework/modules/BaseAppModule.h"

namespace Orvalib {

class BackendServer;
class LoadingTracker;
class SessionTracker;

// The host of the application's modules, on the object under which they all live. When it is created it gathers them,
// prepares them in the order of the tree, and then starts all at once, each when those it depends on are ready.
class BaseAppManager : public BaseComponent {
public:
    // "0.9.12" is 9012.
    static int GetVersionCode(std::string_view version);

    static inline std::vector<BaseAppModule*> modules;
    static inline BackendServer* connection = nullptr;
    static inline SessionTracker* session = nullptr;
    static inline int versionCode = 0;

    // Creates the module on a new child of the host, named after its class.
    template <class T>
    static T& AddModule(SceneObject& host) {
        return host.AddChild(ShortClassName<T>()).template Add<T>();
    }

    bool IsInitialized() const { return isInitialized; }

    // Without a tracker, loading is complete as soon as all modules are ready.
    LoadingTracker* loadingTracker = nullptr;
    bool forcePause = false;  // while set, no module begins its Init

    void OnCreated() override;
    void OnDestroyed() override;

protected:
    // Called before the modules are gathered, so that an override can add some.
    virtual void PreparingOfInitialization() {}
    // Starts the modules and ends when loading is complete.
    virtual Routine Initialize();
    // Called whenever all modules that have begun are ready; others may still be waiting.
    virtual void OnNoModulesInitInProgress() {}

    bool isInitialized = false;

private:
    Routine ModuleInitRoutine(BaseAppModule* module);
    Routine ModuleWatchProgressRoutine(BaseAppModule* module, const IProgressProvider* progressProvider);
    bool IsLoadingComplete() const;
    Routine ReportWaiting();

    int initInProgressModulesCount = 0;
};

}  // namespace Orvalib
