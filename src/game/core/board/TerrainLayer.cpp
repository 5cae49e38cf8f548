#include "game/core/board/TerrainLayer.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"

namespace Game {
namespace {

// The ring around the start on which an offset lies, and how far along that ring.
std::pair<int, int> PlaceInSpiral(Cell offset) {
    const int x = offset.x, y = offset.y, ring = std::max(std::abs(x), std::abs(y));
    if (y == -ring) return {ring, 6 * ring + x};
    if (x == ring) return {ring, y};
    if (y == ring) return {ring, 2 * ring - x};
    return {ring, 4 * ring - y};
}

}  // namespace

void TerrainLayer::SetState(const TerrainState& state) {
    StopRoutines();
    unlocking.Clear();
    cells.Clear();
    bounds = {};
    for (const CellTerrainModel& model : state.models) {
        cells[model.position] = model;
        bounds = {glm::min(bounds.min, Vector2(model.position)), glm::max(bounds.max, Vector2(model.position))};
    }
    for (const Cell cell : state.unlocking)
        if (const CellTerrainModel* model = GetCell(cell); model && !model->IsLocked())
            unlocking[cell] = StartRoutine(UnlockAfterLoad(cell));
    spareHeal = state.spareHeal;
    formerGround = state.formerGround;
    wanted = state.wanted;
    dryCells = CellsCount() - HealedCellsCount();
    UpdateAllEvent.Raise();
}

TerrainState TerrainLayer::GetState() const {
    TerrainState state{.spareHeal = spareHeal, .formerGround = formerGround, .wanted = wanted};
    state.models.reserve(cells.Count());
    for (auto [cell, model] : cells) state.models.push_back(model);
    for (auto [cell, routine] : unlocking)
        if (const CellTerrainModel* model = GetCell(cell); model && model->IsHealed()) state.unlocking.push_back(cell);
    for (const CellTerrainModel& cell : formerGround)
        if (cell.IsHealed()) state.knownElsewhere.push_back(cell.position);
    return state;
}

Cells TerrainLayer::CellsEnumerator(Cell start) const {
    return CellsEnumerator(start, CellsCount(), [](const CellTerrainModel&) { return true; });
}

Cells TerrainLayer::CellsEnumerator(Cell start, int limit,
                                    const std::function<bool(const CellTerrainModel&)>& wanted) const {
    Cells found;
    for (const auto [cell, model] : cells)
        if (wanted(model)) found.push_back(cell);
    const auto end = found.begin() + std::clamp<std::ptrdiff_t>(limit, 0, std::ssize(found));
    std::ranges::partial_sort(found, end, {}, [start](Cell cell) { return PlaceInSpiral(cell - start); });
    found.erase(end, found.end());
    return found;
}

int TerrainLayer::HealedCellsCount() const {
    int healed = 0;
    for (auto [cell, model] : cells) healed += model.IsHealed() && !IsUnlocking(cell);
    return healed;
}

bool TerrainLayer::IsLocked(Cell cell) const {
    const CellTerrainModel* model = GetCell(cell);
    return !model || model->IsLocked() || IsUnlocking(cell);
}

bool TerrainLayer::IsSuperDry(Cell cell) const {
    const CellTerrainModel* model = GetCell(cell);
    return !model || model->superDry || IsUnlocking(cell);
}

bool TerrainLayer::IsUsableGround(Cell cell) const {
    const CellTerrainModel* model = GetCell(cell);
    return model && !model->isDecorative;
}

int TerrainLayer::SpendHeal(Cell cell, int amount) {
    CellTerrainModel* model = cells.Find(cell);
    const int spent = model ? std::min(amount, model->HealLeft()) : 0;
    if (spent < 1) return amount;

    const int before = std::exchange(model->healSpent, model->healSpent + spent);
    StopUnlocking(cell);
    unlocking[cell] = StartRoutine(AwaitBar(cell));
    HealSpentEvent.Raise(*model, before);
    ReportHealing(*model, spent);
    return amount - spent;
}

Routine TerrainLayer::AwaitBar(Cell cell) {
    co_await NextFrame();
    co_await GameYield::WaitFor([this, cell] { return !IsBarFillingEvent.Invoke(cell, true); });
    unlocking.Remove(cell);
    if (const CellTerrainModel* model = GetCell(cell); model && model->IsHealed()) Unlock(cell);
}

// A moment later, when the player sees the world and everything in it listens.
Routine TerrainLayer::UnlockAfterLoad(Cell cell) {
    co_await GameYield::WaitFor(0.5f);
    unlocking.Remove(cell);
    Unlock(cell);
}

void TerrainLayer::ForceHeal(Cell cell) {
    CellTerrainModel* model = cells.Find(cell);
    if (!model || (model->IsHealed() && !IsUnlocking(cell))) return;
    if (!model->IsHealed()) {
        model->healSpent = model->healRequired;
        model->wasSuperDry |= std::exchange(model->superDry, false);
        ReportHealing(*model, 0);
    }
    StopUnlocking(cell);
    Unlock(cell);
}

void TerrainLayer::ForceHeal(const Cells& area) {
    for (const Cell cell : area) ForceHeal(cell);
}

void TerrainLayer::ReportHealing(const CellTerrainModel& model, int spent) const {
    const Entities standing = Object().GetInParents<GameManager>()->gameFieldController->GetEntities(model.position);
    const Orvalib::AnalyticsValue item = standing.empty() ? Orvalib::AnalyticsValue() : standing.front()->Type();
    App::PVAnalyticsEvent(App::AEvent::healing, {{"cell", model.position},
                                                 {"spent", spent},
                                                 {"healed", model.IsHealed()},
                                                 {"left", model.HealLeft()},
                                                 {"force", spent == 0},
                                                 {"item", item}})
        .Send();
}

void TerrainLayer::StopUnlocking(Cell cell) {
    if (const RoutineRef* routine = unlocking.Find(cell)) StopRoutine(*routine);
    unlocking.Remove(cell);
}

void TerrainLayer::Unlock(Cell cell) {
    const bool wasLast = --dryCells == 0;
    CellUnlockedEvent.Raise(cell);
    if (wasLast) AllHealedEvent.Raise();
    StartRoutine(RedrawNextFrame(cell));
}

// The burst of light that hides the change needs a frame to appear.
Routine TerrainLayer::RedrawNextFrame(Cell cell) {
    co_await NextFrame();
    UpdateCellTileEvent.Raise(cell);
}

void TerrainLayer::UpdateCell(const CellTerrainModel& model) {
    cells[model.position] = model;
    UpdateCellTileEvent.Raise(model.position);
}

void TerrainLayer::ClearCell(Cell cell) {
    cells.Remove(cell);
    ClearCellTileEvent.Raise(cell);
}

}  // namespace Game
