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
    // Set by the counter that shows the flight, which must then call the callback exactly once. While it stays false,
    // the sender of the spend calls it.
    bool taken = false;
};

}  // namespace Game
