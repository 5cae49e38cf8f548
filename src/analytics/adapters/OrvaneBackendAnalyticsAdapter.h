#pragma once

#include "analytics/adapters/AnalyticsEventData.h"
#include "analytics/adapters/BaseOAAdapter.h"
#include "framework/logs/LogsCache.h"

namespace Orvalib {

// Our own backend as a destination. Every event becomes a line in a cache on the disk; its packages are uploaded one at
// a time, the oldest first, and leave the disk only when the backend has them.
class OrvaneBackendAnalyticsAdapter : public BaseOAAdapter {
public:
    ~OrvaneBackendAnalyticsAdapter() { HandOver(); }

    // First sends what earlier runs left unsent, for as long as the start of the game can wait.
    Routine Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) override;
    void OnLateUpdate() override { HandOver(); }

    int CachedPackages() const { return cache ? cache->Size() : 0; }

    float sendInterval = 5;               // seconds between two uploads; a fifth of that while old packages are left
    float sendCacheOnStartTimeLimit = 2;  // seconds that the start of the game waits for the uploads of earlier runs

    FIELDS(OrvaneBackendAnalyticsAdapter, sendInterval, sendCacheOnStartTimeLimit, Inherited<BaseOAAdapter>(*this))

protected:
    virtual std::string_view SaveFile() const = 0;  // the cache's folder
    virtual void FillEventData(AnalyticsEventData& record) const = 0;

    OAValueRules Rules() const override { return {true, true, true}; }
    void Deliver(const std::string& category, const std::string& name, OAEventParameters parameters) override;
    void QueueEventToSend(AnalyticsEventData record);

    bool sendImmediate = false;  // no pause between uploads

private:
    void HandOver();
    Routine UploadOldest(bool* succeeded = nullptr);
    Routine UploadLeftovers();
    Routine KeepUploading();
    void OnConnectionStatus(bool online);

    std::optional<LogsCache> cache;
    std::vector<AnalyticsEventData> ofThisFrame;
    bool tooMuchCache = false;
    RoutineRef sending;  // while online
    Subscription connectionStatus, saving;
};

}  // namespace Orvalib
