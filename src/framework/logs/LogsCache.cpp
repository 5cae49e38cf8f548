#include "framework/logs/LogsCache.h"

#include <algorithm>
#include <atomic>
#include <charconv>

#include "engine/device/Device.h"
#include "engine/device/Encoding.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/SaveTools.h"
#include "framework/persistence/SavedNumbers.h"

namespace fs = std::filesystem;

namespace Orvalib {
namespace {

void AppendLine(std::string& text, std::string_view line) {
    if (!text.empty()) text += '\n';
    text += line;
}

// A package's start time, from its file name; the file's own time changes with each line. 0 for any other name.
std::int64_t TimestampOf(const fs::path& path) {
    const std::string name = path.stem();
    std::int64_t timestamp = 0;
    std::from_chars(name.data() + name.find('_') + 1, name.data() + name.size(), timestamp);
    return timestamp;
}

}  // namespace

struct LogsCache::OpenPackage {
    std::string text;
    std::atomic<int> queuedLines = 0;
};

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
    StartPackage();
}

// The backend drops a package whose number it has had, so numbers must also rise from run to run.
std::string LogsCache::LatestKey() const { return "LogsCache_" + folder.filename().string(); }

// Each file gets a higher number than the last, even within one frame or after the clock was set back.
LogsCache::File LogsCache::NewFile() {
    latestTimestamp = std::max(TimeTools::Now().value, latestTimestamp + 1);
    return {latestTimestamp, folder / fmt::format("cache_{}.lg1", latestTimestamp)};
}

void LogsCache::StartPackage() {
    open = std::make_shared<OpenPackage>();
    lines = 0;
}

void LogsCache::CountLine(File file) {
    if (lines++ == 0) files.emplace_back();
    files.back() = std::move(file);
    if (lines >= lineLimit) StartPackage();
}

void LogsCache::AddEvent(std::string_view data) {
    const File file = lines == 0 ? NewFile() : files.back();
    file.writing.Wait();
    std::string text = open->text;
    AppendLine(text, data);
    WriteFile(file.path, GZip::Zip(text));
    open->text = std::move(text);
    CountLine(file);
}

void LogsCache::AddEventOnWorker(std::function<std::string()> writeLine) {
    if (!writer) writer.emplace();
    File file = lines == 0 ? NewFile() : files.back();
    ++open->queuedLines;
    file.writing = writer->Run([held = open, path = file.path, writeLine = std::move(writeLine)]() mutable {
        const auto package = std::move(held);  // freed here, for the task itself is kept until the upload
        Guard([&] { AppendLine(package->text, writeLine()); });
        // Of lines that come in a rush, the last one packs the file for all.
        if (--package->queuedLines == 0) Guard([&] { WriteFile(path, GZip::Zip(package->text)); });
    });
    CountLine(std::move(file));
}

bool LogsCache::CloseNextPackage() {
    if (files.size() == 1 && lines > 0) StartPackage();
    return files.empty() || files.front().writing.IsDone();
}

std::optional<LogsCache::Package> LogsCache::GetNextPackage() {
    while (!files.empty()) {
        const File file = files.front();
        if (!CloseNextPackage()) file.writing.Wait();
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
    Preferences::Current().SetString(LatestKey(), std::to_string(latestTimestamp));
    std::error_code gone;
    if (std::erase_if(files, [&](const File& file) { return file.path == name; })) fs::remove(name, gone);
}

LogBackendRequest::LogBackendRequest(RequestKind kind, const LogsCache::Package& package)
    : ServerRequest(
          kind, {{}, package.timestamp, package.data, Device::Current().deviceUniqueIdentifier, package.compressed}) {
    authRequired = false;
}

}  // namespace Orvalib
