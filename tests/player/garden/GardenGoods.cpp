// What the player opens and collects.

#include "app/AppManager.h"
#include "engine/data/StableSort.h"
#include "game/actions/GameEvent.h"
#include "game/core/components/LandComponents.h"
#include "game/core/components/MergeComponents.h"
#include "game/core/components/ProductionComponents.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/ui/PayLockDialog.h"
#include "game/merge/twins/DoubleMergeManager.h"
#include "game/merge/twins/ui/DoubleMergeDialog.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/garden/Garden.h"

using namespace Game;
using App::AppManager;
using App::CurrencyType::Gem;

namespace {

// Packs that it holds, or showers.
int ContentOf(const GameEntity& thing) {
    if (const auto* cloud = thing.Get<Rain>()) return cloud->charges;
    Storehouse* store = thing.Get<Storehouse>();
    return store && store->First() ? store->First()->Amount() : 0;
}

constexpr double secondsBeforeShower = 0.7;  // a cloud drifts over its plant first

// Taps the first of them that can be tapped. One that a tap leaves as it was is left alone for a while.
bool UseOneOf(Garden& garden, const Entities& things) {
    return std::ranges::any_of(things, [&](const Ref<GameEntity> thing) {
        const int before = ContentOf(*thing);
        const auto use = [&] {
            if (!garden.player.Tap(*thing)) return false;
            if (thing && !thing->destroyed && thing->Get<Rain>()) garden.player.Wait(secondsBeforeShower);
            return !thing || thing->destroyed || ContentOf(*thing) != before;
        };
        return garden.Try(thing->id, use, 60);
    });
}

bool GivesOnTap(const EntityDescription& kind) {
    return std::ranges::any_of(kind.extractors, [](auto& rule) { return rule.message == EntityMessage::click; });
}

// An orb with money for which the purse has no room would only litter the ground.
bool HoldsSpareMoney(const GameEntity& orb) {
    const EntityType first = orb.Get<Storehouse>()->First()->GetPreviewType();
    const std::string currency = first ? Garden::KindOf(first).currencySourceType : "";
    return first.ToString().ends_with("Pile") && ContentOf(orb) == 1 && Garden::RoomInPurse(currency) < 1;
}

// What the purse has no room for would stay behind as a pile.
bool TakeMoney(Garden& garden, const std::function<bool(const EntityDescription&)>& isWorthIt) {
    constexpr int leastRoom = 50, mostRoom = 400;
    return UseOneOf(garden, garden.Free([&](const EntityDescription& kind) {
        if (kind.currencySourceAmount < 1) return kind.experienceAmount > 0;
        return isWorthIt(kind) && Garden::RoomInPurse(kind.currencySourceType) >=
                                      std::clamp(kind.currencySourceAmount, leastRoom, mostRoom);
    }));
}

bool IsReadyForTap(const Garden& garden, const GameEntity& thing) {
    const EntityDescription& kind = thing.description;
    if (kind.alarmClock) return World().restController->GetTotalTimeForRecovery() > 120'000;
    if (const auto* trace = thing.Get<CrypticTrace>()) return trace->state == CrypticTrace::State::NotDiscovered;
    if (const auto* lock = thing.Get<PayLock>()) return lock->open && ContentOf(thing) > 0;
    if (kind.chainType.ToString() == "LifeSprings" && !garden.isThirsty) return false;
    const bool isProducer = (GivesOnTap(kind) && !kind.emptyStorageDestroyer) || kind.isButterflySpawner || kind.rain;
    return isProducer && ContentOf(thing) > 0;
}

bool BreakPiggyBank(Player& player, const GameEntity& bank) {
    auto* offer = player.Tap(bank) ? dynamic_cast<UI::PayLockDialog*>(AwaitDialog(player, "PayLockDialog")) : nullptr;
    return offer && player.Click(offer->purchaseButton->Object());
}

}  // namespace

// A keeper's twin costs far less than the eggs for one.
bool BuyTwin(Garden& garden) {
    for (const GameEntity* dome :
         garden.Free([](const EntityDescription& kind) { return kind.doubleMergeContainer; })) {
        const DoubleMergeContainer& offer = *dome->Get<DoubleMergeContainer>();
        const EntityDescription& twin = Garden::KindOf(offer.contentType);
        const bool isWanted = Garden::IsKeeper(twin) || garden.Need(twin) > 1;
        const bool isAffordable = AppManager::doubleMerge->GetBuyPrice(offer.contentType).value <= Garden::Purse(Gem);
        if (offer.isBought || offer.isDestroying || !(offer.isFree || (isWanted && isAffordable))) continue;
        const auto buy = [&, isFree = offer.isFree] {
            if (!garden.player.Tap(*dome)) return false;
            auto* dialog = dynamic_cast<UI::DoubleMergeDialog*>(AwaitDialog(garden.player, "DoubleMergeDialog"));
            if (!dialog || !garden.player.Click(dialog->buttonBuy->Object())) return false;
            if (isFree) return true;
            garden.player.Wait(0.5);
            return garden.player.Click("sure/buttonConfirmation");
        };
        if (garden.Try(dome->id, buy)) return true;
    }
    return false;
}

bool OpenChest(Garden& garden) {
    if (garden.room < 8) return false;
    Entities chests = garden.Free([&](const EntityDescription& kind) {
        const bool isWanted = !kind.fluffy || garden.isThirsty || garden.Asked(GameEvent::tap, kind);
        return kind.emptyStorageDestroyer && GivesOnTap(kind) && isWanted;
    });
    std::erase_if(chests, [&](GameEntity* chest) {
        return chest->description.orb && (HoldsSpareMoney(*chest) || garden.WaitsForPlace(*chest));
    });
    StableSortBy(chests, [](GameEntity* chest) { return chest->description.orb; });
    return UseOneOf(garden, chests);
}

bool TakeBigMoney(Garden& garden) {
    return TakeMoney(garden, [&](const EntityDescription& money) {
        const bool isAboutToMerge = money.mergeableInto && garden.Count(money.entityType) >= 5;
        const int worthTaking = Garden::Purse(money.currencySourceType) < 300 ? 12 : 40;
        const bool isPrecious = money.currencySourceType == Gem || !money.mergeableInto;
        return ((money.currencySourceAmount >= worthTaking || isPrecious) && !isAboutToMerge) ||
               garden.Asked(GameEvent::tap, money);
    });
}

// It is worth more when it has been merged, unless money or room is short.
bool TakeSmallMoney(Garden& garden) {
    return TakeMoney(garden, [&](const EntityDescription& money) {
        return garden.IsTight() || (garden.keepers < 6 && Garden::Purse(money.currencySourceType) < 60);
    });
}

bool TapWantedProducer(Garden& garden) {
    Entities producers = garden.Free([&](const EntityDescription& kind) {
        return garden.NeedOfYield(kind) > 0 || garden.Asked(GameEvent::tap, kind) > 0;
    });
    // Rain needs no room on the ground.
    std::erase_if(producers, [&](const GameEntity* thing) {
        return !IsReadyForTap(garden, *thing) || (garden.IsCramped() && !thing->description.rain);
    });
    return UseOneOf(garden, producers);
}

bool TapAnyProducer(Garden& garden) {
    if (garden.IsCramped()) return false;
    Entities things = garden.Free([](auto&) { return true; });
    for (const GameEntity* thing : things)
        if (const PayLock* lock = thing->Get<PayLock>();
            lock && !lock->open && lock->price.value <= Garden::Purse(lock->price.currency) / 4 &&
            garden.Try(thing->id, [&] { return BreakPiggyBank(garden.player, *thing); }))
            return true;
    std::erase_if(things, [&](const GameEntity* thing) { return !IsReadyForTap(garden, *thing); });
    return UseOneOf(garden, things);
}
