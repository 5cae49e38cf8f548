#include "analytics/BaseAnalyticsManager.h"

namespace Orvalib {

void BaseAnalyticsManager::Send(const OACustomEvent& event) {
    if (service) service->Send(event);
    LogEvent.Raise(event);
}

// A game that reports nothing is better than one that never starts.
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
