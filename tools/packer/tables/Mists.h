#pragma once

#include "game/land/FogOfWarManager.h"

namespace Pack {

inline constexpr std::string_view mistKind = "mist", territoryKind = "territory";
// What lifts a mist beside power, and the land that it needs.
inline constexpr std::string_view gateKind = "gate with a key_entity_type",
                                  landPriceKind = "product with the territories",
                                  mistedLandKind = "land under the mist";

// The rows of tables/mists.yaml, which the packer shares from order 43 on.
using MistTable = std::vector<App::FogConfig>;

}  // namespace Pack
