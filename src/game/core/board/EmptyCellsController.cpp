#include "game/core/board/EmptyCellsController.h"

#include "framework/utils/RandomUtility.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/EntityDescription.h"

namespace Game {

void EmptyCellsController::ForgetCells() {
    statuses.Clear();
    emptyCells.clear();
    unlockedCount = dryCount = thirstyCount = 0;
}

void EmptyCellsController::UpdateCell(Cell cell) {
    if (!field.HasCell(cell)) return;
    Status& status = statuses[cell];
    const bool misted = field.IsMisted(cell), dry = !misted && field.IsCellDry(cell);
    const bool thirsty = dry && field.IsCellForDew(cell);
    dryCount += dry - std::exchange(status.dry, dry);
    thirstyCount += thirsty - std::exchange(status.thirsty, thirsty);
    const bool unlocked = !misted && !dry;
    const auto isFixed = [](const GameEntity* each) { return each->description.immovable; };
    if (unlocked && std::ranges::none_of(field.In(cell), isFixed) && !std::exchange(status.everUnlocked, true))
        ++unlockedCount;
    SetEmpty(cell, status, unlocked && field.IsCellEmpty(cell));
}

void EmptyCellsController::SetEmpty(Cell cell, Status& status, bool empty) {
    if (empty == (status.emptyAt >= 0)) return;
    if (empty) {
        ++cellsEmptied;
        status.emptyAt = EmptyCellCount();
        emptyCells.push_back(cell);
        return;
    }
    statuses[emptyCells.back()].emptyAt = status.emptyAt;
    emptyCells[std::exchange(status.emptyAt, -1)] = emptyCells.back();
    emptyCells.pop_back();
}

Cells EmptyCellsController::DryCells() const {
    Cells cells;
    for (auto [cell, status] : statuses)
        if (status.dry) cells.push_back(cell);
    return cells;
}

CandidateCells EmptyCellsController::GetSortedEmptyCells(Cell from) const {
    CandidateCells candidates{emptyCells};
    field.SortForLanding(candidates.cells, from);
    return candidates;
}

CandidateCells EmptyCellsController::GetSortedEmptyAndNotBusyCells(Cell from) const {
    CandidateCells candidates = GetSortedEmptyCells(from);
    for (const auto& [responsible, cell] : reservations) std::erase(candidates.cells, cell);
    return candidates;
}

std::optional<Cell> EmptyCellsController::TryGetRandomEmptyCell() const {
    if (emptyCells.empty()) return std::nullopt;
    return emptyCells[Orvalib::RandomUtility::Range(0, EmptyCellCount())];
}

// The distance alone rules most cells out, for all else only adds to it.
std::optional<Cell> EmptyCellsController::FindPlaceFor(FieldArea area, Cell around) const {
    const auto rankOf = field.RankForLanding(around);
    std::optional<Cell> best;
    Distance least{std::numeric_limits<int>::max()};
    for (const Cell cell : emptyCells) {
        area.root = cell;
        if (DistanceTo(cell, around) > least || !EmptyCellHasEmptyAreaAround(area)) continue;
        if (const Distance rank = rankOf(cell); rank < least) best = cell, least = rank;
    }
    return best;
}

std::optional<Cell> EmptyCellsController::FindPlaceInEmptyCells(FieldArea area, CandidateCells& candidates) const {
    if (EmptyCellsLeft(true) < area.Size()) return std::nullopt;
    for (const Cell cell : candidates.cells) {
        area.root = cell;
        if (FitIn(area, candidates)) return cell;
    }
    return std::nullopt;
}

bool EmptyCellsController::FindEmptyCellsForArea(FieldArea area, CandidateCells& candidates) const {
    if (EmptyCellsLeft(true) < area.Size()) return false;
    std::erase_if(candidates.cells,
                  [&](Cell cell) { return !EmptyCellHasEmptyAreaAround({cell, area.width, area.height}); });
    return !candidates.cells.empty();
}

bool EmptyCellsController::EmptyCellHasEmptyAreaAround(const FieldArea& area) const {
    for (const Cell cell : area)
        if (const Status* status = statuses.Find(cell); !status || status->emptyAt < 0) return false;
    return area.Size() > 0;
}

bool EmptyCellsController::FitIn(const FieldArea& area, CandidateCells& candidates) const {
    const auto covered = [&area](Cell cell) { return area.Contains(cell); };
    if (!EmptyCellHasEmptyAreaAround(area) || std::ranges::any_of(candidates.given, covered)) return false;
    for (const Cell cell : area) candidates.given.push_back(cell);
    std::erase_if(candidates.cells, covered);
    return true;
}

void EmptyCellsController::SetBusyCell(Owner responsible, Cell cell) {
    SetFreeCell(responsible, cell);
    reservations.emplace_back(responsible, cell);
}

void EmptyCellsController::SetFreeCell(Owner responsible, Cell cell) {
    std::erase(reservations, std::pair(responsible, cell));
}

void EmptyCellsController::SetFreeCells(Owner responsible) {
    std::erase_if(reservations, [responsible](const auto& reservation) { return reservation.first == responsible; });
}

Cells EmptyCellsController::GetBusyCells() const {
    Cells cells;
    for (const auto& [responsible, cell] : reservations)
        if (std::ranges::find(cells, cell) == cells.end()) cells.push_back(cell);
    return cells;
}

}  // namespace Game
