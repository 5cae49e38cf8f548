#pragma once

#include <cstddef>

// Tables are downloaded, and formulas and filters also come with saves. Whatever goes beyond these limits is refused.
namespace Game::DataLimits {

constexpr std::size_t longestText = 16'384;
constexpr int deepestNesting = 100;
constexpr int mostDrops = 100'000;  // of one roll
constexpr int mostAtOnce = 1000;    // packs in a new storage, or drops of a merge
constexpr int longestSide = 100;    // cells, of a thing or from it to the end of its zone

}  // namespace Game::DataLimits
