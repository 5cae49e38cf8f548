#pragma once

#include "analytics/OrvaneAnalyticsEvent.h"
#include "analytics/OrvaneAnalyticsService.h"
#include "analytics/mapping/OrvaneAnalyticsConfig.h"
#include "engine/core/Event.h"
#include "framework/assets/Assets.h"
#include "framework/modules/BaseAppModule.h"

namespace Orvalib {

// The module through which all events go. It takes the configuration from the content, the last one whole, and starts
// the service of its object with it.
class BaseAnalyticsManager : public BaseAppModule, public IAssetsUser {
public:
    void Send(const OACustomEvent& event);

    Event<const OACustomEvent&> LogEvent;  // after the service has had it

    void Prepare() override { RequireComponent(service); }
    Routine Init() override;
    std::vector<std::string_view> AssetTypes() const override { return {AssetType::AnalyticsCSV}; }
    void AddPackage(IAssetSource& package) override;

protected:
    virtual OACategoryFilter CreateOACategoryFilter() const { return {}; }

    Ref<OrvaneAnalyticsService> service;

private:
    std::optional<OrvaneAnalyticsConfig> config = OrvaneAnalyticsConfig();
};

}  // namespace Orvalib
