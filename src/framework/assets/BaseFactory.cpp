#include "framework/assets/BaseFactory.h"

namespace Orvalib {

void LinkFactory::AddPackage(IAssetSource& package) {
    for (const std::string_view type : assetTypes) {
        for (const AssetLink& link : package.LoadList(type)) {
            if (packages == Packages::KeptOpen) package.StayLoaded();
            if (packages == Packages::ClosedAfterStart) package.DoNotDestroy();
            AddAsset(link);
        }
    }
}

}  // namespace Orvalib
