#include "economy/market/Tools.h"

#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"

namespace App {

int Tools::CompletedQuests() {
    const Game::GameQuestController* quests = Game::GameQuestController::Current();
    return quests ? quests->GetQuestsProgress().done : 0;
}

bool Tools::EnoughQuests(const MarketProduct& product) {
    return product.minQuestsToOpen == 0 || CompletedQuests() >= product.minQuestsToOpen;
}

bool Tools::ExactlyEnoughQuests(const MarketProduct& product) { return CompletedQuests() == product.minQuestsToOpen; }

bool Tools::AlreadyOpened(const MarketProduct& product) {
    return product.minQuestsToOpen == 0 || AppManager::profile->IsMarketProductOpen(product.Id());
}

}  // namespace App
