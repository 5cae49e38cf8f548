#include "framework/persistence/PersistenceIOManager.h"

#include <fmt/chrono.h>

#include <algorithm>

#include "engine/core/Version.h"
#include "engine/device/Encoding.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/persistence/SaveTools.h"
#include "framework/utils/TimeTools.h"

namespace fs = std::filesystem;

namespace Orvalib {
namespace {

constexpr std::string_view archiveExtension = ".pv";
constexpr PKey::Type progress[] = {PKey::Type::Game};

bool IsAmong(std::span<const PKey::Type> types, PKey::Type type) {
    return std::ranges::find(types, type) != types.end();
}

// Also the keys of levels that this run has not visited.
void RegisterKeysOfAllRuns() {
    PersistenceManager::FinishSaving();
    PKey::Load();
}

std::string FileName(const PersistenceArchive::ArchiveInfo& info) {
    const std::tm time = fmt::gmtime(static_cast<std::time_t>(info.time / TimeTools::SECOND));
    return fmt::format("{}-{:%M-%S_%d-%m-%y}{}", time.tm_hour, time, archiveExtension);
}

}  // namespace

std::vector<PKey::Type> PersistenceArchive::Types() const {
    std::vector<PKey::Type> types;
    for (const Slot& slot : map)
        if (!IsAmong(types, slot.key.type)) types.push_back(slot.key.type);
    return types;
}

namespace PersistenceIOManager {

Path PersistenceArchivesDirectoryPath() { return FileTools::DataPath() / "saves"; }
Path AutoloadPath() { return PersistenceArchivesDirectoryPath() / "autoload"; }

Path CreatePersistenceArchive() {
    PersistenceArchive archive = PreparePersistence();
    const Path path = PersistenceArchivesDirectoryPath() / FileName(archive.info);
    ArchivePersistence(std::move(archive), progress, path);
    return path;
}

std::vector<Path> GetAvailablePersistenceArchives() {
    std::vector<Path> paths;
    std::error_code noFolder;
    for (const fs::directory_entry& entry : fs::directory_iterator(PersistenceArchivesDirectoryPath(), noFolder))
        if (entry.is_regular_file() && entry.path().extension() == archiveExtension) paths.push_back(entry);
    return paths;
}

std::optional<Path> TryGetAutoloadPersistenceArchivePath() {
    const std::optional<std::string> marked = TryReadFromFile(AutoloadPath());
    if (std::error_code missing; !marked || !fs::exists(*marked, missing)) return {};
    return *marked;
}

void SetAutoloadPersistenceArchive(const Path& path) { TryWriteToFile(AutoloadPath(), path.string()); }

void DisableAutoloadPersistenceArchive() {
    Guard([] { fs::remove(AutoloadPath()); });
}

void LoadAutoPersistenceArchive() {
    if (const auto path = TryGetAutoloadPersistenceArchivePath())
        if (const auto archive = TryParsePersistence(*path)) LoadPersistence(*archive, progress);
    DisableAutoloadPersistenceArchive();
}

PersistenceArchive PreparePersistence() {
    RegisterKeysOfAllRuns();
    PersistenceArchive archive;
    for (const PKey::Type type : PKey::GetTypes())
        for (const PKey& key : PKey::GetKeys(type))
            if (std::string text = Preferences::Current().GetString(key.id); !text.empty())
                archive.map.push_back({key, std::move(text)});
    archive.info = {applicationVersion, TimeTools::GetUnixMilliseconds(TimeTools::NowLocalDateTime())};
    return archive;
}

bool ArchivePersistence(PersistenceArchive archive, std::span<const PKey::Type> types, const Path& path) {
    std::erase_if(archive.map, [&](const PersistenceArchive::Slot& slot) { return !IsAmong(types, slot.key.type); });
    return TryWriteToFile(path, GZip::Zip(WriteJson(archive)));
}

std::optional<PersistenceArchive> TryParsePersistence(const Path& path) {
    const std::optional<std::string> bytes = TryReadFromFile(path);
    if (!bytes) return {};
    try {
        PersistenceArchive archive;
        ReadJson(archive, GZip::Unzip(*bytes), "archive");
        return archive;
    } catch (const DataError& error) {
        LogError("{}: {}", path.string(), error.what());
        return {};
    }
}

void LoadPersistence(const PersistenceArchive& archive, std::span<const PKey::Type> types) {
    if (archive.map.empty()) return;
    RegisterKeysOfAllRuns();
    Preferences& store = Preferences::Current();
    for (const PKey::Type type : types)
        for (const PKey& key : PKey::GetKeys(type)) store.DeleteKey(key.id);
    for (const auto& [key, text] : archive.map)  // it may come from another device, with keys that are new here
        if (IsAmong(types, key.type)) store.SetString(PKey::Create(key.id, key.type).id, text);
    PKey::MergePKeysToFile();
}

std::optional<std::string> TryReadFromFile(const Path& path) try {
    if (!fs::exists(path)) return {};
    return ReadFile(path);
} catch (const std::system_error& error) {
    LogError("{}", error.what());
    return {};
}

bool TryWriteToFile(const Path& path, std::string_view bytes) try {
    if (path.has_parent_path()) fs::create_directories(path.parent_path());
    WriteFile(path, bytes);
    return true;
} catch (const std::system_error& error) {
    LogError("{}", error.what());
    return false;
}

}  // namespace PersistenceIOManager
}  // namespace Orvalib
