#pragma once

#include <filesystem>
#include <span>
#include <vector>

#include "framework/assets/BundleInfo.h"

// The downloaded bundles, in the player's data folder by name and hash. A file counts only while it has the hash that
// it is kept under.
namespace Orvalib::BundleCache {

std::filesystem::path Folder();

// Descriptions come from outside, and their words become paths. All below take only those that pass this.
bool HasSafeNames(const BundleInfo& info);

std::filesystem::path FileOf(const BundleInfo& info);
bool Holds(const BundleInfo& info);

// False if these would leave too little of the disk for the player's saves.
bool HasRoomFor(std::span<const BundleInfo> infos);

// Where a download puts the bundle, in a folder that is there. What has arrived stays until Store or KeepOnly.
std::filesystem::path UnfinishedFileOf(const BundleInfo& info);
std::uintmax_t ArrivedSizeOf(const BundleInfo& info);
// Takes the arrived file in. Throws, and removes it, when it is not this bundle.
void Store(const BundleInfo& info);

void KeepOnly(const std::vector<BundleInfo>& infos);

}  // namespace Orvalib::BundleCache
