#include "analytics/BaseAnalyticsManager.h"

namespace Orvalib {

void BaseAnalyticsManager::Send(const OACustomEvent& event) {
    if (service) service->Send(event);
    LogEvent.Raise(event);
}

// Without a configuration the module still initializes and sends nothing, so that the game can start.
Routine BaseAnalyticsManager::Init() {
    if (!config) LogError("no config fetched");
    co_await service->Init(config.value_or(OrvaneAnalyticsConfig()), CreateOACategoryFilter());
    isInitialized = true;
}

void BaseAnalyticsManager::AddPackage(IAssetSource& package) {
    for (const Asset& asset : package.ReadAll(AssetType::AnalyticsCSV))
        config = OrvaneAnalyticsConfig::Read(asset.bytes, asset.name);
}

}  // namespace Orvalib
