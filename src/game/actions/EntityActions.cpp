// The game actions that count what happens to entities and cells.
#include <algorithm>

#include "game/actions/GameEventHandler.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/MergeRules.h"
#include "game/keepers/projectiles/AlarmClocks.h"
#include "game/land/HealItemController.h"
#include "game/land/goods/RainController.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/storage/EmptyStorageDestroyerController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/merge/MergeController.h"
#include "game/touch/SelectionController.h"

namespace Game {
namespace {

using Handler = GameEventHandler;

void CountEntitiesOf(Handler& handler, Event<GameEntity&>& event) {
    handler.On(event, [&handler](const GameEntity& entity) { handler.CountIfMatches(entity); });
}

// ---- What is on the board ----

// What an entity adds to collect and to compareCount. One that mist or dry ground holds is not the player's yet.
int WeightOf(const Handler& handler, const GameEntity& entity) {
    const int weight = handler.entities.CheckEntity(entity) - handler.subtracted.CheckEntity(entity);
    return weight == 0 || handler.World().gameFieldController->IsEntityLocked(entity) ? 0 : weight;
}

void FollowStock(Handler& handler) {
    const auto add = [&handler](const GameEntity& entity) { handler.Increment(WeightOf(handler, entity)); };
    const auto take = [&handler](const GameEntity& entity) { handler.Increment(-WeightOf(handler, entity)); };
    handler.On(handler.World().contentLayer->EntityCreatedLateEvent, add);
    handler.On(handler.World().contentLayer->EntityRemovedEvent, take);
    handler.On(handler.World().gameFieldController->EntityUnlockedEvent, add);
}

void CountStock(Handler& handler) {
    for (const GameEntity* entity : handler.World().contentLayer->GetEntities())
        handler.Increment(WeightOf(handler, *entity));
}

// In one amount, for a part of the sum could reach the target although the whole does not.
void CompareStock(Handler& handler) {
    int sum = 0;
    for (const GameEntity* entity : handler.World().contentLayer->GetEntities()) sum += WeightOf(handler, *entity);
    handler.Increment(sum);
}

void FollowCreations(Handler& handler) { CountEntitiesOf(handler, handler.World().contentLayer->EntityCreatedEvent); }

void CheckFullBoard(Handler& handler) { handler.CountIf(handler.World().gameFieldController->HasNoEmptyCells(true)); }

void FollowFullBoard(Handler& handler) {
    handler.On(handler.World().contentLayer->EntityCreatedEvent, [&handler](auto&) { CheckFullBoard(handler); });
}

// ---- Merges ----

template <int MergeSplit::* merges>
void FollowMerges(Handler& handler) {
    handler.On(handler.World().mergeController->MergeEvent, [&handler](const MergeResultInfo& merge) {
        if (!handler.entities.CheckEntity(merge.fromEntityDescription)) return;
        handler.lastHandledPosition = merge.root;
        handler.Increment(merge.fromEntityDescription.mergeRules->CheckCombination(merge.usedCount).*merges);
    });
}

void FollowMergeDrops(Handler& handler) {
    handler.On(handler.World().mergeController->MergeSpawnEvent, [&handler](const MergeSpawnResult& spawn) {
        for (const GameEntity* drop : spawn.fullDrop) handler.CountIfMatches(*drop);
    });
}

// ---- Taps and storages ----

void FollowTaps(Handler& handler) {
    const GameManager& world = handler.World();
    handler.On(world.Get<HealItemController>()->ItemTapEvent,
               [&handler](const HealSource& item) { handler.CountIfMatches(*item.entity); });
    handler.On(world.Get<ExtractionController>()->PackOutEvent,
               [&handler](const GameEntity& entity, ExtractionCause cause) {
                   if (cause != ExtractionCause::userHarvest) return;
                   handler.lastHandledPosition = entity.GetCell();
                   handler.CountIfMatches(entity);
               });
    CountEntitiesOf(handler, world.Get<CurrencyController>()->TapEvent);
    CountEntitiesOf(handler, world.Get<RainController>()->RainAppliedEvent);
    handler.On(world.Get<RainController>()->ShowerEvent,
               [&handler](const GameEntity& cloud, auto&) { handler.CountIfMatches(cloud); });
    CountEntitiesOf(handler, world.Get<AlarmClockController>()->TapEvent);
}

void FollowRareSelections(Handler& handler) {
    handler.On(handler.World().selectionController->OnItemSelected, [&handler](const Selectable& item) {
        handler.CountIf(item.entity->description.wikiEntityConfig.rarity >= EntityRarity::Epic);
    });
}

void FollowExtractions(Handler& handler) {
    handler.On(handler.World().Get<ExtractionController>()->ExtractionEvent,
               [&handler](const GameEntity& entity, auto, auto) { handler.CountIfMatches(entity); });
}

void FollowEmptied(Handler& handler) {
    CountEntitiesOf(handler, handler.World().Get<EmptyStorageDestroyerController>()->DestroyEvent);
}

// ---- Healing ----

void FollowHealing(Handler& handler) {
    handler.On(handler.World().terrainLayer->CellUnlockedEvent, [&handler](Cell cell) {
        handler.CountIf(handler.cells.empty() || std::ranges::count(handler.cells, cell) > 0);
    });
}

void CountHealed(Handler& handler) {
    const TerrainLayer& terrain = *handler.World().terrainLayer;
    if (handler.cells.empty()) handler.Increment(terrain.HealedCellsCount());
    for (const Cell cell : handler.cells) handler.CountIf(!terrain.IsLocked(cell));
}

const GameActionSources sources{
    {GameEvent::collect, FollowStock, CountStock},
    {GameEvent::compareCount, FollowStock, CompareStock},
    {GameEvent::create, FollowCreations},
    {GameEvent::get, FollowCreations},
    {GameEvent::no_empty_cells, FollowFullBoard, CheckFullBoard},
    {GameEvent::merge, FollowMerges<&MergeSplit::count>},
    {GameEvent::merge3only, FollowMerges<&MergeSplit::threes>},
    {GameEvent::merge5, FollowMerges<&MergeSplit::fives>},
    {GameEvent::merge_spawn, FollowMergeDrops},
    {GameEvent::tap, FollowTaps},
    {GameEvent::rare_object_tap, FollowRareSelections},
    {GameEvent::storage_extract, FollowExtractions},
    {GameEvent::storage_exhausted, FollowEmptied},
    {GameEvent::heal, FollowHealing},
    {GameEvent::got_healed, FollowHealing, CountHealed},
};

}  // namespace
}  // namespace Game
