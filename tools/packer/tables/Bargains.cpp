#include "tools/packer/tables/Bargains.h"

#include <algorithm>
#include <span>

#include "app/config/AppConfig.h"
#include "game/data/EntityFactory.h"

using namespace App;

namespace Pack {
namespace {

using Amounts = OrderedMap<std::string, double>;  // by currency

Game::EntitiesListDescription ThingsOf(const ProductCsvParser& product) try {
    Game::EntitiesListDescription things;
    ProductCsvParser::ParseEntities(product.entities, things);
    return things;
} catch (const DataError&) {
    return {};  // the list has been refused where it is written
}

// All that the product holds or sells for.
Amounts MoneyIn(const ProductCsvParser& product) {
    Amounts money;
    money[CurrencyType::Gem] = product.gems;
    money[CurrencyType::Stone] = product.stones;
    money[CurrencyType::Coin] = product.coins;
    for (const auto [thing, count] : ThingsOf(product)) {
        const Game::EntityDescription* type = Game::EntityFactory::Current().GetEntityDescription(thing);
        if (!type) continue;
        if (!type->currencySourceType.empty()) money[type->currencySourceType] += count * type->currencySourceAmount;
        else money[type->sellPrice.currency] += count * type->sellPrice.IntValue();
    }
    return money;
}

bool IsSoldFor(const ProductCsvParser& product, std::string_view currency) {
    return product.currency == currency && product.price > 0;
}

// Whether the first holds nothing that the second lacks.
bool HoldsNoMore(const ProductCsvParser& product, const ProductCsvParser& other) {
    if (product.gems > other.gems || product.stones > other.stones || product.coins > other.coins) return false;
    if (product.isSubscription || !product.battle_pass_premium.empty() || !product.territories.empty()) return false;
    const Game::EntitiesListDescription things = ThingsOf(product), others = ThingsOf(other);
    for (const auto [thing, count] : things)
        if (const int* held = others.Find(thing); !held || *held < count) return false;
    return true;
}

bool HoldTheSame(const ProductCsvParser& a, const ProductCsvParser& b) {
    const auto goods = [](const ProductCsvParser& product) {
        return std::tie(product.gems, product.stones, product.coins, product.entities, product.territories);
    };
    return goods(a) == goods(b);
}

bool PaysForItself(const ProductCsvParser& product) { return MoneyIn(product)[product.currency] > product.price; }

// The others are what it could be exchanged for.
void CheckExchange(Packer& packer, const Good& good, std::span<const Good> others) {
    const auto& config = packer.Shared<AppConfig>();
    const ProductCsvParser& product = good.product;
    if (product.currency == CurrencyType::RealMoney || product.price <= 0) return;
    const auto check = [&](double back, std::string_view how) {
        if (back > product.price)
            packer.Judge(good.place, "{} costs {} {}, and {} brings back {:.0f}", product.id, product.price,
                         product.currency, how, back);
    };
    for (const auto [currency, amount] : MoneyIn(product)) {
        if (currency == product.currency) check(amount, "what it holds");
        // Gems make up for what the purse lacks of a price.
        if (currency == CurrencyType::Gem && product.currency == CurrencyType::Coin)
            check(amount * config.gemsToCoinsRate.ToDouble(), "a price paid in gems");
        if (currency == CurrencyType::Gem && product.currency == CurrencyType::Stone)
            check(amount * config.gemsToStonesRate.ToDouble(), "a price paid in gems");
        for (const auto& [other, unused] : others)
            // Whoever pays for itself is refused alone, and not with each that it would buy.
            if (IsSoldFor(other, currency) && !PaysForItself(other) && !PaysForItself(product))
                check(amount * MoneyIn(other)[product.currency] / other.price, other.id);
    }
}

}  // namespace

void CheckExchanges(Packer& packer, const std::vector<Good>& goods) {
    for (std::size_t i = 0; i < goods.size(); ++i)
        CheckExchange(packer, goods[i], std::span(goods).first(i));  // each pair once
}

void CheckPrize(Packer& packer, const Prize& prize, const std::vector<Good>& goods) {
    CheckExchange(packer, {prize.product, prize.place}, goods);
    if (MoneyIn(prize.product)[CurrencyType::Gem] == prize.product.price)
        packer.Judge(prize.place, "{} costs as many gems as it holds", prize.product.id);
    if (prize.isEverFree) return;
    for (const ProductCsvParser& product : packer.Shared<std::vector<ProductCsvParser>>())
        if (ThingsOf(product).Contains(prize.product.id))
            return packer.Judge(prize.place, "{} is no prize: it is never free, and the shop sells it",
                                prize.product.id);
}

void CheckBag(Packer& packer, int price, const std::string& entities, const Place& place) {
    const auto& config = packer.Shared<AppConfig>();
    ProductCsvParser bag;
    bag.entities = entities;
    Amounts money = MoneyIn(bag);
    for (const auto [thing, count] : ThingsOf(bag))
        if (const auto* type = Game::EntityFactory::Current().GetEntityDescription(thing);
            !type || type->currencySourceType.empty())
            return;
    const double gems = money[CurrencyType::Gem] + money[CurrencyType::Coin] / config.gemsToCoinsRate.ToDouble() +
                        money[CurrencyType::Stone] / config.gemsToStonesRate.ToDouble();
    for (const ProductCsvParser& pack : packer.Shared<std::vector<ProductCsvParser>>())
        if (IsSoldFor(pack, CurrencyType::RealMoney) && pack.discount == 0 && pack.price < price && pack.gems > gems)
            return packer.Judge(place, "{} costs less than this bag, whose money is worth only {:.0f} gems", pack.id,
                                gems);
}

void CheckPack(Packer& packer, const ProductCsvParser& product, const Place& place, const std::vector<Good>& goods) {
    for (const ProductCsvParser& full : packer.Shared<std::vector<ProductCsvParser>>())
        if (product.discount > 0 && full.discount == 0 && IsSoldFor(full, product.currency) &&
            HoldTheSame(product, full) &&
            std::abs(100 * (full.price - product.price) - product.discount * full.price) > full.price)
            packer.Judge(place, "{} does not cost {}% less than {}", product.id, product.discount, full.id);
    for (const auto& [other, unused] : goods)
        if (IsSoldFor(other, CurrencyType::RealMoney) && other.price < product.price && HoldsNoMore(product, other))
            return packer.Judge(place, "{} costs more than {}, and holds no more", product.id, other.id);
}

}  // namespace Pack
