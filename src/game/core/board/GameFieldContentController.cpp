#include "game/core/board/GameFieldContentController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "engine/core/ComponentClass.h"
#include "engine/data/StableSort.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/MistLayer.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/components/LandComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityDescription.h"
#include "game/data/StageUtils.h"

using namespace App;

namespace Game {
namespace {

// Whether something small would be hidden there by what stands or hangs before it.
bool IsHidden(Cell place, const Entities& others) {
    const Vector2 ground = IsometricWorld::current->GridToGlobal(Vector3(place));
    constexpr Vector2 toItsMiddle{0, 0.15f};
    return std::ranges::any_of(others, [&](const GameEntity* each) {
        const bool isBefore = !each->IsOnGround() || each->WorldPosition().y < ground.y;
        return isBefore && each->view->GetBounds().Contains(ground + toItsMiddle);
    });
}

bool IsWorkedOn(const IJobTarget* work) { return work && work->WorkersCount() > 0; }

}  // namespace

COMPONENT(GameFieldContentController)
WORLD_CONTROLLER(GameFieldContentController, gameFieldController)

void GameFieldContentController::Prepare() {
    ContentLayerController::Prepare();
    locks.AddDependencies(manager->LocksAgainst(EntityUse::Wake));

    const auto cellChanged = [this](Cell cell) { OnCellChanged(cell); };
    untilDisposed += manager->terrainLayer->UpdateAllEvent.Subscribe([this] { OnTerrainReplaced(); });
    untilDisposed += manager->terrainLayer->CellUnlockedEvent.Subscribe(cellChanged);
    untilDisposed += manager->mistLayer->OnCellUpdate.Subscribe([this](Cell cell) {
        lands.Clear();
        OnCellChanged(cell);
    });
    untilDisposed += manager->Get<LayerInteractionController>()->SnapTargetChangedEvent.Subscribe(
        [this](GameEntity& entity) { Remap(entity); });
    untilDisposed +=
        locks.OnUnlocked.Subscribe([this](GameEntity& entity, auto&) { EntityUnlockedEvent.Raise(entity); });
}

bool GameFieldContentController::HasCell(Cell cell) const { return manager->terrainLayer->HasCell(cell); }
bool GameFieldContentController::IsMisted(Cell cell) const { return manager->mistLayer->IsMisted(cell); }
bool GameFieldContentController::IsCellDry(Cell cell) const { return manager->terrainLayer->IsLocked(cell); }

bool GameFieldContentController::IsCellForDew(Cell cell) const {
    const CellTerrainModel* ground = manager->terrainLayer->GetCell(cell);
    return ground && !ground->isDecorative && !ground->superDry;
}

bool GameFieldContentController::CellCanBeCleared(Cell cell) const {
    return std::ranges::none_of(GetEntities(cell), [this](GameEntity* entity) { return IsEntityLocked(*entity); });
}

bool GameFieldContentController::HoldsItsPlace(const GameEntity& entity) const {
    return entity.description.immovable || IsWorkedOn(entity.Get<Harvestable>()) ||
           IsWorkedOn(entity.Get<Constructable>()) || !manager->Allows(EntityUse::Push, entity);
}

// With its like it may merge, and a key opens its gate.
bool GameFieldContentController::CanLand(const GameEntity& entity, Cell root) const {
    const auto staysInItsWay = [&](const GameEntity* other) {
        const Gate* gate = other->Get<Gate>();
        return other != &entity && other->Type() != entity.Type() && HoldsItsPlace(*other) &&
               !(gate && gate->keyEntityType == entity.Type());
    };
    for (const Cell cell : LayerInteractionController::GetArea(root, entity))
        if (!IsCellOpen(cell) || std::ranges::any_of(GetEntities(cell), staysInItsWay)) return false;
    return true;
}

int GameFieldContentController::LandOf(Cell cell) const {
    int number = 0;
    if (lands.IsEmpty())
        for (const auto [start, ground] : manager->terrainLayer->GetAllCells()) NumberLand(start, ++number);
    const int* land = lands.Find(cell);
    return land ? *land : 0;
}

void GameFieldContentController::NumberLand(Cell from, int number) const {
    Cells reached{from};
    for (std::size_t next = 0; next < reached.size(); ++next) {
        const Cell cell = reached[next];
        if (!HasCell(cell) || IsMisted(cell) || lands.Contains(cell)) continue;
        lands[cell] = number;
        for (const Cell way : {Cell(1, 0, 0), Cell(-1, 0, 0), Cell(0, 1, 0), Cell(0, -1, 0)})
            reached.push_back(cell + way);
    }
}

std::function<Distance(Cell)> GameFieldContentController::RankForLanding(Cell from) const {
    // As squared distances: a little more than three cells, and more than any board has.
    constexpr int nearby = 10, outOfSight = 1 << 24, elsewhere = 1 << 25;
    constexpr float hud = 0.12f;
    Entities hiding;
    if (StageUtils::CurrentCamera())
        hiding = layer->GetEntities([this](const GameEntity& each) {
            return (Filter(each) || each.description.rain) && each.view && each.view->Visible();
        });
    const bool isSeen = CameraController::Sees(from);
    const float edge = CameraController::Sees(from, hud) ? hud : 0;
    return [=, this, hiding = std::move(hiding), land = LandOf(from)](Cell cell) {
        Distance distance = DistanceTo(cell, from);
        if (distance.squared < nearby && IsHidden(cell, hiding)) distance.squared += nearby;
        if (isSeen && !CameraController::Sees(cell, edge)) distance.squared += outOfSight;
        if (land > 0 && LandOf(cell) != land) distance.squared += elsewhere;
        return distance;
    };
}

void GameFieldContentController::SortForLanding(Cells& cells, Cell from) const {
    StableSortBy(cells, RankForLanding(from));
}

int GameFieldContentController::GetEntitiesCount(EntityChainId chain) const {
    const auto counts = [this](GameEntity* entity) { return Filter(*entity) && !IsEntityLocked(*entity); };
    return static_cast<int>(std::ranges::count_if(layer->GetEntities(chain), counts));
}

std::optional<Cell> GameFieldContentController::FindPlaceFor(EntityType type, Cell around) const {
    return FindPlaceFor(LayerInteractionController::GetArea(type), around);
}

std::optional<Cell> GameFieldContentController::FindPlaceInEmptyCells(EntityType type,
                                                                      CandidateCells& candidates) const {
    return FindPlaceInEmptyCells(LayerInteractionController::GetArea(type), candidates);
}

void GameFieldContentController::DispatchNoPlace(GameEntity& requiredBy) {
    if (CameraController::Sees(requiredBy.GetCell())) lastNoPlace = {clocks.real, CellsEmptied()};
    PVAnalyticsEvent(AEvent::noEnoughEmptyCells, {{"item", requiredBy}}).Send();
    NoPlaceEvent.Raise(requiredBy);
}

void GameFieldContentController::DispatchNoPlaceWithDelay(GameEntity& requiredBy) {
    constexpr double quietSeconds = 30;
    const auto& last = lastNoPlace;
    if (last && (clocks.real - last->moment < quietSeconds || last->cellsEmptied == CellsEmptied())) return;
    if (CameraController::Sees(requiredBy.GetCell())) DispatchNoPlace(requiredBy);
}

bool GameFieldContentController::Filter(const GameEntity& entity) const {
    return entity.layerInteraction->LayerChild();
}

FieldArea GameFieldContentController::GetAreaInLayer(const GameEntity& entity) const {
    return LayerInteractionController::GetAreaInField(entity);
}

void GameFieldContentController::OnAreaFreed(GameEntity& entity, const FieldArea& area) {
    for (const Cell cell : area) UpdateCell(cell);
    for (EntityPositionObserver* observer : std::vector(positionObservers))
        if (observer->observeTypes.Contains(entity.Type())) observer->OnEntityPositionChangeFrom.Raise(entity, area);
    ReportIfFull();
}

void GameFieldContentController::OnAreaTaken(GameEntity& entity, const FieldArea& area) {
    for (const Cell cell : area) UpdateCell(cell);
    for (EntityPositionObserver* observer : std::vector(positionObservers))
        if (observer->observeTypes.Contains(entity.Type())) observer->OnEntityPositionChangeTo.Raise(entity, area);
    ReportIfFull();
}

void GameFieldContentController::OnTerrainReplaced() {
    lands.Clear();
    ForgetCells();
    for (auto [cell, model] : manager->terrainLayer->GetAllCells()) UpdateCell(cell);
    ReportIfFull();
}

void GameFieldContentController::OnCellChanged(Cell cell) {
    UpdateCell(cell);
    ReportIfFull();
}

void GameFieldContentController::ReportIfFull() const {
    if (!HasEmptyCells()) PVAnalyticsEvent(AEvent::noEmptyCellsLeft).Send();
}

}  // namespace Game
