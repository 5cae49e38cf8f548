#include "game/data/Price.h"

#include "game/data/EntityLists.h"

namespace App {

Game::ResourcesPack Price::ToResourcePack() const {
    Game::ResourcesPack pack;
    pack[currency] = IntValue();
    return pack;
}

std::string Price::GetLocalizedString() const {
    if (currency != CurrencyType::RealMoney) return value.ToString();
    return localizedString.empty() ? '$' + value.ToString() : localizedString;
}

}  // namespace App
