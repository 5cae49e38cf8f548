#include "editor/repository/LocalCopies.h"

#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"

namespace fs = std::filesystem;

namespace Editor {
namespace {

// Readable, and different for each `identity`. The name of a level may hold anything.
std::string FileNameFor(std::string name, std::string_view identity) {
    name.resize(std::min<std::size_t>(name.size(), 60));
    std::ranges::replace_if(name, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    return fmt::format("{}-{}.json", name, ToHex(Sha256(identity)).substr(0, 12));
}

fs::path PathOf(const FileInfo& file) {
    const std::string identity = fmt::format("{} {}", file.origin, file.ToString());
    return DataFolder::Root() / "levels" / FileNameFor(fs::path(file.name).stem(), identity);
}

}  // namespace

void LocalCopies::Keep(const LocalCopy& copy) {
    fs::create_directories(PathOf(copy.file).parent_path());
    WriteFile(PathOf(copy.file), WriteJson(copy));
}

std::optional<LocalCopy> LocalCopies::Find(const FileInfo& file) {
    const fs::path path = PathOf(file);
    if (!exists(path)) return {};
    const std::string text = ReadFile(path);
    try {
        LocalCopy copy;
        ReadJson(copy, text, path.string());
        copy.file.origin = file.origin;  // older copies lack it
        return copy;
    } catch (const DataError& error) {
        LogError("{}", error.what());
        DataFolder::KeepAside(file.name, text);
        return {};
    }
}

void LocalCopies::Remove(const FileInfo& file) { fs::remove(PathOf(file)); }

void LocalCopies::Rename(const FileInfo& file, const std::string& newName) {
    std::optional<LocalCopy> copy = Find(file);
    if (!copy) return;
    copy->file.name = copy->file.path = newName;
    PutAside(copy->file);
    Keep(*copy);
    Remove(file);
}

void LocalCopies::PutAside(const FileInfo& file) {
    if (const std::optional<LocalCopy> copy = Find(file)) PutAside(file.name, copy->world);
    Remove(file);
}

void LocalCopies::PutAside(const std::string& name, const Game::GameWorldConfig& world) {
    const std::string text = BreakIntoLines(WriteJson(world));
    const fs::path folder = DataFolder::Root() / "levels" / "replaced";
    fs::create_directories(folder);
    const fs::path path = folder / FileNameFor(fs::path(name).stem(), text);
    WriteFile(path, text);
    LogWarning("The replaced world of {} is kept as {}", name, path.string());
}

}  // namespace Editor
