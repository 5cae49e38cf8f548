#include "framework/logs/LogsCache.h"

#include <algorithm>
#include <charconv>

#include "engine/device/Device.h"
#include "engine/device/Encoding.h"
#include "framework/persistence/SaveTools.h"

namespace fs = std::filesystem;

namespace Orvalib {
namespace {

// It stands in the name, since a file is written anew for each line. Files of other names come first.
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
    std::ranges::sort(files);
    if (!files.empty()) latestTimestamp = files.back().timestamp;
}

// The clock stands still within a frame, and may be set back.
LogsCache::File LogsCache::NewFile() {
    latestTimestamp = std::max(TimeTools::Now(), latestTimestamp + 1);
    return {latestTimestamp, folder / fmt::format("cache_{}.lg1", latestTimestamp)};
}

void LogsCache::StartPackage() {
    currentFile.clear();
    lines = 0;
}

void LogsCache::AddEvent(std::string_view data) {
    const File file = lines == 0 ? NewFile() : files.back();
    std::string text = fmt::format("{}{}{}", currentFile, lines == 0 ? "" : "\n", data);
    WriteFile(file.path, GZip::Zip(text));
    currentFile = std::move(text);
    if (lines++ == 0) files.push_back(file);
    if (lines >= lineLimit) StartPackage();
}

std::optional<LogsCache::Package> LogsCache::GetNextPackage() {
    while (!files.empty()) {
        const File file = files.front();
        if (files.size() == 1) StartPackage();
        try {
            const std::string stream = ReadFile(file.path);
            GZip::Unzip(stream);  // the backend would refuse a damaged one for ever
            return Package{file.timestamp, file.path, Base64::Encode(stream), true};
        } catch (const std::runtime_error& error) {
            LogWarning("The log package {} is dropped: {}", file.path.filename().string(), error.what());
            DeletePackage(file.path);
        }
    }
    return {};
}

void LogsCache::DeletePackage(const std::string& name) {
    if (!files.empty() && files.back().path == name) StartPackage();
    std::error_code gone;
    if (std::erase_if(files, [&](const File& file) { return file.path == name; })) fs::remove(name, gone);
}

LogBackendRequest::LogBackendRequest(RequestKind kind, const LogsCache::Package& package)
    : ServerRequest(
          kind, {{}, package.timestamp, package.data, Device::Current().deviceUniqueIdentifier, package.compressed}) {
    authRequired = false;
}

}  // namespace Orvalib
