#include "tests/player/MergePlans.h"

#include "engine/data/StableSort.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/EntityDescription.h"
#include "game/data/MergeRules.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Player.h"

using namespace Game;

namespace {

// The things of one type, where they will stand after the moves that are planned so far. Sets of them are bits.
class Layout {
public:
    using Set = std::uint64_t;
    static constexpr int mostThings = 64;

    explicit Layout(const Entities& all, const Entities& hidden = {}) : size(all.front()->description.size) {
        for (GameEntity* thing : all) {
            if (count == mostThings) break;
            if (World().gameFieldController->IsEntityLocked(*thing)) locked |= Bit(count);
            else if (std::ranges::count(hidden, thing) == 0) movable |= Bit(count);
            things[count] = thing;
            cells[count++] = thing->layerInteraction->SnapTarget();
        }
    }

    static Set Bit(int thing) { return Set{1} << thing; }

    bool Overlap(Cell a, Cell b) const { return std::abs(a.x - b.x) < size.x && std::abs(a.y - b.y) < size.y; }
    // Side by side or overlapping, but not corner to corner.
    bool Touch(Cell a, Cell b) const {
        const int x = std::abs(a.x - b.x), y = std::abs(a.y - b.y);
        return x <= size.x && y <= size.y && (x < size.x || y < size.y);
    }

    // Those that something put down on this cell would be joined with.
    Set Joined(Cell cell, Set absent = 0) const {
        Set group = 0;
        Cell open[mostThings + 1] = {cell};
        for (int next = 0, end = 1; next < end; ++next)
            for (int thing = 0; thing < count; ++thing)
                if (!((group | absent) & Bit(thing)) && Touch(open[next], cells[thing])) {
                    group |= Bit(thing);
                    open[end++] = cells[thing];
                }
        return group;
    }

    Set On(Cell cell) const {
        Set found = 0;
        for (int thing = 0; thing < count; ++thing)
            if (Overlap(cell, cells[thing])) found |= Bit(thing);
        return found;
    }

    GameEntity* things[mostThings];
    Cell cells[mostThings];
    int count = 0;
    Set movable = 0, locked = 0;
    Vector2Int size;
};

struct Place {
    Cell cell;
    bool isTaken;
};

// Where such a thing can be put down.
std::vector<Place> PlacesFor(const GameEntity& thing, const Cells& cells) {
    const GameFieldContentController& field = *World().gameFieldController;
    std::vector<Place> places;
    for (const Cell cell : cells)
        if (const CellTerrainModel* ground = World().terrainLayer->GetCell(cell);
            ground && !ground->IsLocked() && field.CanLand(thing, cell))
            places.push_back({cell, !field.IsCellEmpty(cell)});
    return places;
}

// The free place beside the root or its group on which the thing adds most to the group without merging at once.
const Place* FindSeat(const Layout& layout, int thing, Cell root, const std::vector<Place>& places, int least) {
    const Layout::Set group = layout.Joined(root, Layout::Bit(thing));
    const Place* best = nullptr;
    int bestWorth = INT_MIN;
    for (const Place& place : places) {
        if (std::abs(place.cell.x - root.x) + std::abs(place.cell.y - root.y) > 3 * layout.size.x) continue;
        if (layout.Overlap(place.cell, root) || layout.On(place.cell)) continue;
        const Layout::Set joined = layout.Joined(place.cell, Layout::Bit(thing));
        if (std::popcount(joined) + 1 >= least || !(layout.Touch(place.cell, root) || joined & group)) continue;
        const int worth = 4 * std::popcount(joined & ~group & ~layout.movable) - 2 * place.isTaken;
        if (worth > std::exchange(bestWorth, std::max(worth, bestWorth))) best = &place;
    }
    return best;
}

// The last move: any thing that makes the group large enough by being put down on the root.
bool Finish(MergePlan& plan, const Layout& layout, const Place& root, int size) {
    int last = -1;
    Layout::Set members = 0;
    for (int thing = 0; thing < layout.count; ++thing) {
        if (!(layout.movable & Layout::Bit(thing)) || layout.cells[thing] == root.cell) continue;
        const Layout::Set group = layout.Joined(root.cell, Layout::Bit(thing)) | Layout::Bit(thing);
        if (std::popcount(group) < size || std::popcount(group) <= std::popcount(members)) continue;
        last = thing;
        members = group;
    }
    if (last < 0) return false;
    plan.moves.push_back({layout.things[last], root.cell});
    plan.pushes += root.isTaken && !layout.On(root.cell);
    for (int thing = 0; thing < layout.count; ++thing) {
        if (!(members & Layout::Bit(thing))) continue;
        plan.members.push_back(layout.things[thing]);
        plan.wakes += (layout.locked & Layout::Bit(thing)) != 0;
        plan.deadWakes += World().terrainLayer->IsSuperDry(layout.cells[thing]);
    }
    return true;
}

std::optional<MergePlan> PlanAt(Layout layout, const Place& root, const std::vector<Place>& places, int size) {
    const int least = layout.things[0]->description.mergeRules->Rules().front().size;
    MergePlan plan;
    while (!Finish(plan, layout, root, size)) {
        const Layout::Set outside = layout.movable & ~layout.Joined(root.cell);
        if (!outside || std::ssize(plan.moves) >= size) return {};
        const int thing = std::countr_zero(outside);
        const Place* seat = FindSeat(layout, thing, root.cell, places, least);
        if (!seat) return {};
        layout.cells[thing] = seat->cell;
        plan.moves.push_back({layout.things[thing], seat->cell});
        plan.pushes += seat->isTaken;
    }
    return plan;
}

std::vector<MergePlan> PlanOn(const Cells& cells, const Layout& layout, int size) {
    std::vector<MergePlan> plans;
    if (layout.count < size || !layout.movable) return plans;
    const std::vector<Place> places = PlacesFor(*layout.things[std::countr_zero(layout.movable)], cells);
    for (const Place& root : places) {
        const auto touchesRoot = [&](Cell cell) { return layout.Touch(cell, root.cell); };
        if (std::none_of(layout.cells, layout.cells + layout.count, touchesRoot)) continue;
        if (std::optional<MergePlan> plan = PlanAt(layout, root, places, size)) plans.push_back(std::move(*plan));
    }
    return plans;
}

}  // namespace

bool MergePlan::CarryOut(Player& player, std::optional<double> pause) const {
    for (const auto& [thing, to] : moves) {
        if (!thing || thing->destroyed || !player.Drag(*thing, to)) return false;
        if (pause) player.Wait(*pause);
        else player.WaitForTheBoard();
    }
    return true;
}

std::vector<MergePlan> PlanMerges(const Entities& things, int size) {
    Cells cells;
    for (const auto [cell, model] : World().terrainLayer->GetAllCells()) cells.push_back(cell);
    return PlanOn(cells, Layout(things), size);
}

std::vector<MergePlan> PlanMergesNear(Entities things, int size, Cell middle, const Entities& hidden) {
    constexpr std::size_t mostThings = 20;
    const int reach = 2 + things.front()->description.size.x;
    StableSortBy(things,
                 [&](const GameEntity* thing) { return glm::distance(Vector2(thing->GetCell()), Vector2(middle)); });
    things.resize(std::min(things.size(), mostThings));
    Cells cells;
    for (int x = -reach; x <= reach; ++x)
        for (int y = -reach; y <= reach; ++y) cells.push_back(middle + Cell{x, y, 0});
    return PlanOn(cells, Layout(things, hidden), size);
}

int GroupSizeAt(const GameEntity& thing, Cell cell) {
    const Entities all = World().contentLayer->GetEntities(thing.Type());
    const auto own = std::ranges::find(all, &thing) - all.begin();
    return 1 + std::popcount(Layout(all).Joined(cell, own < Layout::mostThings ? Layout::Bit(own) : 0));
}
