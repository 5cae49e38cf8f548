#pragma once

#include "engine/core/Routine.h"
#include "framework/assets/Assets.h"

namespace Orvalib {

// Finds the packages at the start of the game and hands them to the asset users.
class AbstractAssetProvider {
public:
    explicit AbstractAssetProvider(std::vector<IAssetsUser*> users) : users(std::move(users)) {}
    virtual ~AbstractAssetProvider() = default;

    virtual Routine LoadResources() = 0;
    // Called after the factories have initialised.
    virtual void OnAppInitialized() {}
    virtual float Progress() const { return 0; }

protected:
    const std::vector<IAssetsUser*> users;
};

// The content that is shipped with the program, as one package that is always open.
class ResourcesFolderWrapper : public IAssetSource {
public:
    bool HasContentOfTypes(const std::vector<std::string_view>& types) const;

private:
    std::vector<std::string> Names(std::string_view type) const override;
    std::optional<std::string_view> UseAsset(std::string_view type, std::string_view name) override;
};

// For builds that never take content from elsewhere.
class EmbeddedAssetProvider : public AbstractAssetProvider {
public:
    using AbstractAssetProvider::AbstractAssetProvider;

    Routine LoadResources() override;

private:
    ResourcesFolderWrapper content;
};

}  // namespace Orvalib
