#pragma once

#include "engine/data/Types.h"

namespace UI {

// The kinds of view on the HUD, as flags: a view has one, a filter several. Saved scenarios hold these numbers.
ENUM(HudViewId, None = 0, Any = -1, Common = 1, CurrencyCoins = 2, CurrencyStone = 4, CurrencyGems = 8,
     CurrencyEnergy = 16, CurrencyAll = 30, Scores = 32, LevelStartBtn = 64, Market = 128, DragonBook = 256,
     InfoPanel = 512, Wiki = 1024, TimeChests = 2048, Quests = 4096, LevelTimer = 8192, LevelMarket = 16384,
     MistCursors = 32768, Statistics = 65536, SaleWidgets = 131072, Settings = 262144, LanguageSelect = 524288,
     Mail = 1048576, EventWidgets = 2097152, EventLocationMarket = 4194304, EventLocationInfo = 8388608)

constexpr HudViewId operator|(HudViewId a, HudViewId b) { return HudViewId(static_cast<int>(a) | static_cast<int>(b)); }
constexpr HudViewId operator&(HudViewId a, HudViewId b) { return HudViewId(static_cast<int>(a) & static_cast<int>(b)); }
constexpr HudViewId operator~(HudViewId id) { return HudViewId(~static_cast<int>(id)); }

// Whether the mask has all flags of the id. Every mask includes None.
constexpr bool Includes(HudViewId mask, HudViewId id) { return (mask & id) == id; }

// The id of a currency's counter; Common for the currency of an event.
constexpr HudViewId HudIdFromCurrency(std::string_view currency) {
    using enum HudViewId;
    if (currency == "Coin") return CurrencyCoins;
    if (currency == "Stone") return CurrencyStone;
    if (currency == "Gem") return CurrencyGems;
    return currency == "Energy" ? CurrencyEnergy : Common;
}

}  // namespace UI
