/*
 * Registers both dialogs; the gems one answers true on confirm and then opens the market at its
 * gems tab.
 */
#include "ui/dialogs/NotEnoughDialogs.h"

#include "economy/market/MarketManager.h"

using namespace App;

namespace UI {

DIALOG(NotEnoughDialog)
DIALOG(NotEnoughGemsDialog)

void NotEnoughGemsDialog::Prepare() {
    OnClick(confirmButton, [this] {
        Finish(true);
        AppManager::marketManager->ShowMarket({.tabs = MarketTabId::Gems, .tab = MarketTabId::Gems});
    });
}

}  // namespace UI
