// How the player wins land: mists, landmarks, gates and dew.

#include "engine/data/StableSort.h"
#include "game/actions/GameEvent.h"
#include "game/data/MergeRules.h"
#include "game/land/MistController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/garden/Garden.h"

using namespace Game;

namespace {

constexpr int bigDew = 12;  // smaller drops are merged first, and are not worth carrying

float Distance(Cell a, Cell b) { return glm::distance(Vector2(a), Vector2(b)); }

// Dew flies to the nearest dry cells, so it is let go as near as can be to the one that the player means.
void CarryTowardsThirst(Garden& garden, const GameEntity& dew) {
    const std::optional<Cell> thirsty = garden.ThirstiestCell();
    for (const Cell cell : thirsty ? garden.field.GetSortedEmptyCells(*thirsty).cells : Cells()) {
        if (Distance(cell, *thirsty) + 1 > Distance(dew.GetCell(), *thirsty)) return;
        if (dew.description.mergeRules->CanBeMerged(GroupSizeAt(dew, cell))) continue;
        if (garden.player.Drag(dew, cell)) garden.player.Wait(0.5);
        return;
    }
}

bool UseDew(Garden& garden, const std::function<bool(const EntityDescription&)>& isWorthIt) {
    Entities drops = garden.Free([&](const EntityDescription& kind) { return kind.healSource > 0 && isWorthIt(kind); });
    StableSortBy(drops, [](GameEntity* dew) { return -dew->description.healSource; });
    return std::ranges::any_of(drops, [&](const Ref<GameEntity> dew) {
        return garden.Try(dew->id, [&] {
            if (dew->description.healSource >= bigDew) CarryTowardsThirst(garden, *dew);
            if (!dew || dew->destroyed || !garden.player.Tap(*dew)) return false;
            return !dew || dew->destroyed || garden.player.Click("bubble/confirmButton");  // no land needs it
        });
    });
}

}  // namespace

bool LiftMist(Garden& garden) {
    if (World().mistController->pauseAnimations) return false;
    for (const MistGenerator* mist : World().mistController->GetAvailableMist())
        if (mist->IsReadyToAutoOpen() && garden.Try(mist->name, [&] { return garden.player.Tap(*mist->entity); }, 5))
            return true;
    return false;
}

bool ReviveLandmark(Garden& garden) {
    for (const GameEntity* landmark :
         garden.Free([](const EntityDescription& kind) { return !kind.territoryKey.empty(); }))
        if (landmark->Get<TerritoryKey>()->ReadyToRevive() &&
            garden.Try(landmark->id, [&] { return garden.player.Tap(*landmark); }, 5))
            return true;
    return false;
}

bool UnlockGate(Garden& garden) {
    for (const GameEntity* gate :
         garden.Free([](const EntityDescription& kind) { return !kind.keyEntityType.empty(); })) {
        const Garden::Stock* keys = garden.stocks.Find(gate->Get<Gate>()->keyEntityType);
        const auto layKey = [&] { return garden.player.Drag(*keys->free.front(), gate->GetCell()); };
        if (keys && !keys->free.empty() && garden.Try(gate->id, layKey)) return true;
    }
    return false;
}

bool UseBigDew(Garden& garden) {
    return UseDew(garden, [&](const EntityDescription& dew) {
        const bool isAboutToMerge = dew.mergeableInto && garden.Count(dew.entityType) >= 5;
        return garden.Asked(GameEvent::tap, dew) || (garden.isThirsty && dew.healSource >= bigDew && !isAboutToMerge);
    });
}

bool UseSmallDew(Garden& garden) {
    const bool isYoungGarden = garden.keepers < 6;
    return garden.isThirsty && (garden.IsTight() || isYoungGarden) && UseDew(garden, [](auto&) { return true; });
}
