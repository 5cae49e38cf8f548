// What the player buys with the coins, bricks and gems that it has earned.

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/MarketProductsAvailabilityManager.h"
#include "economy/market/Tools.h"
#include "economy/market/ui/ProductsTabView.h"
#include "economy/purchases/MarketProduct.h"
#include "game/actions/GameEvent.h"
#include "game/data/EntityFactory.h"
#include "tests/player/garden/Garden.h"
#include "ui/dialogs/BaseDialog.h"

using namespace App;
using namespace Game;

namespace {

constexpr int gemsForTwins = 30;  // are kept back

// Keepers that all beds together let sleep in an hour, with those of the homes that are still to be built.
float SleepsAnHour(const Garden& garden) {
    float sleeps = 0;
    for (const auto [type, stock] : garden.stocks) {
        const EntityDescription& home =
            stock.kind->constructableTo ? Garden::KindOf(garden.YieldOf(*stock.kind).front()) : *stock.kind;
        if (home.restPlaceBedsCount > 0)
            sleeps += stock.free.size() * home.restPlaceBedsCount * 3600 / home.restPlaceTime;
    }
    return sleeps;
}

bool HasAgeToMeet(EntityType type) {
    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(type);
    return chain && Garden::IsEgg(Garden::KindOf(type)) &&
           std::ranges::any_of(chain->entities, [](auto* age) { return Garden::IsNew(*age); });
}

// Whether it is or holds an egg of a kind that the player has not met in all its ages.
bool LeadsToNewKeeper(const EntityDescription& thing) {
    if (HasAgeToMeet(thing.entityType)) return true;
    for (const EntityType content : thing.preloading)
        if (HasAgeToMeet(content)) return true;
    return false;
}

// A quest for a kind of keeper is worth single eggs. Otherwise baskets give more for the same gems. Once all mists have
// lifted, the player saves for the keepers that are missing in the keeper book, and buys finery from what is left over.
float WorthInGems(const Garden& garden, const EntityDescription& thing, int price) {
    const int left = Garden::Purse(CurrencyType::Gem) - price;
    const bool isBasket = EntityFilter::Baskets().CheckEntity(thing);
    if (Garden::IsEgg(thing) && garden.Need(thing) > 0 && garden.Count(thing.entityType) < 3) return 90;
    if (left < gemsForTwins) return 0;
    if (garden.PowerLacking() > 0) return isBasket ? 50 + price / 100 : 0;
    if (Garden::IsNew(thing) || LeadsToNewKeeper(thing)) return 30 + price / 100;
    return left > 3 * price && !isBasket && !Garden::IsEgg(thing) ? 10 : 0;
}

float WorthOf(const Garden& garden, const MarketProduct& product) {
    const EntityDescription& listed = Garden::KindOf(product.PreviewEntityType());
    const EntityDescription& thing = listed.constructableTo ? Garden::KindOf(garden.YieldOf(listed).front()) : listed;
    const std::string& currency = product.price.currency;
    const int price = product.price.IntValue(), purse = Garden::Purse(currency);
    const bool isPurseFull = Garden::RoomInPurse(currency) < purse / 4;

    if (currency == CurrencyType::Gem) return WorthInGems(garden, thing, price);
    if (Garden::IsEgg(thing) || Garden::IsKeeper(thing)) return 120 - price / 10.f;
    if (thing.currencySourceAmount > 0) return isPurseFull ? 10 : 0;
    if (garden.Asked(GameEvent::buy_entities, listed)) return 60;
    const auto isToBeTapped = [&](const EntityDescription& kind) { return garden.Asked(GameEvent::tap, kind) > 0; };
    if (isToBeTapped(thing)) return garden.Free(isToBeTapped).empty() ? 50 : 0;
    if (thing.emptyStorageDestroyer && isPurseFull && !garden.IsTight()) return 25;  // a chest
    if (garden.IsCramped()) return 0;
    if (thing.restPlaceBedsCount > 0 && SleepsAnHour(garden) < 6 * std::min(garden.keepers, 15))
        return 80 - price / 20.f;
    if (garden.Need(thing) > 0 || garden.Asked(GameEvent::collect, thing))
        return 40 + 10 * garden.Need(thing) + thing.level;
    if (garden.Asked(GameEvent::harvest, thing) && garden.Count(thing.entityType) < 2) return 40;
    if (garden.NeedOfYield(thing) > 0 && garden.Count(thing.entityType) < 1) return 35;
    if (Garden::IsNew(thing) && price <= 0.8 * purse) return 30;
    // Money that cannot be kept goes into what merges on towards something that the player has not seen.
    const bool leadsOn = thing.mergeableInto && !thing.flying && Garden::IsNew(*Garden::NextOf(thing));
    return isPurseFull && leadsOn ? 20 : 0;
}

struct Purchase {
    MarketProduct* product = nullptr;
    std::string_view tab;
};

Purchase ChoosePurchase(const Garden& garden) {
    Purchase best;
    float most = 0;
    for (const auto& [set, tab] : {std::pair(ProductSet::EGGS, "Eggs"), std::pair(ProductSet::MAIN, "Main")})
        for (MarketProduct* product : AppManager::marketManager->TryGetProductSet(set)->AvailableProducts()) {
            if (!Tools::EnoughQuests(*product) || !product->IsRefillableInStock() ||
                product->price.value > Garden::Purse(product->price.currency))
                continue;
            const float worth = WorthOf(garden, *product);
            if (worth > std::exchange(most, std::max(most, worth))) best = {product, tab};
        }
    return best;
}

bool Buy(Player& player, const Purchase& purchase) {
    const Ref market = player.Click("market/button") ? AwaitDialog(player, "MarketDialog") : nullptr;
    if (!market) return false;
    ClickIn(player, market->Object(), purchase.tab);
    player.Wait(0.75);
    const Ref list = market ? market->Object().FirstInTree<ProductsListScroller>() : nullptr;
    const int index = list ? list->FindItem([&](MarketProduct* each) { return each == purchase.product; }) : -1;
    if (index < 0) return false;
    ScrollTo(player, *list, index);

    const auto clickOnCard = [&](std::string_view button) {
        return list && list->TryGetRenderer(index) && ClickIn(player, list->TryGetRenderer(index)->Object(), button);
    };
    if (!Tools::AlreadyOpened(*purchase.product)) clickOnCard("openButton");
    player.Wait(1.5);
    const int before = Garden::Purse(purchase.product->price.currency);
    if (!clickOnCard("buyButton")) return false;
    player.Wait(0.5);
    clickOnCard("buttonConfirmation");  // only gems are asked for
    return Garden::Purse(purchase.product->price.currency) < before;
}

const PlayerSkills dialogs{{"NewShopItemDialog", [](Player& player, UI::BaseDialog&) { player.Click("shopButton"); }}};

}  // namespace

bool GoShopping(Garden& garden) {
    if (garden.IsPutOff("market") || garden.room < 4) return false;
    const Purchase purchase = ChoosePurchase(garden);
    if (!purchase.product) garden.PutOff("market", 15);
    return purchase.product && garden.Try("market", [&] {
        garden.player.Note("goes to buy " + purchase.product->Id());
        const bool hasBought = Buy(garden.player, purchase);
        CloseDialog(garden.player, "MarketDialog");
        return hasBought;
    });
}
