#pragma once

#include "economy/market/MarketSettings.h"
#include "framework/utils/INotifier.h"
#include "game/data/Sfx.h"

namespace App {

// One tab of the market, from its registration with the MarketManager on. The dialog makes its view from a template
// whose root is a BaseMarketTabView, and hands that view the module.
class BaseTabModule : public Referable {
public:
    BaseTabModule(MarketTabId id, Symbol viewName, int priority) : id(id), viewName(viewName), priority(priority) {}
    virtual ~BaseTabModule() = default;

    const MarketTabId id;
    const Symbol viewName;
    const int priority;  // among tabs with an alert, when the opener leaves the choice to the market
    Game::Sfx sound = Game::Sfx::ui_window_open;
    UI::Notifier notifier;  // for the badges on its button and on the HUD
};

}  // namespace App
