/*
 * Converts a price into a resource pack for the wallet or into the text that a button shows.
 */
#include "game/data/Price.h"

#include "game/data/EntityLists.h"

namespace App {

Game::ResourcesPack Price::ToResourcePack() const {
    Game::ResourcesPack pack;
    // The pack takes whole units; a fraction is cut off, so 2.9 counts as 2.
    pack[currency] = IntValue();
    return pack;
}

std::string Price::GetLocalizedString() const {
    if (!IsRealMoney()) return value.ToString();
    if (!localizedString.empty()) return localizedString;
    // Without the store's text, 4.99 with the code EUR reads "4.99 EUR", and without a code
    // "$4.99".
    return currencyString.empty() ? '$' + value.ToString() : value.ToString() + ' ' + currencyString;
}

}  // namespace App
