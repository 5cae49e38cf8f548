// The player who buys everything: the market's shelves, the subscription, the ticket, a piggy bank, the terraces,
// each offer. The free chest of the island every player takes.
#include "tests/player/skills/PaySkills.h"

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/Tools.h"
#include "economy/market/ui/ProductsTabView.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Store.h"
#include "engine/ui/Button.h"
#include "events/EventSystems.h"
#include "events/pass/BattlePassManager.h"
#include "framework/server/BackendServer.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/TechEntities.h"
#include "game/land/MistController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "sales/SalesManager.h"
#include "sales/offers/CreatureUpgradeSale.h"
#include "sales/offers/LocationEventChestsSale.h"
#include "sales/ui/SaleDialog.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Holdings.h"
#include "tests/player/garden/Garden.h"
#include "tests/player/skills/Errands.h"
#include "tests/player/skills/EventSkills.h"
#include "ui/dialogs/DialogManager.h"

using namespace App;
using namespace Game;

namespace {

PayWish& Wish(Player& player) { return player.Memory<PayWish>(); }
bool IsOnline() { return AppManager::connection->IsOnline(); }

// Without the backend the game sells nothing for real money. The player then leaves off for a while.
struct Refusal {
    RealMoment time;
};
bool IsPaying(Player& player) {
    const RealMoment refused = player.Memory<Refusal>().time;
    return Wish(player).pays && (!refused.IsSet() || clocks.real - refused > 300);
}
bool IsShopping(Player& player) { return IsPaying(player) && IsFreeInGarden(); }

// ---- Paying, and counting the change ----

Holdings AllHoldings() {
    Holdings all = Holdings::OfProfile();
    for (const Holdings world = Holdings::OfWorld(); const auto [name, count] : world.counts) all.counts[name] = count;
    return all;
}

// What a purchase adds, from the catalogue's row.
Holdings Promise(const MarketProduct& product, const Price& price) {
    Holdings promise;
    for (const auto [currency, amount] : product.resources) promise.counts["purse " + currency] = amount;
    if (price.currency != CurrencyType::RealMoney) promise.counts["purse " + price.currency] -= price.IntValue();
    for (const auto [type, count] : product.entities) {
        const std::string* currency = TechCurrencyEntities::TryGetCurrency(type);  // flies straight into the purse
        promise.counts[currency ? "purse " + *currency : "thing " + type.ToString()] += count;
    }
    for (const std::string& mist : product.territories) promise.counts["mist " + mist] = 1;
    if (!product.battlePassPremium.empty()) promise.counts["ticket " + product.battlePassPremium] = 1;
    if (product.isSubscription) promise.counts["subscription " + product.Id()] = 1;
    return promise;
}

// Presses a button that buys, agrees in the store's sheet, and compares what it has at the beginning and at the end of
// the frame of the delivery. An offer shows things of its own, in place of the catalogue's.
bool Pay(Player& player, const std::function<bool()>& press, const Holdings& shown = {}) {
    Holdings before, after, promise;
    std::string id;
    Price price;
    Subscriptions watching;
    watching += AppManager::purchaseManager->PurchaseStartEvent.Subscribe([&](const IProduct& product) {
        if (id.empty()) price = product.ForFree() ? Price::Zero() : product.GetPrice();
    });
    watching += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([&](const IProduct& product) {
        if (!id.empty()) return;
        id = product.Id();
        promise = Promise(dynamic_cast<const MarketProduct&>(product), price);
    });
    watching += Frame::Current().DrawEvent.Subscribe([&] {
        if (after.counts.IsEmpty()) (id.empty() ? before : after) = AllHoldings();
    });
    player.Wait(0.1);
    const int paidBefore = Store::Current().GetAccount().purchaseCount;
    const bool wasOnline = IsOnline();
    if (!press()) return false;
    for (int waits = 0; id.empty() && !IsOnTop("PurchaseFailureDialog") && waits < 40; ++waits)
        if (!Store::Current().Question() || !player.Click("sheet/buy")) player.Wait(0.25);
    if (id.empty() && !(wasOnline && IsOnline()) && Store::Current().GetAccount().purchaseCount == paidBefore) {
        CloseDialog(player, "PurchaseFailureDialog");
        player.Memory<Refusal>().time = clocks.real;
        return true;
    }
    if (id.empty()) player.GiveUp("a purchase is not delivered");

    for (const auto [name, amount] : shown.counts) promise.counts[name] = amount;
    for (const auto [name, amount] : promise.counts)
        if (const int gain = after.Of(name) - before.Of(name); gain != amount)
            player.GiveUp(fmt::format("{} has changed \"{}\" by {} instead of {}", id, name, gain, amount));
    Wish(player).bought.Add(id);
    player.Wait(0.5);
    CloseDialog(player, "PurchaseSuccessDialog");
    return true;
}

// ---- The market ----

bool IsWanted(Player& player, MarketProduct& product) {
    constexpr int leastRoom = 15;
    const Price& price = product.GetPrice();
    if (!product.entities.IsEmpty() && World().gameFieldController->EmptyCellCount() < leastRoom) return false;
    return !Wish(player).bought.Contains(product.Id()) && Tools::EnoughQuests(product) &&
           product.IsRefillableInStock() &&
           (price.currency == CurrencyType::RealMoney || AppManager::currency->IsEnoughCurrency(price));
}

// Gems are paid only after "Sure?".
bool PressPrice(Player& player, const Ref<SceneObject> card, const char* button, const Price& price) {
    if (!ClickIn(player, *card, button)) return false;
    if (price.currency != CurrencyType::Gem || price.IsZero()) return true;
    player.Wait(0.5);
    return card && ClickIn(player, *card, "buttonConfirmation");
}

void BuyFromShelf(Player& player, MarketProduct& product) {
    auto& cards = *Ref(AppManager::dialogManager->Top()->Object().FirstInTree<ProductsListScroller>());
    const int place = cards.FindItem([&](const MarketProduct* each) { return each == &product; });
    if (place < 0) player.GiveUp(product.Id() + " is not on its shelf");
    ScrollTo(player, cards, place);
    const Ref card = &Ref(cards.TryGetRenderer(place))->Object();
    if (!Tools::AlreadyOpened(product)) ClickIn(player, *card, "openButton");
    player.Wait(1.5);
    const auto press = [&] {
        return PressPrice(player, card, product.isSubscription ? "buyButtonView" : "buyButton", product.price);
    };
    if (!Pay(player, press)) player.GiveUp("the card of " + product.Id() + " cannot be reached");
}

bool Shop(Player& player) {
    constexpr std::pair<std::string_view, const char*> tabs[] = {
        {ProductSet::GEMS, "Gems"}, {ProductSet::EGGS, "Eggs"}, {ProductSet::MAIN, "Main"}};
    const MarketManager& market = *AppManager::marketManager;
    if (!IsShopping(player) || market.tutorialSettings.Composed() || !IsTimeFor(player, "shopping", 60)) return false;
    for (const auto& [set, tab] : tabs)
        for (MarketProduct* product : market.TryGetProductSet(set)->AvailableProducts()) {
            if (!IsWanted(player, *product) || !OpenDialog(player, "market/button", "MarketDialog")) continue;
            if (player.Click(tab)) BuyFromShelf(player, *product);
            CloseDialog(player, "MarketDialog");
            return true;
        }
    return false;
}

void TakeInstalment(Player& player, UI::BaseDialog&) {
    const int before = AppManager::currency->GetAmount(CurrencyType::Gem);
    player.Click("claimButton");
    Wish(player).subscriptionGems += AppManager::currency->GetAmount(CurrencyType::Gem) - before;
}

// ---- On the board ----

bool BreakPiggyBank(Player& player) {
    const EntityType piggyBank = "PiggyBank_0";
    const std::string mark = "lock of " + piggyBank.ToString();
    if (!IsShopping(player) || Wish(player).bought.Contains(mark) || !IsTimeFor(player, mark, 60)) return false;
    if (World().gameFieldController->EmptyCellCount() == 0) return false;  // its coins would stay inside
    for (const Ref<GameEntity> bank : World().contentLayer->GetEntities(piggyBank)) {
        const Price price = bank->Get<PayLock>()->price;
        if (bank->Get<PayLock>()->open || !AppManager::currency->IsEnoughCurrency(price)) continue;
        if (World().gameFieldController->IsEntityLocked(*bank) || !player.Tap(*bank)) continue;
        UI::BaseDialog* dialog = AwaitDialog(player, "PayLockDialog");
        if (!dialog) return true;
        const Holdings before = AllHoldings();
        if (!ClickIn(player, dialog->Object(), "purchaseButton"))
            player.GiveUp("the piggy bank's price cannot be pressed");
        const Holdings after = AllHoldings();
        const int paid = before.Of("purse " + price.currency) - after.Of("purse " + price.currency);
        if (paid != price.IntValue() || after.SumOf("thing Coin_") <= before.SumOf("thing Coin_"))
            player.GiveUp("the piggy bank has done this: " + Holdings::Tell(before.ChangesTo(after)));
        Wish(player).bought.Add(mark);
        return true;
    }
    return false;
}

// It first waits whether an offer brings them cheaper.
bool AskForTerrace(Player& player) {
    constexpr int daysOfPatience = 20;
    if (!IsShopping(player) || AppManager::profile->GameDay() <= daysOfPatience || !IsTimeFor(player, "terrace", 120))
        return false;
    for (const MistGenerator* mist : World().mistController->GetAvailableMist())
        if (mist->premium) return player.Tap(*mist->entity);
    return false;
}

void BuyTerrace(Player& player, UI::BaseDialog& dialog) {
    if (!IsPaying(player)) player.Click(dialog.closeButton->Object());
    else Pay(player, [&] { return player.Click("okButton"); });
}

// ---- Offers ----

bool IsWanted(Player& player, const Sale& sale) {
    return IsPaying(player) && sale.IsActive() && !Wish(player).bought.Contains(sale.Id());
}

// None that the player does not want, or cannot have now.
MarketProduct* ChestToTake(Player& player, LocationEventChestsSale& sale) {
    for (MarketProduct* chest : sale.Products()) {
        const bool wantsToPay = Wish(player).pays && !Wish(player).bought.Contains(chest->Id()) &&
                                AppManager::currency->IsEnoughCurrency(chest->price);
        if (sale.IsAvailableToBuy(*chest) && (chest->price.IsZero() || wantsToPay)) return chest;
    }
    return nullptr;
}

bool OpenOffer(Player& player) {
    const bool isOnIsland = player.Memory<EventWish>().takesPart && IsPlayerIn(GameLevelType::EventLocation);
    if (!isOnIsland && !IsShopping(player)) return false;
    for (Sale* sale : AppManager::sales->GetSalesOnStages(GameStageController::CurrentLevelType())) {
        auto* chests = dynamic_cast<LocationEventChestsSale*>(sale);
        const bool isWanted = chests ? sale->IsActive() && ChestToTake(player, *chests) : IsWanted(player, *sale);
        const std::string id(sale->Id());
        if (isWanted && IsTimeFor(player, id, 60)) return player.Click("saleWidgets/" + id);
    }
    return false;
}

Holdings ThingsShown(const SaleViewData& offer) {
    Holdings shown;
    for (const auto [type, count] : offer.products.at(0).entities) shown.counts["thing " + type.ToString()] = count;
    if (offer.sale->Id() != SaleId::CreatureUpgrade) return shown;
    --shown.counts["thing " + offer.targetEntityType.ToString()];
    ++shown.counts["thing " + CreatureUpgradeSale::GetNextKeeperType(offer.targetEntityType).ToString()];
    return shown;
}

void AnswerOffer(Player& player, UI::BaseDialog& dialog) {
    const Ref offer = &dynamic_cast<BaseSaleDialog&>(dialog);
    const Sale& sale = *offer->GetData().sale;
    const auto press = [&] { return offer && player.Click(offer->buyButtons.at(0)->Object()); };
    if (!IsWanted(player, sale)) player.Click(dialog.closeButton->Object());
    else if (Pay(player, press, ThingsShown(offer->GetData())) && IsPaying(player))
        Wish(player).bought.Add(std::string(sale.Id()));
}

void TakeChests(Player& player, UI::BaseDialog& dialog) {
    auto& sale = dynamic_cast<LocationEventChestsSale&>(*dynamic_cast<BaseSaleDialog&>(dialog).GetData().sale);
    const MarketProduct* chest = ChestToTake(player, sale);
    if (!chest) return void(player.Click(dialog.closeButton->Object()));
    const auto cards = dialog.Object().GetInTree<UI::UiCompositeView<MarketProduct>>();
    const Ref card = *std::ranges::find(cards, chest, [](auto* each) { return each->Data(); });
    if (Pay(player, [&] { return card && PressPrice(player, &card->Object(), "buyButton", chest->price); }))
        Wish(player).bought.Add(std::string(sale.Id()));
}

const PlayerSkills skills{{PlayerSkill::Errand, Shop},
                          {PlayerSkill::Errand, BreakPiggyBank},
                          {PlayerSkill::Errand, AskForTerrace},
                          {PlayerSkill::Errand, OpenOffer}};

const PlayerSkills dialogs{
    {"SubscriptionRewardDialog", TakeInstalment}, {"StarterPackSaleDialog", AnswerOffer},
    {"StarterPackSaleDialog2", AnswerOffer},      {"PremiumTerritory1SaleDialog", AnswerOffer},
    {"PremiumTerritory2SaleDialog", AnswerOffer}, {"BundleCoinsSaleDialog", AnswerOffer},
    {"BundleStoneSaleDialog", AnswerOffer},       {"BundleKeepersSaleDialog", AnswerOffer},
    {"BundleOrbSaleDialog", AnswerOffer},         {"UniqueKeeperSaleDialog", AnswerOffer},
    {"CreatureUpgradeSaleDialog", AnswerOffer},   {"LocationEventChestsSaleDialog", TakeChests},
    {"PremiumTerritoryDialog", BuyTerrace},       {"PremiumTerritory2Dialog", BuyTerrace},
};

}  // namespace

bool BuyTicket(Player& player, const std::string& eventId) {
    if (!IsPaying(player) || AppManager::battlePass->IsEventPremium(eventId)) return false;
    if (OpenDialog(player, "activateButton", "BattlePassPremiumDialog"))
        Pay(player, [&] { return player.Click("buyButton"); });
    return true;
}
