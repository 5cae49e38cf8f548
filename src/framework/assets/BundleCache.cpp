#include "framework/assets/BundleCache.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "engine/content/Package.h"
#include "engine/data/Text.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Files.h"

namespace fs = std::filesystem;

namespace Orvalib::BundleCache {

static bool IsPlainName(std::string_view name) {
    const auto isPlain = [](unsigned char letter) { return letter >= ' ' && letter != '/' && letter != '\\'; };
    return !name.empty() && name != "." && name.find("..") == name.npos && std::ranges::all_of(name, isPlain);
}

fs::path Folder() { return DataFolder::Files() / "bundles"; }

bool HasSafeNames(const BundleInfo& info) {
    const bool isHash =
        info.hash.size() == 32 && info.hash.find_first_not_of("0123456789abcdefABCDEF") == info.hash.npos;
    return isHash && IsPlainName(info.name) && (info.subfolder.empty() || IsPlainName(info.subfolder));
}

fs::path FileOf(const BundleInfo& info) { return Folder() / ToLower(info.name) / ToLower(info.hash); }

bool Holds(const BundleInfo& info) try {
    return Package::HashOf(ReadFile(FileOf(info))) == ToLower(info.hash);
} catch (const std::system_error&) {
    return false;
}

bool HasRoomFor(std::span<const BundleInfo> infos) {
    std::uintmax_t needed = 64 << 20;
    for (const BundleInfo& info : infos) needed += info.size;
    std::error_code unknown;  // then it counts as enough
    return fs::space(DataFolder::Files(), unknown).available >= needed;
}

fs::path UnfinishedFileOf(const BundleInfo& info) {
    const fs::path file = FileOf(info);
    fs::create_directories(file.parent_path());
    return fs::path(file) += unfinishedFileExtension;
}

std::uintmax_t ArrivedSizeOf(const BundleInfo& info) {
    std::error_code missing;
    const std::uintmax_t size = fs::file_size(UnfinishedFileOf(info), missing);
    return missing ? 0 : size;
}

void Store(const BundleInfo& info) {
    const fs::path arrived = UnfinishedFileOf(info);
    try {
        if (Package::HashOf(ReadFile(arrived)) != ToLower(info.hash))
            throw DataError("the download does not have the listed hash");
        const Package package(arrived);
        for (const auto [type, assets] : info.content) package.OfType(type);
    } catch (const std::exception&) {
        std::error_code ignored;
        fs::remove(arrived, ignored);
        throw;
    }
    fs::rename(arrived, FileOf(info));
}

void KeepOnly(const std::vector<BundleInfo>& infos) {
    std::set<fs::path> wanted;
    for (const BundleInfo& info : infos) wanted.insert(FileOf(info));
    std::error_code ignored;
    const std::set<fs::path> all(fs::recursive_directory_iterator(Folder(), ignored), {});
    for (const fs::path& path : all | std::views::reverse)  // so that a folder comes after what it holds
        if (!wanted.contains(path.parent_path() / path.stem())) fs::remove(path, ignored);
}

}  // namespace Orvalib::BundleCache
