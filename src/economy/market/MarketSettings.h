#pragma once

#include "game/data/EntityType.h"

namespace App {

// The tabs of the market, as flags.
ENUM(MarketTabId, None = 0, Main = 1, Eggs = 2, Gems = 4, Daily = 8, TimeLevel = 16, EventLocation = 32, All = -1)

constexpr MarketTabId operator|(MarketTabId a, MarketTabId b) {
    return static_cast<MarketTabId>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr MarketTabId operator&(MarketTabId a, MarketTabId b) {
    return static_cast<MarketTabId>(static_cast<int>(a) & static_cast<int>(b));
}
constexpr bool HasFlag(MarketTabId set, MarketTabId flag) { return (set & flag) == flag; }

// How to open the market.
struct MarketSettings {
    MarketTabId tabs = MarketTabId::All;  // those that may be shown; None: only `tab`
    MarketTabId tab = MarketTabId::None;  // the first to be shown; None lets the market choose
    std::string focusOnProduct;           // its card gets the arrow, and all others are locked
    Game::EntityType scrollTo;            // the row begins at the product that holds it

    bool operator==(const MarketSettings&) const = default;
};

}  // namespace App
