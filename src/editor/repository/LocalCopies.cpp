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

fs::path PathOf(const FileInfo& file) {
    const std::string identity = fmt::format("{} {}", file.origin, file.ToString());
    return Folder() / FileNameFor(fs::path(file.name).stem(), identity);
}

// None for a copy that is missing or damaged; a damaged one is kept aside.
std::optional<LocalCopy> Read(const fs::path& path) {
    if (!exists(path)) return {};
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
    fs::create_directories(PathOf(copy.file).parent_path());
    WriteFile(PathOf(copy.file), WriteJson(copy));
}

std::optional<LocalCopy> LocalCopies::Find(const FileInfo& file) {
    std::optional<LocalCopy> copy = Read(PathOf(file));
    if (copy) copy->file.origin = file.origin;  // older copies lack it
    return copy;
}

std::vector<std::string> LocalCopies::Follow(const std::vector<FileInfo>& listed) {
    std::vector<std::string> lost;
    std::error_code missing;
    const std::vector<fs::path> paths(fs::directory_iterator(Folder(), missing), {});
    for (const fs::path& path : paths) {
        const std::optional<LocalCopy> copy = is_directory(path) ? std::nullopt : Read(path);
        const auto isSibling = [&](const FileInfo& file) {
            return file.origin == copy->file.origin && file.branch == copy->file.branch;
        };
        const auto isSame = [&](const FileInfo& file) { return file.IsEqual(copy->file); };
        if (!copy || std::ranges::none_of(listed, isSibling) || std::ranges::any_of(listed, isSame)) continue;
        const auto renamed = std::ranges::find(listed, copy->file.id, &FileInfo::id);
        if (renamed != listed.end()) {
            Rename(copy->file, renamed->name);
        } else {
            PutAside(copy->file);
            lost.push_back(copy->file.name);
        }
    }
    return lost;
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
    const fs::path folder = Folder() / "replaced";
    fs::create_directories(folder);
    const fs::path path = folder / FileNameFor(fs::path(name).stem(), text);
    WriteFile(path, text);
    LogWarning("The replaced world of {} is kept as {}", name, path.string());
}

}  // namespace Editor
