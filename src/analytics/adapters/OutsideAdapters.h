#pragma once

#include "analytics/adapters/BaseOAAdapter.h"
#include "engine/core/Event.h"

// The destinations that are not our own. The configuration decides what each gets; these say how its kit is started
// and how an event is put to it.
namespace Orvalib {

class OutsideAdapter : public BaseOAAdapter {
protected:
    void Call(std::string_view method, OAEventParameters arguments = {}) const;
};

// App analytics. Without production analytics its object is switched off, and the service does not know it.
class MobileAnalyticsAdapter : public OutsideAdapter {
public:
    std::string_view Id() const override { return "mobile"; }
    Routine Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) override;
    void SetUserId(const std::string& id) override { Call("SetUserId", {{"id", id}}); }
    void OnCreated() override;

private:
    void Configure();
    Renames GetEventsMap() const override;
    Renames GetParametersMap() const override { return {{"levelName", "level_name"}, {"success", "success"}}; }
    void Deliver(const std::string& category, const std::string& name, OAEventParameters parameters) override;
};

// Tells where installs come from. It takes texts only, and sends only with production analytics.
class InstallTrackingAnalyticsAdapter : public OutsideAdapter {
public:
    std::string_view Id() const override { return "install"; }
    Routine Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) override;
    void SetUserId(const std::string& id) override { Call("SetCustomerUserId", {{"id", id}}); }
    void OnCreated() override;

    std::string DevKey;  // comes with the build

    FIELDS(InstallTrackingAnalyticsAdapter, DevKey, Inherited<BaseOAAdapter>(*this))

private:
    Renames GetEventsMap() const override { return {{OAEventName::Purchase, "standard_purchase"}}; }
    Renames GetParametersMap() const override;
    void Deliver(const std::string& category, const std::string& name, OAEventParameters parameters) override;
};

// A social network's app events, in every build.
class SocialAnalyticsAdapter : public OutsideAdapter {
public:
    std::string_view Id() const override { return "social"; }
    Routine Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) override;

private:
    void Deliver(const std::string& category, const std::string& name, OAEventParameters parameters) override;

    Subscription pause;
};

// Business, resource and design events; only with production analytics.
class GameMetricsAnalyticsAdapter : public OutsideAdapter {
public:
    std::string_view Id() const override { return "metrics"; }
    Routine Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) override;
    void OnCreated() override;

private:
    void Deliver(const std::string& category, const std::string& name, OAEventParameters parameters) override;
    void BusinessEvent(OAEventParameters& parameters) const;
    void ResourceEvent(std::string_view flow, OAEventParameters& parameters) const;
    void DesignEvent(const std::string& name, const OAEventParameters& parameters) const;
};

// The platform's own analytics.
class NativeAnalyticsAdapter : public OutsideAdapter {
public:
    std::string_view Id() const override { return "native"; }

private:
    void Deliver(const std::string& category, const std::string& name, OAEventParameters parameters) override;
};

}  // namespace Orvalib
