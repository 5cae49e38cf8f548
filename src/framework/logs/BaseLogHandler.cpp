/*
 * Turns log events into JSON records and brings them to the server. AddRecord captures the state
 * of the moment and leaves the writing to a later task. With a cache file, records go into the
 * cache, from which Upload sends them in packages; without one, SendOnce sends each by itself.
 * Prepare must come before Init, which starts Upload only if the cache exists.
 */
#include "framework/logs/BaseLogHandler.h"

#include "engine/core/Version.h"
#include "engine/data/RawJson.h"
#include "engine/device/Device.h"
#include "framework/GameConfig.h"
#include "framework/modules/BaseAppManager.h"
#include "framework/server/BackendServer.h"
#include "framework/utils/Constants.h"
#include "framework/utils/EnumTools.h"

namespace Orvalib {
namespace {

struct SystemLogData {
    std::optional<std::string> userId;
    std::int64_t timeFromStartup = TimeTools::Now() - TimeTools::startTime;
    UnixMoment clientTime = TimeTools::Now();
    std::string project;
    std::string clientVersion = applicationVersion;
    std::string platform{Constants::Platform::GetPlatformString()};
    std::string os;
    std::string device;
    AppState context;
    RawJson data;

    FIELDS(SystemLogData, userId, timeFromStartup, clientTime, project, clientVersion, platform, os, device, context,
           data)
};

SystemLogData RecordOfNow() {
    SystemLogData record{.project = GameConfig::buildConfig.projectCode,
                         .os = Device::Current().operatingSystem,
                         .device = Device::Current().deviceModel};
    // If several modules are trackers, the last one wins; with none, the user stays unset and the
    // context keeps its default.
    for (const BaseAppModule* module : BaseAppManager::modules) {
        if (const auto* tracker = dynamic_cast<const BaseAppStateTracker*>(module)) {
            record.userId = tracker->UserId();
            record.context = tracker->State();
        }
    }
    return record;
}

}  // namespace

void BaseLogHandler::Prepare() {
    RecordOf<SystemLogData>();  // its defaults read the clock, which a worker must not
    if (!cacheFile.empty()) cacheHandler.emplace(cacheFile);
}

Routine BaseLogHandler::Init() {
    if (cacheHandler && BaseAppManager::connection) StartRoutine(Upload());
    return BaseAppModule::Init();
}

void BaseLogHandler::AddRecord(std::function<std::string()> writeData) {
    // The record is made here, so its times are those of the event, not of the writing. Kind and
    // debug are copied, so the lambda doesn't need this object.
    auto writeRecord = [record = RecordOfNow(), writeData = std::move(writeData), kind = eventName,
                        debug = debug]() mutable {
        record.data.text = writeData();
        std::string json = WriteJson(record);
        if (debug) LogInfo("{}: {}", EnumTools::NameOf(kind), json);
        return json;
    };
    if (cacheHandler) cacheHandler->AddEvent(std::move(writeRecord));
    else StartRoutine(SendOnce(RunOnWorker(std::move(writeRecord))));
}

Routine BaseLogHandler::SendOnce(Task<std::string> writing) {
    co_await Until([&] { return writing.IsDone(); });
    // The package gets the time at which writing was done, while the record inside keeps that of
    // the event. Without a connection the record is dropped.
    const LogsCache::Package package{.timestamp = TimeTools::Now().value, .data = writing.Result()};
    if (BackendServer* server = BaseAppManager::connection)
        server->Send(std::make_shared<LogBackendRequest>(eventName, package));
}

Routine BaseLogHandler::Upload() {
    while (true) {
        co_await Seconds(interval);
        while (!cacheHandler->CloseNextPackage()) co_await NextFrame();
        if (const std::optional<LogsCache::Package> package = cacheHandler->GetNextPackage()) {
            LogBackendRequest request(eventName, *package);
            // The request lives in the coroutine's frame, so the pointer stays valid while the
            // routine waits.
            co_await BaseAppManager::connection->SendRoutine(&request);
            // A package leaves the cache only after a successful request; a failed one is left
            // there for a later round.
            if (request.Success()) cacheHandler->DeletePackage(package->name);
        } else if (!logging) {
            // Ends only when logging is off and no package is left, so what was cached before
            // still goes out.
            co_return;
        }
    }
}

}  // namespace Orvalib
