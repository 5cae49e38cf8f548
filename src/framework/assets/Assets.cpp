#include "framework/assets/Assets.h"

#include <ranges>

#include "engine/core/Log.h"

namespace Orvalib {

std::vector<Asset> IAssetSource::ReadAll(std::string_view contentType) {
    std::vector<Asset> assets;
    for (const AssetLink& link : LoadList(contentType)) {
        if (const auto bytes = link.Get()) assets.push_back({link.assetName, *bytes});
        link.Unload();
    }
    return assets;
}

std::vector<AssetLink> IAssetSource::LoadList(std::string_view contentType) {
    std::vector<AssetLink> links;
    for (std::string& name : Names(contentType)) links.emplace_back(*this, contentType, std::move(name));
    return links;
}

std::vector<std::string_view> TablesUser::AssetTypes() const {
    const auto types = std::views::keys(uses);
    return {types.begin(), types.end()};
}

void TablesUser::AddPackage(IAssetSource& package) {
    for (const auto& [assetType, add] : uses)
        for (const Asset& table : package.ReadAll(assetType)) Guard([&] { (this->*add)(table.bytes, table.name); });
}

void AssetKey::FromText(std::string_view text) {
    name = text.substr(0, text.find('@'));
    text.remove_prefix(std::min(name.size() + 1, text.size()));
    bundleName = text.substr(0, text.find('@'));
}

}  // namespace Orvalib
