#include "editor/repository/LocalCopies.h"

#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
#include "game/data/DataLimits.h"

namespace fs = std::filesystem;

namespace Editor {
namespace {

// Readable, and different for each `identity`. The name of a level may hold anything.
std::string FileNameFor(std::string name, std::string_view identity) {
    name.resize(std::min<std::size_t>(name.size(), 60));
    std::ranges::replace_if(name, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    return fmt::format("{}-{}.json", name, ToHex(Sha256(identity)).substr(0, 12));
}

fs::path Folder() { return DataFolder::Root() / "levels"; }
fs::path FolderAside() { return Folder() / "replaced"; }

// The latest first.
std::vector<fs::path> FilesIn(const fs::path& folder) {
    std::error_code missing;
    std::vector<fs::path> paths(fs::directory_iterator(folder, missing), {});
    std::erase_if(paths, [](const fs::path& path) { return path.extension() != ".json"; });
    std::ranges::sort(paths, std::greater(), [](const fs::path& path) { return fs::last_write_time(path); });
    return paths;
}

fs::path PathOf(const FileInfo& file) {
    return Folder() / FileNameFor(fs::path(file.name).stem(), fmt::format("{} {}", file.origin, file.ToString()));
}

// None for a damaged copy, which is kept aside.
std::optional<LocalCopy> Read(const fs::path& path) {
    const std::string text = ReadFile(path);
    try {
        LocalCopy copy;
        ReadJson(copy, text, path.string());
        Game::DataLimits::CheckPlaces(copy.world);
        return copy;
    } catch (const DataError& error) {
        LogError("{}", error.what());
        DataFolder::KeepAside(path.stem().string(), text);
        return {};
    }
}

}  // namespace

void LocalCopies::Keep(const LocalCopy& copy) {
    fs::create_directories(Folder());
    WriteFile(PathOf(copy.file), WriteJson(copy));
}

std::vector<LocalCopy> LocalCopies::In(const std::string& repository) {
    std::vector<LocalCopy> copies;
    for (const fs::path& path : FilesIn(Folder())) {
        std::optional<LocalCopy> copy = Read(path);
        if (!copy) continue;
        if (copy->file.origin.empty()) copy->file.origin = repository;  // older copies lack it
        if (copy->file.origin != repository) continue;
        // Older editors named a copy by what its file held, too, so there may be several of one file.
        if (const fs::path place = PathOf(copy->file); path != place) {
            if (exists(place)) {
                PutAside(copy->file.name, copy->world);
                fs::remove(path);
                continue;
            }
            fs::rename(path, place);  // which a full disk allows
        }
        copies.push_back(std::move(*copy));
    }
    return copies;
}

std::optional<LocalCopy> LocalCopies::Find(const FileInfo& file) {
    for (LocalCopy& copy : In(file.origin))
        if (copy.file.IsEqual(file)) return std::move(copy);
    return {};
}

void LocalCopies::Remove(const FileInfo& file) { fs::remove(PathOf(file)); }

void LocalCopies::Rename(const FileInfo& file, const std::string& newName) {
    FileInfo place = file;
    place.name = place.path = newName;
    PutAside(place);  // of an older file with this name
    std::optional<LocalCopy> copy = Find(file);
    if (!copy) return;
    copy->file.name = copy->file.path = newName;
    Keep(*copy);
    Remove(file);
}

void LocalCopies::PutAside(const FileInfo& file) {
    const std::optional<LocalCopy> copy = Find(file);
    if (!copy) return;
    PutAside(file.name, copy->world);
    Remove(file);
}

void LocalCopies::PutAside(const std::string& name, const Game::GameWorldConfig& world) {
    PutAside(name, BreakIntoLines(WriteJson(world)));
}

void LocalCopies::PutAside(const std::string& name, const std::string& text) {
    fs::create_directories(FolderAside());
    const fs::path path = FolderAside() / FileNameFor(fs::path(name).stem(), text);
    WriteFile(path, text);
    LogWarning("The replaced world of {} is kept as {}", name, path.string());
}

std::vector<fs::path> LocalCopies::ListPutAside() { return FilesIn(FolderAside()); }

}  // namespace Editor
