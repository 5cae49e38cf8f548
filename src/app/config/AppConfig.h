#pragma once

#include <string>

#include "engine/data/Decimal.h"
#include "engine/data/Types.h"
#include "framework/utils/Ranges.h"

namespace App {

// The values that hold for the whole game. They are written in content/tables/settings.yaml.
struct AppConfig {
    int energyReplenishSS = 0;  // seconds until one energy is back
    int energyInGems = 0;

    // What fills the board of a won level, unless the level says otherwise.
    int randomFillCount = 0;
    float randomFillInterval = 0;

    Decimal gemsToCoinsRate;
    Decimal gemsToStonesRate;
    int gameDayStartOffsetMinutes = 0;  // after local midnight

    std::string gardenName;  // of the world that is home
    std::string startLevel;  // where the very first launch begins; empty or "Garden": at home
    std::string introDialogTutorialId;

    int keepersWakeUpCost = 0;
    Orvalib::FloatRange dragonWaitForDropAvailable{3, 10};  // seconds that a keeper carries a thing at least

    FIELDS(AppConfig, energyReplenishSS, energyInGems, randomFillCount, randomFillInterval, gemsToCoinsRate,
           gemsToStonesRate, gameDayStartOffsetMinutes, gardenName, startLevel, introDialogTutorialId,
           keepersWakeUpCost, dragonWaitForDropAvailable)
};

}  // namespace App
