#pragma once

#include <functional>
#include <string>

#include "engine/core/Ref.h"

class RectTransform;

namespace Game {

// A payment that the HUD may show as a flight from its counter. It is announced before the wallet changes.
struct CurrencySpendParameters {
    std::string currency;
    Ref<RectTransform> targetTransform;  // where the money lands; its view effect splashes
    int amount = 0;
    std::function<void()> callback;
    // Set by the counter that shows the flight, which then calls the callback exactly once, however the flight ends.
    // While it stays false, that call is left to whoever announced the spend.
    bool taken = false;
};

}  // namespace Game
