#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/data/Types.h"

namespace Orvalib {

// One package of content, as the shipped pack, the saved list and the server's summary describe it.
struct BundleInfo {
    std::string name;  // in lower case it is the name of its file
    std::string hash;  // see Package::HashOf
    std::uint32_t crc = 0;
    std::string url;
    bool isMainBundle = false;
    std::string compatibleVersion;
    std::string subfolder;  // of the shipped pack's folder
    bool isAlwaysLoaded = false;
    std::int64_t size = 0;  // of the file, in bytes
    int release = 0;        // how old its content is, as content/build.yaml says
    OrderedMap<std::string, OrderedMap<std::string, std::string>> content;  // asset type, asset name, path inside

    FIELDS(BundleInfo, name, hash, crc, url, isMainBundle, compatibleVersion, subfolder, isAlwaysLoaded, size, release,
           content)
};

// The file beside the packages of a pack.
struct BundlesPackDescription {
    static constexpr const char* fileName = "description.json";

    std::string commit;  // tells one pack from another
    std::string comment;
    std::vector<BundleInfo> bundles;
    std::int64_t created = 0;  // in Unix ms
    std::string platform;
    std::string clientVersion;

    FIELDS(BundlesPackDescription, commit, comment, bundles, created, platform, clientVersion)
};

}  // namespace Orvalib
