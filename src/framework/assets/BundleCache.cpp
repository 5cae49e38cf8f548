#include "framework/assets/BundleCache.h"

#include <algorithm>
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

void Store(const BundleInfo& info, std::string_view bytes) {
    if (Package::HashOf(bytes) != ToLower(info.hash)) throw DataError("the download does not have the listed hash");
    const fs::path file = FileOf(info);
    fs::create_directories(file.parent_path());
    WriteFile(file, bytes);
    try {
        const Package package(file);
        for (const auto [type, assets] : info.content) package.OfType(type);
    } catch (const DataError&) {
        fs::remove(file);
        throw;
    }
}

void RemoveOtherVersions(const BundleInfo& info) {
    const fs::path wanted = FileOf(info);
    std::error_code ignored;
    for (const fs::path& file : std::set<fs::path>(fs::directory_iterator(wanted.parent_path(), ignored), {}))
        if (file != wanted) fs::remove(file, ignored);
}

}  // namespace Orvalib::BundleCache
