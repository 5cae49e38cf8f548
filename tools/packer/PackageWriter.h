#pragma once

#include <string>

#include "engine/data/OrderedMap.h"

namespace Pack {

// Bytes by asset type and name.
using PackageAssets = OrderedMap<std::string, OrderedMap<std::string, std::string>>;

// The file that Package reads. The same assets always give the same bytes.
std::string WritePackage(const PackageAssets& assets);

}  // namespace Pack
