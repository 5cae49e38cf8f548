#include "framework/persistence/SaveFileHandler.h"

#include "engine/device/DataFolder.h"
#include "engine/device/Encoding.h"
#include "engine/device/Preferences.h"

namespace Orvalib {

std::string SaveFileHandler::Encode(std::string_view json) { return Base64::Encode(GZip::Zip(json)); }

std::string SaveFileHandler::Decode(std::string_view encodedData) { return GZip::Unzip(Base64::Decode(encodedData)); }

void SaveFileHandler::Save(std::string json, bool immediate) {
    if (!immediate) return queue.push_back(RunOnWorker([json = std::move(json)] { return Encode(json); }));
    Preferences::Current().SetString(file, Encode(json));
    queue.clear();
}

Task<std::string> SaveFileHandler::Queue(std::function<std::string()> writeJson) {
    return queue.emplace_back(RunOnWorker([writeJson = std::move(writeJson)] { return Encode(writeJson()); }));
}

std::optional<std::string> SaveFileHandler::Load() const {
    if (!Preferences::Current().HasKey(file)) return {};
    return Decode(Preferences::Current().GetString(file));
}

void SaveFileHandler::Clear() {
    queue.clear();
    Preferences::Current().DeleteKey(file);
}

void SaveFileHandler::WritePacked(Wait wait) {
    for (; !queue.empty() && (wait == Wait::ForAll || queue.front().IsDone()); queue.pop_front()) {
        try {
            Preferences::Current().SetString(file, std::move(queue.front().Result()));
        } catch (const std::exception&) {
            ReportSaveError();
        }
    }
}

void SaveFileHandler::ReportSaveError() const { LogError("Serialize Task Error: {}", file); }

void SaveFileHandler::ReportLoadError(std::string_view message) const {
    LogError("Loading [{}] file error: {}", file, message);
    DataFolder::KeepAside(file, Preferences::Current().GetString(file));
}

}  // namespace Orvalib
