#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>

#include "engine/core/Task.h"
#include "framework/server/ServerRequest.h"

namespace Orvalib {

// Records that wait for their upload, also from run to run: gzip files of up to a hundred lines, in a folder of the
// player's files. The oldest goes first.
class LogsCache {
public:
    static constexpr int lineLimit = 100;

    struct Package {
        std::int64_t timestamp = 0;  // when it was begun; no two of a cache have the same
        std::string name;            // of its file
        std::string data;            // if compressed, the Base64 of a gzip stream
        bool compressed = false;
    };

    explicit LogsCache(std::string_view directory);

    // One line. Throws when the disk refuses; the line is then lost, and the package as it was.
    void AddEvent(std::string_view data);

    // The cache's own worker makes the line and stores it, after all that came before; what fails there is logged.
    void AddEventOnWorker(std::function<std::string()> writeLine);

    // The oldest package takes no more lines. True once all that it has are on the disk.
    bool CloseNextPackage();
    // The package takes no more lines from now on. Files that are gone or damaged are passed over.
    std::optional<Package> GetNextPackage();
    void DeletePackage(const std::string& name);

    int Size() const { return static_cast<int>(files.size()); }

private:
    struct File {
        std::int64_t timestamp;
        std::filesystem::path path;
        Task<> writing;  // its last line
    };
    struct OpenPackage;

    File NewFile();
    void StartPackage();
    void CountLine(File file);
    std::string LatestKey() const;

    const std::filesystem::path folder;
    std::deque<File> files;
    std::int64_t latestTimestamp = 0;
    std::shared_ptr<OpenPackage> open;  // the last file, while that takes lines
    int lines = 0;
    std::optional<Worker> writer;
};

struct LogBackendData : BaseRequestData {
    std::int64_t packageId = 0;
    std::string events;
    std::string deviceId;
    bool compressed = false;

    FIELDS(LogBackendData, packageId, events, deviceId, compressed, Inherited<BaseRequestData>(*this))
};

// Uploads a package, also for a player who is not registered.
class LogBackendRequest : public ServerRequest<NoData, LogBackendData> {
public:
    LogBackendRequest(RequestKind kind, const LogsCache::Package& package);
};

}  // namespace Orvalib
