#include "economy/market/MarketManager.h"
#include "economy/market/NewShopItemsController.h"
#include "economy/market/ui/MarketDialog.h"
#include "economy/market/ui/NewShopItemDialog.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/stage/GameStageController.h"

using Game::GameStageController;
using UI::DialogManager;

namespace App {
namespace {

MarketDialog* OpenMarket() { return AppManager::dialogManager->FindDialog<MarketDialog>(); }

void ShowMarket(const MarketSettings& settings) {
    if (MarketDialog* market = OpenMarket()) market->ApplySettings(settings);
    else AppManager::dialogManager->ShowDialog<MarketDialog>(settings, UI::Above);
}

// Bought things play their drop animation, unless a dialog other than the market was opened first.
bool ShouldAnimateProductSpawn() {
    const DialogManager& dialogs = *AppManager::dialogManager;
    return OpenMarket() ? dialogs.IsFirst(*OpenMarket()) : !dialogs.Top();
}

void TellSpawner() {
    if (!GameStageController::IsWorldActive()) return;
    Game::GameManager::current->Get<Game::EntitySpawnController>()->shouldAnimateProductSpawn =
        ShouldAnimateProductSpawn();
}

}  // namespace

// Opens the market's dialogs when its rules ask for them. It stands in the start scene.
class MarketDialogOpener : public Component {
    void OnStart() override {
        MarketManager& market = *AppManager::marketManager;
        untilDestroyed += market.ShowEvent.Subscribe(&ShowMarket);
        untilDestroyed += market.HideEvent.Subscribe([] {
            if (MarketDialog* dialog = OpenMarket()) dialog->Hide();
        });
        untilDestroyed +=
            NewShopItemsController::NewProductsEvent.Subscribe([](const std::vector<MarketProduct*>& products) {
                AppManager::dialogManager->ShowDialog<NewShopItemDialog>({products}, UI::Queued);
            });
        untilDestroyed += DialogManager::DialogShownEvent.Subscribe([](auto&) { TellSpawner(); });
        untilDestroyed += DialogManager::DialogHiddenEvent.Subscribe([](auto&) { TellSpawner(); });
        untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([](auto&) { TellSpawner(); });
    }
};
COMPONENT(MarketDialogOpener)

}  // namespace App
