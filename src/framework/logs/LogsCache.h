#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>

#include "engine/core/Task.h"
#include "framework/server/ServerRequest.h"

namespace Orvalib {

// Records that wait for their upload, also from run to run: files of up to a hundred lines, in a folder of the player's
// files. The oldest goes first. A worker of the cache's own writes and packs them. For a player who is offline for
// long, the oldest are dropped: what arrives at last is the latest time, without a gap.
class LogsCache {
public:
    static constexpr int lineLimit = 100;
    // In bytes. The backend refuses a package of 16 MB for ever, and then all later ones would wait behind it.
    static constexpr std::size_t longestLine = 100'000;
    static constexpr std::size_t largestCache = 10'000'000;  // bytes on the disk, besides the package that takes lines

    struct Package {
        std::int64_t timestamp = 0;  // when it was begun; no two of a cache have the same
        std::string name;            // of its file
        std::string data;            // if compressed, the Base64 of a gzip stream
        bool compressed = false;
    };

    explicit LogsCache(std::string_view directory);

    // The worker makes the line and appends it to the last file. One that fails or is too long is lost, and leaves a
    // warning.
    void AddEvent(std::function<std::string()> writeLine);

    // The oldest package takes no more lines. True once it is ready for its upload.
    bool CloseNextPackage();
    // Does the same, and waits for it if it must. Files that are gone or damaged are passed over.
    std::optional<Package> GetNextPackage();
    void DeletePackage(const std::string& name);

    int Size() const { return static_cast<int>(files.size()); }

private:
    struct File {
        std::int64_t timestamp;
        std::filesystem::path path;
        std::optional<Task<std::string>> packing;  // once it takes no more lines
    };

    File NewFile();
    void DropOldest();
    std::string LatestKey() const;

    const std::filesystem::path folder;
    std::deque<File> files;
    std::int64_t latestTimestamp = 0;
    int lines = 0;  // in the last file; 0: the next line begins a new one
    Worker writer;  // the last member: it finishes its work before the others go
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
