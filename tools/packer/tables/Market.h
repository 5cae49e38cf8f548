#pragma once

#include "tools/packer/tables/Cells.h"

// The kinds of name that other tables may require of the market and the purse.
namespace Pack {

inline constexpr std::string_view currencyKind = "currency";
inline constexpr std::string_view productKind = "product";
inline constexpr std::string_view ticketKind = "product with the battle_pass_premium";
inline constexpr std::string_view islandKind = "stage with the event_id";
inline constexpr std::string_view filledProductKind = "product that its sale fills";
inline constexpr std::string_view levelProductKind = "product with is_level_product";

// Checks a list such as "Egg_1*2, Basket". Gives the key of its first thing's name, or nothing if it is malformed.
std::string CheckEntities(Packer& packer, const WrittenCell& cell);

}  // namespace Pack
