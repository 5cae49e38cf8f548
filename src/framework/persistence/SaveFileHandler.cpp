#include "framework/persistence/SaveFileHandler.h"

#include "engine/device/DataFolder.h"
#include "engine/device/Encoding.h"
#include "engine/device/Preferences.h"

namespace Orvalib {

std::string SaveFileHandler::Encode(std::string_view json) { return Base64::Encode(GZip::Zip(json)); }

std::string SaveFileHandler::Decode(std::string_view encodedData) { return GZip::Unzip(Base64::Decode(encodedData)); }

void SaveFileHandler::Save(std::string_view json) const { Preferences::Current().SetString(file, Encode(json)); }

Task<std::string> SaveFileHandler::Queue(std::function<std::string()> writeJson) const {
    const Task<std::string> task = RunOnWorker([writeJson = std::move(writeJson)] { return Encode(writeJson()); });
    Preferences::Current().SetString(file, task);
    return task;
}

std::optional<std::string> SaveFileHandler::Load() const {
    if (!Preferences::Current().HasKey(file)) return {};
    return Decode(Preferences::Current().GetString(file));
}

std::string SaveFileHandler::Restore() const {
    std::string copy = Preferences::Current().GetCopy(file), json = Decode(copy);
    Preferences::Current().SetString(file, std::move(copy));  // the damaged text must not become the next copy
    return json;
}

void SaveFileHandler::Clear() const { Preferences::Current().DeleteKey(file); }

void SaveFileHandler::KeepAside() const {
    if (Preferences::Current().HasKey(file)) DataFolder::KeepAside(file, Preferences::Current().GetString(file));
}

void SaveFileHandler::ReportSaveError() const { LogError("Serialize Task Error: {}", file); }

void SaveFileHandler::ReportLoadError(std::string_view message) const {
    LogError("Loading [{}] file error: {}", file, message);
    KeepAside();
}

}  // namespace Orvalib
