#pragma once

#include <array>
#include <string>

#include "engine/data/Decimal.h"
#include "engine/data/Types.h"

namespace Game {
struct ResourcesPack;
}

namespace App {

// The ids of the currencies. Any other id is the currency of a live event.
namespace CurrencyType {

inline const std::string Stone = "Stone", Coin = "Coin", Gem = "Gem", Energy = "Energy";
inline const std::string RealMoney = "RealMoney";  // paid through the store, never from the wallet
inline const std::array BuiltInCurrencies{Stone, Coin, Gem, Energy};

}  // namespace CurrencyType

// An amount of one currency.
struct Price {
    Price() = default;
    Price(std::string currency, Decimal value) : currency(std::move(currency)), value(value) {}
    static Price Zero() { return {}; }

    bool IsZero() const { return value == 0; }
    bool IsRealMoney() const { return currency == CurrencyType::RealMoney; }
    int IntValue() const { return static_cast<int>(value.Truncate()); }
    Game::ResourcesPack ToResourcePack() const;

    const std::string& GetCurrencyString() const { return currencyString.empty() ? currency : currencyString; }
    // What a price button says: "150", or "$4.99" until the store has told how it writes the price.
    std::string GetLocalizedString() const;

    bool operator==(const Price& other) const { return currency == other.currency && value == other.value; }

    std::string currency = CurrencyType::Coin;
    Decimal value;
    std::string localizedString;  // as the store writes it
    std::string currencyString;   // the store's code of the currency

    FIELDS(Price, currency, value, localizedString, currencyString)
};

}  // namespace App
