#pragma once

#include <filesystem>

#include "framework/assets/Assets.h"
#include "framework/assets/BundleInfo.h"

class Package;

namespace Orvalib {

// Where the wanted version of a bundle is.
enum class BundleState { Streaming, Cache, NonLocal };

enum class BundleUsageMode {
    Static,       // opened at the end of start-up and never closed
    Dynamic,      // closed by the collector while none of its assets is in use
    DontDestroy,  // closed at the end of start-up
};

// A bundle as a package for asset users. It opens when an asset is first fetched and counts the uses of each. Closing
// gives its memory back; what was fetched from it stays readable.
class BundleWrapper : public IAssetSource {
public:
    BundleWrapper(BundleInfo info, BundleState state, std::filesystem::path file)
        : info(std::move(info)), state(state), file(std::move(file)) {}

    void StayLoaded() override { mode = BundleUsageMode::Static; }
    void DoNotDestroy() override;
    BundleUsageMode UsageMode() const { return mode; }

    bool IsLoaded() const override { return bundle; }
    void LoadBundleFromDisk() override;
    void Unload();

    int Usages() const { return usages.Count(); }  // assets that are in use

    const BundleInfo info;
    const BundleState state;
    const std::filesystem::path file;

private:
    std::vector<std::string> Names(std::string_view type) const override;
    std::optional<std::string_view> UseAsset(std::string_view type, std::string_view name) override;
    void UnloadAsset(std::string_view type, std::string_view name) override { ChangeUsages(type, name, -1); }
    void ChangeUsages(std::string_view type, std::string_view name, int amount);

    const Package* bundle = nullptr;  // while it is open
    OrderedMap<std::string, int> usages;
    BundleUsageMode mode = BundleUsageMode::Dynamic;
};

}  // namespace Orvalib
