#pragma once

#include "engine/core/Routine.h"
#include "framework/assets/Assets.h"

namespace Orvalib {

// Takes assets of some types and later makes things of them. The resource manager owns the factories.
class BaseFactory : public IAssetsUser {
public:
    virtual ~BaseFactory() = default;

    // Runs once, after all packages are added, in parallel with the other factories.
    virtual Routine OnInit() { co_return; }
    // Asserts that the assets it was given are valid.
    virtual void Validate() const {}

    RoutineHolder* routineHolder = nullptr;  // set before OnInit
};

// A factory that keeps links to its assets and fetches them when they are asked for.
class LinkFactory : public BaseFactory {
public:
    enum class Packages { Collected, KeptOpen, ClosedAfterStart };
    LinkFactory(std::vector<std::string_view> assetTypes, Packages packages)
        : assetTypes(std::move(assetTypes)), packages(packages) {}

    std::vector<std::string_view> AssetTypes() const override { return assetTypes; }
    void AddPackage(IAssetSource& package) override;

protected:
    // A later link of the same name replaces the earlier one.
    virtual void AddAsset(const AssetLink& link) { map[link.assetName] = link; }

    AssetMap map;

private:
    const std::vector<std::string_view> assetTypes;
    const Packages packages;
};

}  // namespace Orvalib
