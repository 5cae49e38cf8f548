#pragma once

#include <cstddef>

// Formulas and filters come with downloaded tables and with saves. Whatever goes beyond these limits is refused.
namespace Game::DataLimits {

constexpr std::size_t longestText = 16'384;
constexpr int deepestNesting = 100;
constexpr int mostDrops = 100'000;  // of one roll

}  // namespace Game::DataLimits
