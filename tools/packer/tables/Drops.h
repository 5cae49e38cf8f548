#pragma once

#include "tools/packer/tables/Cells.h"

// Formulas and filters, in whichever table they stand. The catalogue that they speak of is
// packer.Shared<Game::EntityFactory>(), from order 41 on.
namespace Pack {

inline constexpr std::string_view chainKind = "chain";
inline constexpr std::string_view chainGroupKind = "group of chains";

// The formula as the game reads it: each @name is replaced by that formula of tables/drops.yaml. What is malformed is
// refused and gives an empty text; its types are required.
std::string PackFormula(Packer& packer, const WrittenCell& formula);

// Refuses what is malformed, and requires its types, chains and groups.
void CheckFilter(Packer& packer, const WrittenCell& filter);

}  // namespace Pack
