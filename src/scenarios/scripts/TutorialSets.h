#pragma once

#include <span>

#include "scenarios/GameScenarioConfig.h"

// The alternative ways in which the game can teach its first hours.
namespace App {

std::span<const std::string_view> TutorialSetNames();

// Its scripts, in the order in which they are played; none for an unknown name.
std::vector<GameScenarioConfig> BuildTutorialSet(std::string_view name);

// Whether the button of the levels stays hidden in this set until the lesson on it.
bool TutorialSetHidesLevels(std::string_view name);

// Those that belong to no set: the one that a feature adds to every set, and those that are not in use.
std::vector<GameScenarioConfig> BuildScriptsOutsideSets();

}  // namespace App
