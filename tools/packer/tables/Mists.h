#pragma once

#include "game/land/FogOfWarManager.h"

namespace Pack {

// The rows of tables/mists.yaml, which the packer shares from order 43 on.
using MistTable = std::vector<App::FogConfig>;

}  // namespace Pack
