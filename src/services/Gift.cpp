#include "services/Gift.h"

#include "app/AppManager.h"
#include "economy/rewards/Delivery.h"
#include "game/data/EntityFactory.h"
#include "game/player/CurrencyManager.h"
#include "services/GiftLimits.h"

using namespace Game;

namespace App {

bool Gift::GiveMoney(const std::string& currency, int amount) const {
    if (!AppManager::currency->HasStorage(currency) || amount < 0 || amount > GiftLimits::mostMoney) {
        LogError("The gift {:.100} cannot give {} of the currency '{:.100}'", source, amount, currency);
        return false;
    }
    AppManager::currency->AddResources(amount, currency, source, StorageUpdateReason::present);
    return true;
}

bool Gift::AddThings(const std::string& type, int count) {
    if (!EntityFactory::Current().ValidateType(type) || count > GiftLimits::mostThings - std::ssize(things)) {
        LogError("The gift {:.100} cannot give {} of the thing '{:.100}'", source, count, type);
        return false;
    }
    things.insert(things.end(), std::max(count, 0), type);
    return true;
}

bool Gift::DeliverThings(EntityType orbType) {
    if (things.empty()) return false;
    App::DeliverThings(std::exchange(things, {}), orbType);
    return true;
}

}  // namespace App
