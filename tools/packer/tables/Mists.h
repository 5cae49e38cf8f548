#pragma once

#include "game/land/FogOfWarManager.h"

namespace Pack {

inline constexpr std::string_view mistKind = "mist", territoryKind = "territory";
inline constexpr std::string_view mistedLandKind = "land under the mist";

// The rows of tables/mists.yaml, which the packer shares from order 43 on.
using MistTable = std::vector<App::FogConfig>;

}  // namespace Pack
