#include "analytics/adapters/OrvaneBackendAnalyticsAdapter.h"

#include "engine/core/Frame.h"
#include "framework/modules/BaseAppManager.h"
#include "framework/server/BackendServer.h"

namespace Orvalib {

static Routine Wait(double seconds) { co_await RealSeconds(seconds); }

Routine OrvaneBackendAnalyticsAdapter::Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) {
    BackendServer& backend = *BaseAppManager::connection;
    RecordOf<AnalyticsEventData>();  // its defaults read the clock, which a worker must not
    cache.emplace(SaveFile());
    saving = Frame::Current().SaveEvent.Subscribe([this] { HandOver(); });
    if (backend.IsOnline()) tooMuchCache = co_await FirstOf(UploadLeftovers(), Wait(sendCacheOnStartTimeLimit)) == 1;
    OnConnectionStatus(backend.IsOnline());
    connectionStatus = backend.ConnectionStatus.Subscribe([this](bool online) { OnConnectionStatus(online); });
    co_await BaseOAAdapter::Init(config, categoryFilter);
}

void OrvaneBackendAnalyticsAdapter::Deliver(const std::string& category, const std::string& name,
                                            OAEventParameters parameters) {
    AnalyticsEventData record = AnalyticsEventData::OfThisMoment(category, name);
    record.eventData = parameters;
    FillEventData(record);
    QueueEventToSend(std::move(record));
}

void OrvaneBackendAnalyticsAdapter::QueueEventToSend(AnalyticsEventData record) {
    ofThisFrame.push_back(std::move(record));
}

// Waking the cache's worker takes longer than all else that a report needs. So it is woken once a frame, and once more
// when the game saves before it goes to the background.
void OrvaneBackendAnalyticsAdapter::HandOver() {
    for (AnalyticsEventData& record : std::exchange(ofThisFrame, {}))
        cache->AddEvent([record = std::move(record)] { return WriteJson(record); });
}

Routine OrvaneBackendAnalyticsAdapter::UploadOldest(bool* succeeded) {
    while (!cache->CloseNextPackage()) co_await NextFrame();
    const std::optional<LogsCache::Package> package = cache->GetNextPackage();
    if (!package) co_return;
    LogBackendRequest request(RequestKind::analytics, *package);
    co_await BaseAppManager::connection->SendRoutine(&request);
    if (request.Success()) cache->DeletePackage(package->name);
    if (succeeded) *succeeded = request.Success();
}

Routine OrvaneBackendAnalyticsAdapter::UploadLeftovers() {
    for (bool succeeded = true; succeeded && cache->Size() > 0;) co_await UploadOldest(&succeeded);
}

Routine OrvaneBackendAnalyticsAdapter::KeepUploading() {
    for (RealMoment due = clocks.real;; co_await NextFrame()) {
        if (clocks.real < due && !sendImmediate) continue;
        bool succeeded = true;
        if (cache->Size() > 0) co_await UploadOldest(&succeeded);
        if (cache->Size() == 0) tooMuchCache = false;
        due = clocks.real + (tooMuchCache ? sendInterval / 5 : sendInterval);
        // After a failure the interval is kept even with sendImmediate, or the backend would be asked in every frame.
        if (!succeeded) co_await At(due);
    }
}

void OrvaneBackendAnalyticsAdapter::OnConnectionStatus(bool online) {
    if (!online) StopRoutine(sending);
    else if (!sending) sending = StartRoutine(KeepUploading());
}

}  // namespace Orvalib
