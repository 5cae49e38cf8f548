#include "framework/assets/AssetProvider.h"

#include <algorithm>

#include "engine/content/Content.h"

namespace Orvalib {

bool ResourcesFolderWrapper::HasContentOfTypes(const std::vector<std::string_view>& types) const {
    return std::ranges::any_of(types, [this](std::string_view type) { return !Names(type).empty(); });
}

std::vector<std::string> ResourcesFolderWrapper::Names(std::string_view type) const {
    return Content::Current().Names(type);
}

std::optional<std::string_view> ResourcesFolderWrapper::UseAsset(std::string_view type, std::string_view name) {
    return Content::Current().Find(type, name);
}

Routine EmbeddedAssetProvider::LoadResources() {
    for (IAssetsUser* user : users)
        if (content.HasContentOfTypes(user->AssetTypes())) Guard([&] { user->AddPackage(content); });
    co_return;
}

}  // namespace Orvalib
