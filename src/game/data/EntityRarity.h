/*
 * Orders rarities by number, with gaps between the neighbouring values.
 */
#pragma once

#include "engine/data/Types.h"

namespace Game {

ENUM(EntityRarity, Common, Uncommon = 10, Rare = 20, Epic = 30, Legendary = 40, Mythical = 50)

}  // namespace Game
