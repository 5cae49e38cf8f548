#pragma once

#include "framework/tables/CsvModel.h"
#include "framework/utils/Ranges.h"
#include "game/data/EntityFilter.h"

// The table of hints. A hint, which the code calls a tooltip, is an arrow on something that is worth doing next.
namespace App {

ENUM(InteractionTypes, None = 0, Merge = 1, Tap = 2, HealSourceTap = 4, Build = 8, Harvest = 16, All = -1)
ENUM(CountMode, Global, ByChain, ByType)
ENUM(TargetSelectionMode, All, Best, Worst, Random)

struct TooltipConfig {
    std::string id;
    bool turnedOn = false;
    int priority = 0;  // the smallest wins
    std::string group = "main";

    // What the hint points at.
    InteractionTypes interactionAvailable = InteractionTypes::None;
    Game::EntityFilter entityFilter = Game::EntityFilter::Any(), entityFilterBlackList = Game::EntityFilter::Any();
    int amountOfItems = 0;
    CountMode countMode = CountMode::Global;
    Orvalib::FloatRange interactionCount;  // how often the player may have done it before
    TargetSelectionMode selectionMode = TargetSelectionMode::All;

    // When the hint may show.
    bool staminaAvailable = false, canPlayLevels = false;
    std::optional<Orvalib::IntRange> playerActionsCount, dryCellsCount;
    float playerActionsTimeInterval = 0;
    std::optional<Orvalib::FloatRange> gardenFillnessRatio, levelProgress;

    // Seconds. No other hint comes until `triggeringTime` has passed, unless this one is removed earlier.
    float delayBeforeShowing = 0, showingTime = 0, triggeringTime = 0;
    bool removeAfterTriggering = false;

    // These two columns are read but not used.
    std::string mistClear;
    InteractionTypes interactionUnavailable = InteractionTypes::None;
};

// A row as it is written.
struct CsvTooltipParser {
    // An empty or unreadable cell gives the default of its column, and a column that the header lacks gives zero.
    // Throws DataError for a range or a filter that cannot be read.
    TooltipConfig ToConfig(const Orvalib::CsvModel::Line& header) const;

    std::string id, turnedOn, priority, countMode, interactionCount, mistClear;
    bool canPlayLevels = false;
    std::string staminaAvailable, playerActionsCount, playerActionsTimeInterval, gardenFillnessRatio;
    std::string interactionAvailable, interactionUnavailable, entityFilter, entityFilterBlackList, amountOfItems;
    std::string selectionMode, dryCellsCount, showingTime, triggeringTime, removeAfterTriggering, levelProgress;
    std::string delayBeforeShowing, group;

    FIELDS(CsvTooltipParser, id, turnedOn, priority, countMode, interactionCount, mistClear, staminaAvailable,
           playerActionsCount, playerActionsTimeInterval, gardenFillnessRatio, interactionAvailable,
           interactionUnavailable, entityFilter, entityFilterBlackList, amountOfItems, selectionMode, canPlayLevels,
           dryCellsCount, showingTime, triggeringTime, removeAfterTriggering, levelProgress, delayBeforeShowing, group)
};

}  // namespace App
