#pragma once

#include <cstddef>

#include "game/data/Cell.h"

// Tables are downloaded, formulas and filters also come with saves, and worlds are written by hand. Whatever goes
// beyond these limits is refused.
namespace Game::DataLimits {

constexpr std::size_t longestText = 16'384;
constexpr int deepestNesting = 100;
constexpr int mostDrops = 100'000;  // of one roll
constexpr int mostAtOnce = 1000;    // packs in a new storage, or drops of a merge
constexpr int longestSide = 100;    // cells, of a thing or from it to the end of its zone
constexpr int farthestCell = 1000;  // from 0:0, for the board holds its cells in one rectangle

void CheckCell(Cell cell);  // throws DataError for one that is farther away

}  // namespace Game::DataLimits
