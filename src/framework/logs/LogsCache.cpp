#include "framework/logs/LogsCache.h"

#include <algorithm>
#include <charconv>

#include "engine/device/Device.h"
#include "engine/device/Encoding.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/SaveTools.h"
#include "framework/persistence/SavedNumbers.h"

namespace fs = std::filesystem;

namespace Orvalib {
namespace {

// Only a warning, because an error would become a record that cannot be stored either.
void AppendLine(const fs::path& path, const std::function<std::string()>& writeLine) try {
    const std::string line = writeLine();
    if (line.size() > LogsCache::longestLine) throw DataError(fmt::format("it has {} bytes", line.size()));
    AppendToFile(path, line + '\n');
} catch (const std::exception& error) {
    LogWarning("A line for {} is lost: {}", path.filename().string(), error.what());
}

// Empty for a package that is gone or damaged, which the backend would refuse for ever. Those of earlier versions were
// packed on the disk.
std::string Pack(const fs::path& path) try {
    std::string bytes = ReadFile(path);
    if (bytes.starts_with("\x1F\x8B")) {
        GZip::Unzip(bytes);
        return Base64::Encode(bytes);
    }
    const std::size_t end = bytes.rfind('\n');  // the game may have ended in the middle of the last line
    if (end == bytes.npos) throw DataError("it has no whole line");
    return Base64::Encode(GZip::Zip(bytes.substr(0, end)));
} catch (const std::exception& error) {
    LogWarning("The log package {} is dropped: {}", path.filename().string(), error.what());
    return {};
}

std::size_t SizeOf(const fs::path& path) {
    std::error_code gone;
    const std::uintmax_t size = fs::file_size(path, gone);
    return gone ? 0 : size;
}

// A package's start time, from its file name; the file's own time changes with each line. 0 for any other name.
std::int64_t TimestampOf(const fs::path& path) {
    const std::string name = path.stem();
    std::int64_t timestamp = 0;
    std::from_chars(name.data() + name.find('_') + 1, name.data() + name.size(), timestamp);
    return timestamp;
}

}  // namespace

LogsCache::LogsCache(std::string_view directory) : folder(FileTools::DataPath() / directory) {
    std::error_code ignored;  // the first line that cannot be stored will tell
    fs::create_directories(folder, ignored);
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, ignored))
        if (entry.path().extension() == unfinishedFileExtension) fs::remove(entry, ignored);
        else if (entry.is_regular_file()) files.push_back({TimestampOf(entry), entry});
    std::ranges::sort(files, {}, [](const File& file) { return std::tie(file.timestamp, file.path); });

    const std::string latest = Preferences::Current().GetString(LatestKey());
    std::from_chars(latest.data(), latest.data() + latest.size(), latestTimestamp);
    if (!files.empty()) latestTimestamp = std::max(latestTimestamp, files.back().timestamp);
    latestTimestamp = std::min(latestTimestamp, SavedNumbers::largestTime);
}

// The backend drops a package whose number it has had, so numbers must also rise from run to run.
std::string LogsCache::LatestKey() const { return "LogsCache_" + folder.filename().string(); }

// Each file gets a higher number than the last, even within one frame or after the clock was set back.
LogsCache::File LogsCache::NewFile() {
    latestTimestamp = std::max(TimeTools::Now().value, latestTimestamp + 1);
    return {latestTimestamp, folder / fmt::format("cache_{}.lg1", latestTimestamp)};
}

// The worker removes them, for it may still have lines for the last one.
void LogsCache::DropOldest() {
    std::size_t size = 0;
    for (const File& file : files) size += SizeOf(file.path);
    for (; size > largestCache; files.pop_front()) {
        const fs::path& oldest = files.front().path;
        LogWarning("The log package {} is dropped: too many wait for their upload", oldest.filename().string());
        size -= SizeOf(oldest);
        writer.Run([oldest] {
            std::error_code gone;
            fs::remove(oldest, gone);
        });
    }
}

void LogsCache::AddEvent(std::function<std::string()> writeLine) {
    if (lines == 0) {
        DropOldest();
        files.push_back(NewFile());
    }
    lines = (lines + 1) % lineLimit;
    writer.Run([path = files.back().path, writeLine = std::move(writeLine)] { AppendLine(path, writeLine); });
}

bool LogsCache::CloseNextPackage() {
    if (files.empty()) return true;
    File& next = files.front();
    if (!next.packing) {
        if (files.size() == 1) lines = 0;
        next.packing = writer.Run([path = next.path] { return Pack(path); });
    }
    return next.packing->IsDone();
}

std::optional<LogsCache::Package> LogsCache::GetNextPackage() {
    while (!files.empty()) {
        CloseNextPackage();
        const File& next = files.front();
        const std::string& data = next.packing->Result();
        if (!data.empty()) return Package{next.timestamp, next.path, data, true};
        DeletePackage(next.path);
    }
    return {};
}

void LogsCache::DeletePackage(const std::string& name) {
    Preferences::Current().SetString(LatestKey(), std::to_string(latestTimestamp));
    std::error_code gone;
    if (std::erase_if(files, [&](const File& file) { return file.path == name; })) fs::remove(name, gone);
}

LogBackendRequest::LogBackendRequest(RequestKind kind, const LogsCache::Package& package)
    : ServerRequest(
          kind, {{}, package.timestamp, package.data, Device::Current().deviceUniqueIdentifier, package.compressed}) {
    authRequired = false;
    isReport = true;
}

}  // namespace Orvalib
