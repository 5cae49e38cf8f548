// What the player has its keepers and workshops do.

#include "game/actions/GameEvent.h"
#include "game/core/components/LandComponents.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/goods/ProductionController.h"
#include "game/touch/UserInteractionController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/garden/Garden.h"

using namespace Game;

namespace {

constexpr float urgent = 10;  // work that is worth more goes before merging

float WorthOfBuilding(const Garden& garden, const EntityDescription& site) {
    if (!site.mergeableInto) return 30;
    const bool isSavedForMore = garden.Need(*Garden::NextOf(site)) > garden.NeedOfYield(site);
    return !isSavedForMore && (garden.NeedOfYield(site) > 0 || garden.IsCramped()) ? 20 : 0;
}

float WorthOfHarvest(const Garden& garden, const EntityDescription& plant) {
    if (!plant.territoryKey.empty()) return 25;
    if (plant.emptyStorageDestroyer) return 15;  // rubble, which leaves room when it is gone
    const EntityTypeList& yield = garden.YieldOf(plant);
    const bool givesDew = !yield.empty() && Garden::KindOf(yield.front()).healSource > 0;
    const bool ripens = !plant.harvestableFormula;
    float worth = 1 + 0.7f * plant.level + 6 * garden.Asked(GameEvent::harvest, plant);
    worth += 3 * garden.NeedOfYield(plant);
    if (ripens) worth += garden.IsTight() ? 2 : 7;
    const std::string currency = yield.empty() ? "" : Garden::KindOf(yield.front()).currencySourceType;
    if (!currency.empty() && Garden::RoomInPurse(currency) < 50) worth -= 8;
    if (givesDew) worth += garden.isThirsty ? 4 : -8;
    return worth;
}

bool HasWork(const GameEntity& thing) {
    if (const auto* key = thing.Get<TerritoryKey>(); key && (key->Locked() || key->jobDone >= key->jobRequired))
        return false;
    if (const auto* site = thing.Get<Constructable>()) return site->WorkersCount() == 0;
    return thing.Get<Harvestable>()->HasJobPlace();
}

bool GiveWork(Garden& garden, float leastWorth) {
    const auto hasNoOrder = [](const GameEntity& keeper) {
        return !World().Get<UserInteractionController>()->IsEntityBusy(keeper);
    };
    if (!World().harvestController->FindWorker(hasNoOrder)) return false;

    const GameEntity* best = nullptr;
    for (const auto [type, stock] : garden.stocks) {
        const EntityDescription& kind = *stock.kind;
        if (stock.free.empty() || (!kind.constructableTo && (!kind.harvestable || garden.room < 6))) continue;
        float worth = kind.constructableTo ? WorthOfBuilding(garden, kind) : WorthOfHarvest(garden, kind);
        worth *= 0.8f + 0.4f * garden.player.Whim();
        const auto isOpen = [&](const GameEntity* thing) { return HasWork(*thing) && !garden.IsPutOff(thing->id); };
        if (worth <= leastWorth) continue;
        if (const auto target = std::ranges::find_if(stock.free, isOpen); target != stock.free.end()) {
            best = *target;
            leastWorth = worth;
        }
    }
    return best && garden.Try(best->id, [&] {
        bool isSent = false;
        const Subscription watching =
            World().Get<UserInteractionController>()->JobStartedEvent.Subscribe([&](auto&) { isSent = true; });
        return garden.player.Tap(*best, 2) && isSent;
    });
}

// Beside the workshop, where it joins no others of its kind.
bool LayBeside(Garden& garden, const GameEntity& workshop, const GameEntity& thing) {
    for (const Cell side : {Cell{1, 0, 0}, Cell{0, 1, 0}, Cell{-1, 0, 0}, Cell{0, -1, 0}})
        if (const Cell cell = workshop.GetCell() + side; garden.field.IsCellOpen(cell) && GroupSizeAt(thing, cell) < 3)
            return garden.player.Drag(thing, cell);
    return false;
}

}  // namespace

bool GiveUrgentWork(Garden& garden) { return GiveWork(garden, urgent); }

bool GiveAnyWork(Garden& garden) { return !garden.IsTight() && GiveWork(garden, 0); }

// Only for what a quest asks for, or what the player has never seen.
bool FeedWorkshop(Garden& garden) {
    for (const GameEntity* workshop :
         garden.Free([](const EntityDescription& kind) { return !kind.productionConfigs.IsEmpty(); })) {
        if (World().Get<ProductionController>()->TryGetProducingLine(*workshop) || garden.IsPutOff(workshop->id))
            continue;
        for (const auto [name, line] : workshop->description.productionConfigs) {
            const EntityDescription& product = Garden::KindOf(line.resultFormula.GetPreview());
            const bool isWanted = garden.Need(product) > 0 || (product.mergeableInto && Garden::IsNew(product));
            if (!isWanted || !line.destroyResources) continue;
            const Entities fodder =
                garden.Free([&](const EntityDescription& kind) { return line.whiteListFilter.CheckEntity(kind); });
            if (fodder.empty()) continue;
            garden.PutOff(workshop->id, 20);
            const double began = clocks.real.value;
            return LayBeside(garden, *workshop, *fodder.front()) || clocks.real.value != began;
        }
    }
    return false;
}
