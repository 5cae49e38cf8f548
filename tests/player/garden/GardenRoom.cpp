// How the player makes room: what it sells, and where it clears a place for something large.

#include "game/actions/GameEvent.h"
#include "game/data/EntityFactory.h"
#include "game/land/money/EntitySaleController.h"
#include "game/touch/SelectionController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/garden/Garden.h"

using namespace Game;

namespace {

bool IsProduce(const EntityDescription& kind) {
    const std::string& chain = kind.chainType.ToString();
    return chain == "Fruits" || chain == "Honeys" || chain == "Shells";
}

// Of no use but for its price.
bool IsForSale(const Garden& garden, const EntityDescription& kind) {
    const bool isSpareDew = kind.healSource > 0 && !garden.isThirsty;
    const bool isSpareMoney = kind.currencySourceAmount > 0 && garden.Count(kind.entityType) > 3;
    return (IsProduce(kind) || isSpareDew || isSpareMoney) && !kind.mergeableInto && garden.Need(kind) == 0 &&
           Garden::RoomInPurse(App::CurrencyType::Coin) >= kind.sellPrice.IntValue();
}

// What the player would miss least goes first.
float Fondness(const Garden& garden, const Garden::Stock& stock) {
    const EntityDescription& kind = *stock.kind;
    const int count = std::ssize(stock.free);
    float fondness = 40 * garden.Need(kind) + 20 * garden.NeedOfYield(kind) * (count < 3);
    fondness += 100 * (garden.Asked(GameEvent::collect, kind) + garden.Asked(GameEvent::harvest, kind));
    if (IsProduce(kind) || (kind.healSource > 0 && !garden.isThirsty)) return fondness - kind.level;
    if (!kind.mergeableInto) return fondness + 40 - 10 * count;
    const bool leadsToNews = Garden::IsNew(*EntityFactory::Current().GetChainOf(kind.entityType)->entities.back());
    return fondness + 1 + (leadsToNews ? 10 : 4) * kind.level + 2 * count;
}

bool MaySell(const Garden::Stock& stock) {
    const EntityDescription& kind = *stock.kind;
    const bool isChest = kind.emptyStorageDestroyer && !kind.harvestable;
    return !stock.free.empty() && kind.removable && !kind.flying && !isChest && kind.restPlaceBedsCount == 0 &&
           !kind.doubleMergeContainer &&
           !World().Get<EntitySaleController>()->IsSellAndRemoveLocked(stock.free.front());
}

// The tap that selects it may use it up, which makes room as well.
bool Sell(Player& player, const Ref<GameEntity> thing) {
    const auto isGone = [&] { return !thing || thing->destroyed; };
    if (World().selectionController->CurrentTarget() != thing.Get() && !player.Tap(*thing)) return false;
    if (isGone()) return true;
    if (World().selectionController->CurrentTarget() != thing.Get()) return false;
    player.Click("infoPanel/showBtn");
    player.Wait(0.5);  // a panel that has just opened takes no touches
    if (!player.Click("sellRemoveButtons/buttonSell") && !player.Click("sellRemoveButtons/buttonRemove")) return false;
    return player.Click("confirmationPopup/buttonConfirmation") && isGone();
}

// What stands on the square of two by two cells that has least on it, all of it small.
Entities InTheWayOfASquare(const Garden& garden, Cells& square) {
    std::optional<Entities> fewest;
    for (const Cell empty : garden.field.GetEmptyCells()) {
        const Cells cells = {empty, empty + Cell{1, 0, 0}, empty + Cell{0, 1, 0}, empty + Cell{1, 1, 0}};
        if (!std::ranges::all_of(cells, [&](Cell cell) { return garden.field.IsCellOpen(cell); })) continue;
        const Entities things = garden.field.GetEntities(cells);
        const auto staysPut = [&](const GameEntity* thing) {
            return thing->description.size.x > 1 || !thing->description.draggable ||
                   garden.player.HasFoundHidden(*thing);
        };
        if (std::ranges::any_of(things, staysPut) || (fewest && things.size() >= fewest->size())) continue;
        fewest = things;
        square = cells;
    }
    return fewest.value_or(Entities());
}

bool ClearSquare(Garden& garden) {
    Cells square;
    const Entities things = InTheWayOfASquare(garden, square);
    if (things.empty()) return false;
    for (const Cell cell : garden.field.GetSortedEmptyCells(square.front()).cells)
        if (std::ranges::count(square, cell) == 0 && GroupSizeAt(*things.front(), cell) < 3)
            return garden.player.Drag(*things.front(), cell);
    return false;
}

}  // namespace

bool SellWhenCramped(Garden& garden) {
    return garden.IsCramped() && garden.player.Whim() < 0.5f && SellSpareThing(garden);
}

bool SellSpareThing(Garden& garden) {
    if (!World().Get<EntitySaleController>()->IsActive()) return false;
    GameEntity* spare = nullptr;
    float least = FLT_MAX;
    for (const auto [type, stock] : garden.stocks) {
        if (!(garden.IsTight() || IsForSale(garden, *stock.kind)) || !MaySell(stock)) continue;
        const auto thing = std::ranges::find_if(stock.free, [&](auto* each) { return !garden.IsPutOff(each->id); });
        const float fondness = Fondness(garden, stock);
        if (thing != stock.free.end() && fondness < std::exchange(least, std::min(least, fondness))) spare = *thing;
    }
    return spare && garden.Try(spare->id, [&] { return Sell(garden.player, spare); });
}

bool ClearPlaceForOrb(Garden& garden) {
    const Entities orbs = garden.Free([](const EntityDescription& kind) { return kind.orb; });
    const auto waits = [&](const GameEntity* orb) { return garden.WaitsForPlace(*orb); };
    if (garden.IsCramped() || garden.IsPutOff("clearing") || std::ranges::none_of(orbs, waits)) return false;
    // Keepers may fill the square as fast as it is cleared, so it does not go on for ever.
    return garden.Try("clearing", [&] { return ClearSquare(garden) && garden.player.Whim() > 0.15f; }, 60);
}
