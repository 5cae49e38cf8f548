#pragma once

#include <functional>
#include <optional>

#include "framework/logs/LogsCache.h"
#include "framework/modules/BaseAppModule.h"

namespace Orvalib {

// Where the player is.
struct AppState {
    std::optional<std::string> stage, dialog, dialogTab;
    FIELDS(AppState, stage, dialog, dialogTab)
};

// The module that knows it, and who the player is. Without one, records say neither.
class BaseAppStateTracker : public BaseAppModule {
public:
    virtual AppState State() const = 0;
    virtual std::optional<std::string> UserId() const = 0;
};

// Reports technical records of one kind to the backend's system log. With a cache they wait on the disk until they have
// arrived; without one each is sent once.
class BaseLogHandler : public BaseAppModule {
public:
    BaseLogHandler(RequestKind eventName, std::string cacheFile)
        : cacheFile(std::move(cacheFile)), eventName(eventName) {}

    // A worker writes the JSON, so the payload is a plain record.
    template <class T>
    void Log(T data) {
        AddRecord([data = std::move(data)] { return WriteJson(data); });
    }

    bool debug = false;     // every record is also logged
    float interval = 5;     // seconds between two uploads
    std::string cacheFile;  // the cache's folder; empty for none

    FIELDS(BaseLogHandler, debug, interval, cacheFile)

    void Prepare() override;
    Routine Init() override;

protected:
    bool logging = true;  // else uploading ends when the cache is empty

private:
    void AddRecord(std::function<std::string()> writeData);
    Routine SendOnce(Task<std::string> writing);
    Routine Upload();

    const RequestKind eventName;
    std::optional<LogsCache> cacheHandler;
};

}  // namespace Orvalib
