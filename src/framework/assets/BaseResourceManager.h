#pragma once

#include <memory>

#include "framework/assets/AssetProvider.h"
#include "framework/assets/BaseFactory.h"
#include "framework/modules/BaseAppModule.h"

namespace Orvalib {

// The module that brings the content in. Its factories get their packages first, in the order in which they were added,
// then the modules that are asset users; when the factories have initialised, so has this.
class BaseResourceManager : public BaseAppModule, public IProgressProvider {
public:
    static inline BaseResourceManager* instance = nullptr;

    ~BaseResourceManager() override;

    template <class T, class... Args>
    T* AddFactory(Args&&... args) {
        return static_cast<T*>(factories.emplace_back(std::make_unique<T>(std::forward<Args>(args)...)).get());
    }
    const std::vector<std::unique_ptr<BaseFactory>>& Factories() const { return factories; }

    // While it is off, no bundle is closed for being unused.
    bool IsGarbageCollectionOn() const { return isGarbageCollectionOn; }
    void SetGarbageCollectionOn(bool on);

    Routine Init() override;
    float Progress() const override { return assetProvider ? assetProvider->Progress() / 2 : 0; }

private:
    std::unique_ptr<AbstractAssetProvider> CreateProvider();
    std::vector<IAssetsUser*> GatherUsers() const;

    std::unique_ptr<AbstractAssetProvider> assetProvider;
    std::vector<std::unique_ptr<BaseFactory>> factories;
    bool isGarbageCollectionOn = true;
};

}  // namespace Orvalib
