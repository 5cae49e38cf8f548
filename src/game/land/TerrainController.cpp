#include "game/land/TerrainController.h"

#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/HealPowerController.h"
#include "game/touch/PickController.h"

namespace Game {

WORLD_CONTROLLER(TerrainController)

void TerrainController::Prepare() {
    untilDisposed += layer->EntityRestoredEvent.Subscribe([this](GameEntity& entity) { UpdateEntity(entity, false); });
    untilDisposed += manager->terrainLayer->UpdateAllEvent.Subscribe([this] {
        for (GameEntity* entity : fieldController->GetEntities()) UpdateEntity(*entity, false);
    });
}

void TerrainController::Activate() {
    BaseGameController::Activate();
    whileActive += manager->terrainLayer->CellUnlockedEvent.Subscribe([this](Cell cell) {
        for (GameEntity* entity : fieldController->GetEntities(cell)) UpdateEntity(*entity, true);
    });
    whileActive += manager->Get<PickController>()->EntityClickEvent.Subscribe(
        [this](GameEntity& entity, bool) { ShowWhatWakes(entity); });
    whileActive += manager->Get<PickController>()->PointClickEvent.Subscribe([this](Vector3 point, bool) {
        ShowHealProgressBar(CellAt(point));
        if (IsLocked(CellAt(point))) LockedCellClickedEvent.Raise(CellAt(point));
    });
}

void TerrainController::ShowWhatWakes(const GameEntity& entity) {
    if (!entity.layerInteraction->LayerChild()) return;
    // What is large sleeps until all its ground is healed.
    Cell dry = entity.GetCell();
    for (const Cell cell : LayerInteractionController::GetArea(entity))
        if (!IsLocked(dry)) dry = cell;
    ShowHealProgressBar(dry);
}

void TerrainController::ShowHealProgressBar(Cell cell) {
    const CellTerrainModel* ground = manager->terrainLayer->GetCell(cell);
    if (!ground) return;
    if (ground->superDry) SuperDryClickedEvent.Raise(cell);
    if (ground->superDry || ground->isDecorative || ground->IsHealed() || fieldController->IsMisted(cell)) return;
    const Entities asleep = fieldController->GetEntities(cell);
    if (!asleep.empty())
        manager->terrainLayer->wanted = LayerInteractionController::GetArea(*asleep.front()).GetCells();
    manager->terrainLayer->ShowBarEvent.Raise(WithAllUnderThing(*ground),
                                              manager->healPowerController->IsDewCalledTo(cell));
}

CellTerrainModel TerrainController::WithAllUnderThing(CellTerrainModel ground) const {
    const Entities asleep = fieldController->GetEntities(ground.position);
    if (asleep.empty()) return ground;
    ground.healSpent = ground.healRequired = 0;
    for (const Cell cell : LayerInteractionController::GetArea(*asleep.front()))
        if (const CellTerrainModel* part = manager->terrainLayer->GetCell(cell)) {
            ground.healSpent += part->healSpent;
            ground.healRequired += part->healRequired;
        }
    return ground;
}

bool TerrainController::IsLocked(Cell cell) const { return manager->terrainLayer->IsLocked(cell); }

void TerrainController::UpdateEntity(GameEntity& entity, bool animate) {
    if (!entity.layerInteraction->LayerChild()) return;
    const FieldArea area = LayerInteractionController::GetAreaInField(entity);
    const auto anyCell = [&](bool (TerrainLayer::*is)(Cell) const) {
        for (const Cell cell : area)
            if ((manager->terrainLayer->*is)(cell)) return true;
        return false;
    };

    const bool locked = entity.Destination() != GameContentLayer::buffer && anyCell(&TerrainLayer::IsLocked);
    const bool dead = locked && anyCell(&TerrainLayer::VisuallySuperDryContent);
    const bool asleep = locked && !dead && anyCell(&TerrainLayer::VisuallyLockContent);
    const Look awake = !locked && animate ? Look::Waking : Look::Awake;
    LookEvent.Raise(entity, dead ? Look::Dead : asleep ? Look::Asleep : awake);
    if (locked) MakeBusy(entity);
    else MakeFree(entity);
}

}  // namespace Game
