#include "game/keepers/jobs/CarrierController.h"

#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "game/camera/FarLanding.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/GameTools.h"
#include "game/data/TextHash.h"
#include "game/keepers/WingsController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {
namespace {

constexpr float pickUpTime = 1.7f;         // seconds, as long as the clip in which a keeper shows its goods
constexpr float pauseAfterLosingCell = 2;  // seconds

bool CarriesSingle(const Carrier& carrier) { return carrier.storage->FirstPackPreview().size() < 2; }

}  // namespace

WORLD_CONTROLLER(CarrierController)

void CarrierController::Prepare() {
    dependencies.AddDependencies(manager->LocksAgainst(EntityUse::Carry));
    untilDisposed += manager->harvestController->TaskEndEvent.Subscribe([this](const HarvestTask& task) {
        if (Carrier* carrier = GetItem(*task.worker)) carrier->isAwaited = carrier->owesAnswer = task.CalledByUser();
    });
}

void CarrierController::Activate() {
    GameSystem::Activate();
    whileActive += dependencies.OnLocked.Subscribe([this](GameEntity& keeper, IEntityLock&) { StopTask(keeper); });
}

void CarrierController::Dispose() {
    GameSystem::Dispose();
    routines.Clear();
    removals.Clear();
}

void CarrierController::OnItemAdded(Carrier& carrier) {
    GameEntity& keeper = *carrier.entity;
    carrier.storage = &manager->storehouseController->GetSource(keeper, TextHash(keeper.description.carrierStorage));
    removals[&keeper] = keeper.BeforeRemoveEvent.Subscribe([this](GameEntity& leaving) { StopTask(leaving); });
}

void CarrierController::OnItemRemoved(Carrier& carrier) { removals.Remove(carrier.entity); }

void CarrierController::OnWorldUpdate() {
    ForEach([this](Carrier& carrier) {
        GameEntity& keeper = *carrier.entity;
        if (carrier.storage->IsEmpty() || IsEntityBusy(keeper)) return;
        if (dependencies.IsLocked(keeper)) return StopTask(keeper);
        MakeBusy(keeper);
        const RoutineRef routine = StartRoutine(Carry(&carrier));
        if (routine) routines[&keeper] = routine;
    });
}

void CarrierController::StopTask(GameEntity& keeper) {
    const Carrier* carrier = GetItem(keeper);
    if (!carrier) return;
    if (const RoutineRef* routine = routines.Find(&keeper)) StopRoutine(*routine);
    routines.Remove(&keeper);
    fieldController->SetFreeCells(&keeper);
    while (!carrier->storage->IsEmpty()) {
        const std::optional<Cell> cell = CarriesSingle(*carrier) ? FindDropCell(*carrier, false) : std::nullopt;
        Drop(*carrier, cell ? Vector3(*cell) : keeper.Position(), !cell);
    }
    MakeFree(keeper);
}

Routine CarrierController::Carry(Carrier* carrier) {
    GameEntity& keeper = *carrier->entity;
    PickUpEvent.Raise(keeper);
    co_await GameSeconds(pickUpTime);
    while (!carrier->storage->IsEmpty()) co_await (CarriesSingle(*carrier) ? DropOnField(carrier) : DropInOrb(carrier));
    StopTask(keeper);
}

// One attempt: without room, or when the cell is taken meanwhile, it only waits.
Routine CarrierController::DropOnField(Carrier* carrier) {
    GameEntity& keeper = *carrier->entity;
    const std::optional<Cell> cell = FindDropCell(*carrier, true);
    if (!cell) {
        if (std::exchange(carrier->owesAnswer, false)) fieldController->DispatchNoPlace(keeper);
        else fieldController->DispatchNoPlaceWithDelay(keeper);
        co_await GameSeconds(App::AppManager::configManager->appConfig.dragonWaitForDropAvailable.GetRandomValue());
        co_return;
    }

    const Cell from = keeper.GetCell();
    fieldController->SetBusyCell(&keeper, *cell);
    co_await EntityYield::Move(&keeper, *cell, manager->Get<WingsController>()->GetBaseSpeed(keeper), true);
    fieldController->SetFreeCells(&keeper);
    if (!fieldController->IsCellEmpty(*cell)) {
        co_await GameSeconds(pauseAfterLosingCell);
        co_return;
    }
    const Entities dropped = Drop(*carrier, *cell, false);
    if (carrier->isAwaited) FarLanding::Notice(from, dropped);
}

Routine CarrierController::DropInOrb(Carrier* carrier) {
    GameEntity& keeper = *carrier->entity;
    const Vector3 point = GameTools::RandomPositionAround(keeper.Position(), 1, 1);
    co_await EntityYield::Move(&keeper, point, manager->Get<WingsController>()->GetBaseSpeed(keeper), true);
    Drop(*carrier, point, true);
    co_await GameYield::Next();
}

Entities CarrierController::Drop(const Carrier& carrier, Vector3 position, bool inOrb) {
    std::optional<EntityPack> pack = carrier.storage->TryExtract();
    if (!pack) return {};
    const EntityCreator creator{.position = position, .useOrbForLefts = true};
    const SpawnResult spawned = inOrb ? creator.SpawnOrb(*pack) : creator.Spawn(std::move(*pack));
    if (carrier.entity->view) carrier.entity->view->LookMoreAtCamera();
    DropEvent.Raise(*carrier.entity, position, spawned.result);
    return spawned.result;
}

std::optional<Cell> CarrierController::FindSimilar(EntityType type) const {
    for (const GameEntity* entity : layer->GetEntities(type))
        if (!fieldController->IsEntityLocked(*entity) && !manager->storehouseController->IsEntityBusy(*entity))
            return entity->GetCell();
    return std::nullopt;
}

// The first place that no other keeper is heading for.
std::optional<Cell> CarrierController::FindDropCell(const Carrier& carrier, bool findSimilar) {
    const EntityType type = carrier.storage->GetPreviewType();
    // What has no size, such as "Empty", is put down on a cell all the same.
    FieldArea area = LayerInteractionController::GetArea(type);
    if (area.Size() == 0) area = {{}, 1, 1};
    std::optional<Cell> around = std::exchange(dropCell, {});
    if (!around && findSimilar) around = FindSimilar(type);
    CandidateCells cells = fieldController->GetSortedEmptyAndNotBusyCells(around.value_or(carrier.entity->GetCell()));
    return fieldController->FindPlaceInEmptyCells(area, cells);
}

}  // namespace Game
