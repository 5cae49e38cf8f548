#include "hints/TooltipConfig.h"

#include <algorithm>
#include <limits>

#include "engine/data/Text.h"
#include "framework/utils/EnumTools.h"

using namespace Orvalib;
using Game::EntityFilter;

namespace App {
namespace {

constexpr float never = std::numeric_limits<float>::max();

bool IsTrue(std::string_view cell) { return EqualsIgnoringCase(Trim(cell), "true"); }

float SecondsOr(std::string_view cell, float otherwise) {
    if (Trim(cell).empty()) return otherwise;
    try {
        float seconds = 0;
        ReadText(seconds, ReplaceAll(Trim(cell), ",", ""));
        return seconds;
    } catch (const DataError&) {
        return otherwise;
    }
}

// A number, or names joined by commas.
InteractionTypes Interactions(std::string_view cell) {
    if (const std::optional<int> number = TryParseInt(cell)) return static_cast<InteractionTypes>(*number);
    int flags = 0;
    for (const std::string_view name : Split(cell, ',')) {
        const auto type = EnumTools::Named<InteractionTypes>(Trim(name));
        if (!type) return InteractionTypes::None;
        flags |= static_cast<int>(*type);
    }
    return static_cast<InteractionTypes>(flags);
}

EntityFilter Filter(std::string_view cell, bool negative) {
    return Trim(cell).empty() ? EntityFilter::Any() : EntityFilter::Create(cell, negative);
}

}  // namespace

TooltipConfig CsvTooltipParser::ToConfig(const CsvModel::Line& header) const {
    const auto has = [&](std::string_view column) { return std::ranges::count(header, column) > 0; };
    const FloatRange anyAmount(0, never);

    TooltipConfig config{.id = id, .turnedOn = IsTrue(turnedOn)};
    if (has("priority")) config.priority = TryParseInt(priority).value_or(std::numeric_limits<int>::max());
    if (!group.empty()) config.group = group;

    config.interactionAvailable = Interactions(interactionAvailable);
    config.entityFilter = Filter(entityFilter, false);
    config.entityFilterBlackList = Filter(entityFilterBlackList, true);
    config.amountOfItems = TryParseInt(amountOfItems).value_or(0);
    config.countMode = EnumTools::Named<CountMode>(countMode).value_or(CountMode::Global);
    if (has("interactionCount")) config.interactionCount = FloatRange::TryParse(interactionCount).value_or(anyAmount);
    config.selectionMode = EnumTools::Named<TargetSelectionMode>(selectionMode).value_or(TargetSelectionMode::All);

    config.staminaAvailable = IsTrue(staminaAvailable);
    config.canPlayLevels = canPlayLevels;
    config.playerActionsCount = IntRange::TryParse(playerActionsCount);
    config.dryCellsCount = IntRange::TryParse(dryCellsCount);
    if (has("playerActionsTimeInterval"))
        config.playerActionsTimeInterval = SecondsOr(playerActionsTimeInterval, std::numeric_limits<float>::infinity());
    config.gardenFillnessRatio = FloatRange::TryParse(gardenFillnessRatio);
    if (has("levelProgress")) config.levelProgress = FloatRange::TryParse(levelProgress).value_or(anyAmount);

    config.delayBeforeShowing = SecondsOr(delayBeforeShowing, 0);
    if (has("showingTime")) config.showingTime = SecondsOr(showingTime, never);
    if (has("triggeringTime")) config.triggeringTime = SecondsOr(triggeringTime, never);
    config.removeAfterTriggering = IsTrue(removeAfterTriggering);

    config.mistClear = mistClear;
    config.interactionUnavailable = Interactions(interactionUnavailable);
    return config;
}

}  // namespace App
