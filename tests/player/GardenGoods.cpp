// What the player opens, collects and sells.

#include "app/AppManager.h"
#include "game/actions/GameEvent.h"
#include "game/core/components/MergeComponents.h"
#include "game/core/components/ProductionComponents.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/storage/EntitySaleController.h"
#include "game/land/storage/StorageComponents.h"
#include "game/land/ui/PayLockDialog.h"
#include "game/merge/SelectionController.h"
#include "game/merge/twins/DoubleMergeManager.h"
#include "game/merge/twins/ui/DoubleMergeDialog.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Garden.h"

using namespace Game;
using App::AppManager;
using App::CurrencyType::Gem;

namespace {

// Packs that it holds, or showers.
int ContentOf(const GameEntity& thing) {
    // A cloud's charges take precedence over a store. Of a store only the first entry counts, and
    // an empty store or none at all gives 0.
    if (const auto* cloud = thing.Get<Rain>()) return cloud->charges;
    Storehouse* store = thing.Get<Storehouse>();
    return store && store->First() ? store->First()->Amount() : 0;
}

// Taps the first of them that can be tapped. One that a tap leaves as it was is left alone for a while.
bool UseOneOf(Garden& garden, const Entities& things) {
    // Stops at the first success, so one call uses one thing at most, in the order of the list.
    return std::ranges::any_of(things, [&](const Ref<GameEntity> thing) {
        const int before = ContentOf(*thing);
        const auto use = [&] {
            // The tap may use the thing up, so the reference is checked before it is read. A store
            // that goes from 3 to 2 counts as used; one that stays at 3 makes the attempt a
            // failure, though the tap itself went through.
            return garden.player.Tap(*thing) && (!thing || thing->destroyed || ContentOf(*thing) != before);
        };
        return garden.Try(thing->id, use, thing->description.orb ? 240 : 60);
    });
}

bool GivesOnTap(const EntityDescription& kind) {
    return std::ranges::any_of(kind.extractors, [](auto& rule) { return rule.message == EntityMessage::click; });
}

// An orb with money for which the purse has no room would only litter the ground.
bool HoldsSpareMoney(const GameEntity& orb) {
    const EntityType first = orb.Get<Storehouse>()->First()->GetPreviewType();
    const std::string currency = first ? Garden::KindOf(first).currencySourceType : "";
    // Only the last pack makes an orb spare: with two or more left it is still worth opening,
    // whatever the purse can take.
    return first.ToString().ends_with("Pile") && ContentOf(orb) == 1 && Garden::RoomInPurse(currency) < 1;
}

// What the purse has no room for would stay behind as a pile.
bool TakeMoney(Garden& garden, const std::function<bool(const EntityDescription&)>& isWorthIt) {
    // Bounds for the room asked of the purse: a pile of 12 waits for room for 50, one of 300 needs
    // all 300, and one of 1000 is content with 400, so part of it may not fit.
    constexpr int leastRoom = 50, mostRoom = 400;
    return UseOneOf(garden, garden.Free([&](const EntityDescription& kind) {
        // Without money in it, a thing is taken for its experience alone, and isWorthIt is not
        // asked.
        if (kind.currencySourceAmount < 1) return kind.experienceAmount > 0;
        return isWorthIt(kind) && Garden::RoomInPurse(kind.currencySourceType) >=
                                      std::clamp(kind.currencySourceAmount, leastRoom, mostRoom);
    }));
}

bool BreakPiggyBank(Player& player, const GameEntity& bank) {
    // The cast also gives null when the dialog does not appear or is of another type, and the bank
    // then counts as not broken.
    auto* offer = player.Tap(bank) ? dynamic_cast<UI::PayLockDialog*>(AwaitDialog(player, "PayLockDialog")) : nullptr;
    return offer && player.Click(offer->purchaseButton->Object());
}

// ---- Selling ----

bool IsProduce(const EntityDescription& kind) {
    const std::string& chain = kind.chainType.ToString();
    return chain == "Fruits" || chain == "Honeys" || chain == "Shells";
}

// Of no use but for its price.
bool IsForSale(const Garden& garden, const EntityDescription& kind) {
    // Dew is spare only while the garden is not thirsty; otherwise it is kept for healing.
    const bool isSpareDew = kind.healSource > 0 && !garden.isThirsty;
    // What can still be merged or is needed stays. The purse must have room for the whole price,
    // or part of the sale would be lost.
    return (IsProduce(kind) || isSpareDew) && !kind.mergeableInto && garden.Need(kind) == 0 &&
           Garden::RoomInPurse(App::CurrencyType::Coin) >= kind.sellPrice.IntValue();
}

// What the player would miss least goes first.
float Fondness(const Garden& garden, const Garden::Stock& stock) {
    const EntityDescription& kind = *stock.kind;
    const int count = std::ssize(stock.free);
    // Each needed thing adds 40. What the kind yields counts only while fewer than three are free,
    // as more of them can spare one.
    float fondness = 40 * garden.Need(kind) + 20 * garden.NeedOfYield(kind) * (count < 3);
    fondness += 100 * (garden.Asked(GameEvent::collect, kind) + garden.Asked(GameEvent::harvest, kind));
    // Of produce and spare dew the higher level goes first: with no need and no request, level 3
    // scores -3 and level 1 scores -1.
    if (IsProduce(kind) || (kind.healSource > 0 && !garden.isThirsty)) return fondness - kind.level;
    // The end of a chain loses value with numbers: one scores 30, five score -10.
    if (!kind.mergeableInto) return fondness + 40 - 10 * count;
    // What can still be merged is worth more with its level and count: four of level 2 score 1 +
    // 16 + 4 = 21.
    return fondness + 1 + 8 * kind.level + count;
}

// Keeps back chests that open by tapping, places with beds, twin domes and whatever flies or
// cannot be removed. The list must be known to hold something before its front is asked about the
// lock.
bool MaySell(const Garden::Stock& stock) {
    const EntityDescription& kind = *stock.kind;
    const bool isChest = kind.emptyStorageDestroyer && GivesOnTap(kind);
    return !stock.free.empty() && kind.removable && !kind.flying && !isChest && kind.restPlaceBedsCount == 0 &&
           !kind.doubleMergeContainer &&
           !World().Get<EntitySaleController>()->IsSellAndRemoveLocked(stock.free.front());
}

// The tap that selects it may use it up, which makes room as well.
bool Sell(Player& player, const Ref<GameEntity> thing) {
    // Selects the thing, opens its panel, presses sell or else remove, and confirms. Success means
    // that the thing is gone, not merely that the buttons could be clicked.
    const auto isGone = [&] { return !thing || thing->destroyed; };
    if (World().selectionController->CurrentTarget() != thing.Get() && !player.Tap(*thing)) return false;
    if (isGone()) return true;
    // The tap may have selected something else, and the buttons would then sell that instead.
    if (World().selectionController->CurrentTarget() != thing.Get()) return false;
    // The panel may be open already, so a failed click here is no failure of the sale.
    if (player.Click("infoPanel/showBtn")) player.Wait(0.5);
    if (!player.Click("sellRemoveButtons/buttonSell") && !player.Click("sellRemoveButtons/buttonRemove")) return false;
    return player.Click("confirmationPopup/buttonConfirmation") && isGone();
}

}  // namespace

// A keeper's twin costs far less than the eggs for one.
bool BuyTwin(Garden& garden) {
    for (const GameEntity* dome :
         garden.Free([](const EntityDescription& kind) { return kind.doubleMergeContainer; })) {
        const DoubleMergeContainer& offer = *dome->Get<DoubleMergeContainer>();
        const EntityDescription& twin = Garden::KindOf(offer.contentType);
        // A twin that is no keeper has to be needed more than once to be worth gems.
        const bool isWanted = Garden::IsKeeper(twin) || garden.Need(twin) > 1;
        const bool isAffordable = AppManager::doubleMerge->GetBuyPrice(offer.contentType).value <= Garden::Purse(Gem);
        // A free offer is taken even if nobody wants it. Any other must be both wanted and within
        // the gems at hand.
        if (offer.isBought || offer.isDestroying || !(offer.isFree || (isWanted && isAffordable))) continue;
        const auto buy = [&] {
            if (!garden.player.Tap(*dome)) return false;
            auto* dialog = dynamic_cast<UI::DoubleMergeDialog*>(AwaitDialog(garden.player, "DoubleMergeDialog"));
            return dialog && garden.player.Click(dialog->buttonBuy->Object());
        };
        // After a failed attempt the next dome gets its chance.
        if (garden.Try(dome->id, buy)) return true;
    }
    return false;
}

bool OpenChest(Garden& garden) {
    // Leaves space for what comes out of the chest.
    if (garden.room < 8) return false;
    Entities chests = garden.Free([&](const EntityDescription& kind) {
        // Fluffy ones are opened only for a thirsty garden.
        const bool isWanted = !kind.fluffy || garden.isThirsty;
        return kind.emptyStorageDestroyer && GivesOnTap(kind) && isWanted;
    });
    // Only orbs are looked into, as HoldsSpareMoney reads their store.
    std::erase_if(chests, [](GameEntity* chest) { return chest->description.orb && HoldsSpareMoney(*chest); });
    return UseOneOf(garden, chests);
}

// Twelve or more, gems, and money at the end of its chain are worth taking. A pile worth 20 is
// taken while there are three of its type, but with five it is left for merging, unless a quest
// asks for a tap on it. The room demanded by TakeMoney applies in any case.
bool TakeBigMoney(Garden& garden) {
    return TakeMoney(garden, [&](const EntityDescription& money) {
        const bool isAboutToMerge = money.mergeableInto && garden.Count(money.entityType) >= 5;
        const bool isPrecious = money.currencySourceType == Gem || !money.mergeableInto;
        return ((money.currencySourceAmount >= 12 || isPrecious) && !isAboutToMerge) ||
               garden.Asked(GameEvent::tap, money);
    });
}

// It is worth more when it has been merged, unless money or room is short.
bool TakeSmallMoney(Garden& garden) {
    // With five keepers and 59 in the purse it is taken now; from six keepers on, or from 60 up,
    // only when the garden is tight.
    return TakeMoney(garden, [&](const EntityDescription& money) {
        return garden.IsTight() || (garden.keepers < 6 && Garden::Purse(money.currencySourceType) < 60);
    });
}

bool TapProducer(Garden& garden) {
    // Producers bring out more things, for which a tight garden has no place.
    if (garden.IsTight()) return false;
    Entities ready;
    for (const auto [type, stock] : garden.stocks)
        for (GameEntity* thing : stock.free) {
            const EntityDescription& kind = *stock.kind;
            const PayLock* lock = thing->Get<PayLock>();
            // A bank is broken for at most a quarter of the purse, so a price of 50 needs 200.
            // Success ends the turn at once, before anything in ready is tapped.
            if (lock && !lock->open && lock->price.value <= Garden::Purse(lock->price.currency) / 4 &&
                garden.Try(thing->id, [&] { return BreakPiggyBank(garden.player, *thing); }))
                return true;
            // An opened bank counts as a producer from then on, and its content is fetched by
            // tapping.
            const bool isProducer = (GivesOnTap(kind) && !kind.emptyStorageDestroyer) || kind.isButterflySpawner ||
                                    kind.rain || (lock && lock->open);
            const bool isSpareDew = isProducer && !garden.isThirsty && kind.chainType.ToString() == "LifeSprings";
            const auto* trace = thing->Get<CrypticTrace>();
            // A producer must have something left to give. Undiscovered traces and alarm clocks
            // are let in without that, the latter only when the keepers' total recovery is long
            // enough.
            if ((isProducer && !isSpareDew && ContentOf(*thing) > 0) ||
                (trace && trace->state == CrypticTrace::State::NotDiscovered) ||
                (kind.alarmClock && World().restController->GetTotalTimeForRecovery() > 120'000))
                ready.push_back(thing);
        }
    return UseOneOf(garden, ready);
}

bool MakeRoom(Garden& garden) {
    GameEntity* spare = nullptr;
    float least = FLT_MAX;
    for (const auto [type, stock] : garden.stocks) {
        // With enough room only goods for sale are considered; a tight garden may part with
        // anything that MaySell allows.
        if (!(garden.IsTight() || IsForSale(garden, *stock.kind)) || !MaySell(stock)) continue;
        const auto thing = std::ranges::find_if(stock.free, [&](auto* each) { return !garden.IsPutOff(each->id); });
        const float fondness = Fondness(garden, stock);
        // The exchange returns the old minimum and stores the new one, so scores of 21, 30 and -3
        // choose the first thing and then the third, and a tie keeps the earlier. A kind whose
        // things are all put off is ruled out before it can lower the minimum.
        if (thing != stock.free.end() && fondness < std::exchange(least, std::min(least, fondness))) spare = *thing;
    }
    return spare && garden.Try(spare->id, [&] { return Sell(garden.player, spare); });
}
