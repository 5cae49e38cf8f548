#pragma once

#include "game/data/EntityFactory.h"
#include "game/land/FogOfWarManager.h"

namespace Pack {

inline constexpr std::string_view mistKind = "mist", territoryKind = "territory";
// What lifts a mist beside power; and what a gate is good for.
inline constexpr std::string_view landPriceKind = "product with the territories",
                                  gatedMistKind = "mist with the KeyRequired";

// The rows of tables/mists.yaml, which the packer shares from order 43 on.
using MistTable = std::vector<App::FogConfig>;

// From one mist to the next, every keeper may become the next age of its kind, and the strongest of all may join them.
int MostPowerAfter(const Game::EntityFactory& catalogue, int power);

}  // namespace Pack
