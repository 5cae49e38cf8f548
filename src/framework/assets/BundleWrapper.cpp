#include "framework/assets/BundleWrapper.h"

#include "engine/content/Content.h"
#include "engine/content/Package.h"

namespace Orvalib {

void BundleWrapper::DoNotDestroy() {
    if (mode == BundleUsageMode::Dynamic) mode = BundleUsageMode::DontDestroy;
}

void BundleWrapper::LoadBundleFromDisk() try {
    if (!bundle) bundle = &Content::Current().Open(file);
} catch (const DataError& error) {
    LogError("Error loading local path for {}: {}", info.name, error.what());
}

void BundleWrapper::Unload() {
    if (bundle) std::exchange(bundle, nullptr)->Release();
}

std::vector<std::string> BundleWrapper::Names(std::string_view type) const {
    std::vector<std::string> names;
    if (const auto* ofType = info.content.Find(type))
        for (const auto [name, path] : *ofType) names.push_back(name);
    return names;
}

std::optional<std::string_view> BundleWrapper::UseAsset(std::string_view type, std::string_view name) {
    LoadBundleFromDisk();
    ChangeUsages(type, name, +1);
    const std::string& path = *info.content.Find(type)->Find(name);
    const std::string_view* bytes = bundle ? bundle->OfType(type).Find(path) : nullptr;
    return bytes ? std::optional(*bytes) : std::nullopt;
}

void BundleWrapper::ChangeUsages(std::string_view type, std::string_view name, int amount) {
    const std::string key = fmt::format("{}/{}", type, name);
    if ((usages[key] += amount) < 1) usages.Remove(key);
}

}  // namespace Orvalib
