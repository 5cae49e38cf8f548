#pragma once

#include "framework/assets/BaseAssetComponent.h"
#include "framework/assets/BaseFactory.h"

namespace Orvalib {

// Makes views from the templates of its asset types, by name; a view that waits in a pool is used first.
class BaseViewFactory : public LinkFactory {
public:
    struct Settings {
        std::vector<std::string_view> assetTypes;
        Packages packages = Packages::KeptOpen;
        bool isPoolInUse = true;
        std::vector<std::string_view> alwaysPooled;      // also when the pool is not in use
        std::vector<std::string_view> preloadingAssets;  // their packages are opened at the start, and stay in use
        std::string_view lostError;  // logged before a name without a template, in place of making a placeholder
    };
    explicit BaseViewFactory(Settings settings);

    // A name without a template gives a bare view called "DummyView NAME", or none where there is a `lostError`. Throws
    // DataError when the template's root has no such view. With an `externalMap` that one is the view's pool.
    template <class View>
    View* CreateView(std::string_view name, SceneObject& parent, PoolsMap* externalMap = nullptr) {
        const auto isView = [](BaseAssetComponent* made) -> bool { return dynamic_cast<View*>(made); };
        if (BaseAssetComponent* view = Create(name, parent, externalMap, isView)) return static_cast<View*>(view);
        return CreateDummyView<View>(parent, name);
    }

    template <class View>
    View* CreateDummyView(SceneObject& parent, std::string_view lostName) {
        SceneObject* dummy = CreateDummyObject(parent, lostName);
        return dummy ? &dummy->Add<View>() : nullptr;
    }

    bool HasView(std::string_view name) const { return map.Contains(name); }
    std::vector<std::string> Names() const;

    void Preload(std::string_view name) const;
    // Gives up one use of a template.
    void Unload(std::string_view name) const;

    void ClearPool() { poolMap.Clear(); }
    void Clear() { map.Clear(); }

    Routine OnInit() override;

private:
    using IsView = bool (*)(BaseAssetComponent* made);
    BaseAssetComponent* Create(std::string_view name, SceneObject& parent, PoolsMap* externalMap, IsView isView);
    SceneObject* CreateDummyObject(SceneObject& parent, std::string_view lostName) const;

    const Settings settings;
    PoolsMap poolMap;  // its views wait under the resource manager's object
};

}  // namespace Orvalib
