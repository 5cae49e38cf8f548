#include "economy/market/NewShopItemsController.h"

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/Tools.h"
#include "engine/input/TouchInput.h"
#include "game/data/StageUtils.h"
#include "game/quests/GameQuestController.h"

using namespace Game;

namespace App {

WORLD_CONTROLLER(NewShopItemsController)

// Rewards that are taken in quick succession would all announce the same products, so only the last one does.
void NewShopItemsController::Activate() {
    BaseGameController::Activate();
    if (!StageUtils::IsGarden()) return;
    whileActive += GameQuestController::Current()->QuestRewardReceivedEvent.Subscribe([this](GameQuest&) {
        StopRoutine(announcing);
        announcing = StartRoutine(Announce());
    });
}

Routine NewShopItemsController::Announce() {
    co_await Seconds(1.5);
    co_await Until([] { return TouchInput::Current().IsHandAtRest(); });
    std::vector<MarketProduct*> products = AppManager::marketManager->GetShownProducts();
    std::erase_if(products, [](const MarketProduct* product) {
        return !Tools::ExactlyEnoughQuests(*product) || Tools::AlreadyOpened(*product);
    });
    if (!products.empty() && StageUtils::IsWorldActive()) NewProductsEvent.Raise(products);
}

}  // namespace App
