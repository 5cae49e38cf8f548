#pragma once

#include <filesystem>
#include <string_view>

#include "framework/assets/BundleInfo.h"

// The downloaded bundles, in the player's data folder by name and hash. A file counts only while it has the hash that
// it is kept under.
namespace Orvalib::BundleCache {

std::filesystem::path Folder();

// Descriptions come from outside, and their words become paths. All below take only those that pass this.
bool HasSafeNames(const BundleInfo& info);

std::filesystem::path FileOf(const BundleInfo& info);
bool Holds(const BundleInfo& info);
// Throws, and keeps nothing, when the bytes are not this bundle or the disk refuses them.
void Store(const BundleInfo& info, std::string_view bytes);
void RemoveOtherVersions(const BundleInfo& info);

}  // namespace Orvalib::BundleCache
