#include "game/views/marks/MergeMoves.h"

#include <algorithm>
#include <ranges>

#include "engine/data/StableSort.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/merge/MergeController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"

namespace Game {
namespace {

constexpr int smallestMerge = 3, fullMerge = 5;

const GameFieldContentController& Field() { return *GameManager::current->gameFieldController; }
const Cells& Sides() { return GameManager::current->mergeController->NeighbourRules; }

float WayBetween(Cell one, Cell other) { return glm::distance(Vector2(one), Vector2(other)); }
float WayBetween(auto* one, auto* other) { return WayBetween(one->GetCell(), other->GetCell()); }

// Of two things of one size.
bool LieSideBySide(const GameEntity* one, const GameEntity* other) {
    const Vector2Int way = glm::abs(Vector2Int(one->GetCell() - other->GetCell())), size = one->layerInteraction->size;
    return way.x <= size.x && way.y <= size.y && way != size;
}

// ---- Three ----

// What is dropped on its like pushes that aside, and both lie side by side. Without room there they would only change
// places: then something else has to make way.
Cell WhereToMeet(const GameEntity& thing, const GameEntity& goal) {
    const auto wayTo = [&](Cell cell) { return WayBetween(thing.GetCell(), cell); };
    Cell best = goal.GetCell();
    for (const Cell side : Sides()) {
        const Cell beside = goal.GetCell() + side;
        const bool holdsLike = std::ranges::count(Field().In(beside), goal.Type(), &GameEntity::Type) > 0;
        if (holdsLike || Field().IsCellEmptyAndUnlocked(beside)) return goal.GetCell();
        if (Field().CanLand(thing, beside) && (best == goal.GetCell() || wayTo(beside) < wayTo(best))) best = beside;
    }
    return best;
}

// More than 4 world units take long to follow, and the goal is seen anyway. But who follows the hand lets go where it
// ends, so that must be a free cell: in a full garden, what is put down on another thing may go back.
MergeMove MoveToMeet(GameEntity& thing, const GameEntity& goal) {
    const Vector2 aside(WhereToMeet(thing, goal) - goal.GetCell());
    const Vector2 way = goal.view->GetBounds().Center() + IsometricWorld::current->OffsetGridToGlobal(aside) -
                        thing.view->GetBounds().Center();
    for (float length = 4; length < glm::length(way); length += 0.5f) {
        const Vector2 part = way * length / glm::length(way);
        const Cell end = CellAt(thing.Position() + Vector3(IsometricWorld::current->OffsetGlobalToGrid(part), 0));
        if (Field().IsCellEmpty(end) && Field().CanLand(thing, end)) return {&thing, part};
    }
    return {&thing, way};
}

// The loneliest goes to its nearest like, rather to one that does not lie beside it already, and rather to one that
// stays there, locked or in company: on a way of several hands it would turn back to the one that it has left. While it
// is out of reach, no other leaves its company for it, or the next hand would bring that back.
MergeMove MoveToMergeThree(const Entities& things) {
    Entities inReach = things;
    std::erase_if(inReach, [](const GameEntity* thing) { return !InputTools::IsInReach(*thing); });
    const Entities& wanted = std::ssize(inReach) >= smallestMerge ? inReach : things;
    std::vector<std::pair<GameEntity*, const GameEntity*>> meetings;
    for (GameEntity* thing : wanted)
        for (const GameEntity* goal : wanted)
            if (goal != thing && goal->Type() == thing->Type() && !Field().IsEntityLocked(*thing))
                meetings.emplace_back(thing, goal);
    if (meetings.empty()) return {};

    const auto companions = [&things](const GameEntity* thing) {
        return std::ranges::count_if(things, [thing](const GameEntity* other) {
            return other != thing && other->Type() == thing->Type() && LieSideBySide(thing, other);
        });
    };
    const auto isFar = [&inReach](const GameEntity* thing) { return std::ranges::count(inReach, thing) == 0; };
    const auto effort = [&](const auto& meeting) {
        const auto [thing, goal] = meeting;
        const bool isBesideGoal = LieSideBySide(thing, goal);
        const bool mayGoalLeave = !Field().IsEntityLocked(*goal) && companions(goal) == 0;
        return std::tuple(companions(thing), isFar(thing), isBesideGoal, mayGoalLeave, WayBetween(thing, goal));
    };
    const auto [thing, goal] = std::ranges::min(meetings, {}, effort);
    return isFar(thing) ? MergeMove() : MoveToMeet(*thing, *goal);
}

// ---- Five ----

// The thing on this cell, and all that would touch it there, directly or through others of its like.
std::vector<const GameEntity*> GroupAt(Cell cell, const GameEntity& thing) {
    constexpr std::size_t enough = 25;  // of a heap, for it takes long to find it all
    std::vector<const GameEntity*> group{&thing};
    for (std::size_t next = 0; next < group.size() && group.size() < enough; ++next)
        for (const Cell part : LayerInteractionController::GetArea(next == 0 ? cell : group[next]->GetCell(), thing))
            for (const Cell side : Sides())
                for (const GameEntity* other : Field().In(part + side))
                    if (other->Type() == thing.Type() && std::ranges::count(group, other) == 0) group.push_back(other);
    return group;
}

// Whether the thing may be put down on the other, instead of going back. What lies beside its like leaves only for a
// free place beside that, and something larger hardly finds any.
bool MakesWay(const GameEntity& other, const GameEntity& thing) {
    if (other.layerInteraction->SizeInCells() > thing.layerInteraction->SizeInCells()) return false;
    const auto group = GroupAt(other.GetCell(), other);
    for (const GameEntity* like : group | std::views::drop(1))
        for (const Cell side : Sides())
            if (const Cell beside = like->GetCell() + side;
                beside == thing.GetCell() || Field().IsCellEmptyAndUnlocked(beside))
                return true;
    return group.size() == 1;
}

bool IsFreeFor(const GameEntity& thing, Cell cell) {
    if (!Field().CanLand(thing, cell)) return false;
    for (const Cell part : LayerInteractionController::GetArea(cell, thing))
        for (const GameEntity* other : Field().In(part))
            if (other != &thing && (other->Type() == thing.Type() || !MakesWay(*other, thing))) return false;
    return true;
}

// Where others of its size would lie side by side with the thing on this cell.
Cells CellsBeside(Cell cell, const GameEntity& thing) {
    Cells beside = Sides();
    for (Cell& side : beside) side = cell + side * Cell(thing.layerInteraction->size, 1);
    return beside;
}

struct Step {
    GameEntity* thing;
    Cell to;
    int missing;
    bool pushesAside;
    float way;
    auto Effort() const { return std::tuple(missing, pushesAside, way); }
};

// Puts the thing between four that lie around this cell, or else beside the cell, where no three touch.
std::vector<Step> StepsTowards(Cell middle, GameEntity& thing, const Entities& things, bool allMovable) {
    if (!IsFreeFor(thing, middle)) return {};
    const auto group = GroupAt(middle, thing);
    const int missing = std::max(0, fullMerge - static_cast<int>(group.size()));
    const auto stepTo = [&](Cell cell) {
        const bool pushesAside = !Field().IsCellEmpty(cell) || !Field().IsCellEmpty(middle);
        return Step{&thing, cell, missing, pushesAside, WayBetween(thing.GetCell(), cell)};
    };
    if (missing == 0) return {stepTo(middle)};

    const auto others = std::ranges::count_if(things, [&](auto* one) { return std::ranges::count(group, one) == 0; });
    // While one cannot be moved, none leaves as many as it joins, or the next hand would bring it back.
    const auto liesAsWell = [&](Cell present) {
        return present == middle ||
               (!allMovable && IsFreeFor(thing, present) && GroupAt(present, thing).size() >= group.size());
    };
    if (others < missing || std::ranges::any_of(CellsBeside(thing.GetCell(), thing), liesAsWell)) return {};

    std::vector<Step> steps;
    for (const Cell cell : CellsBeside(middle, thing))
        if (IsFreeFor(thing, cell) && GroupAt(cell, thing).size() < smallestMerge) steps.push_back(stepTo(cell));
    return std::ssize(steps) < missing ? std::vector<Step>() : steps;
}

// Lays four around a free cell, where no three of them touch, and the last one between them.
MergeMove MoveToMergeFive(const Entities& things) {
    Entities movable = things;
    std::erase_if(movable, [](auto* one) { return !InputTools::IsInReach(*one) || Field().IsEntityLocked(*one); });
    const bool allMovable = movable.size() == things.size();
    std::vector<Step> steps;
    for (GameEntity* thing : movable)
        for (const GameEntity* other : things)
            for (const Cell middle : other == thing ? Cells() : CellsBeside(other->GetCell(), *thing))
                std::ranges::copy(StepsTowards(middle, *thing, things, allMovable), std::back_inserter(steps));
    if (steps.empty()) {  // inside a heap each lies well already, and any of them merges it
        const bool isHeap = GroupAt(things.front()->GetCell(), *things.front()).size() >= fullMerge;
        return isHeap ? MoveToMergeThree(things) : MergeMove();
    }
    const Step best = std::ranges::min(steps, {}, &Step::Effort);
    if (best.way == 0) return MoveToMergeThree(things);  // all five touch, and wait for any drop among them
    return {best.thing, IsometricWorld::current->OffsetGridToGlobal(Vector2(best.to - best.thing->GetCell()))};
}

}  // namespace

Entities FindEasiestGroup(const Entities& things, int count) {
    constexpr int mostLooks = 3;  // at groups, for it takes long to find what lies before a thing
    Entities seen = things;
    std::erase_if(seen, [](const GameEntity* thing) { return !thing->view || !thing->view->IsOnScreen(); });
    std::vector<Entities> groups;  // each with the nearest to one of the things, which comes first
    for (const GameEntity* middle : seen.empty() ? things : seen) {
        const auto rank = [&](auto* one) { return std::pair(WayBetween(middle, one), std::string_view(one->id)); };
        Entities& group = groups.emplace_back(std::min<std::size_t>(things.size(), count));
        std::ranges::partial_sort_copy(things, group, {}, rank, rank);
    }
    if (groups.empty() || count == 0) return {};
    StableSortBy(groups, [](const Entities& group) { return WayBetween(group.front(), group.back()); });
    const auto looked = groups | std::views::take(mostLooks);
    const auto atHand = std::ranges::find_if(looked, IsAtHand);
    return atHand == looked.end() ? groups.front() : *atHand;
}

bool IsAtHand(const Entities& group) {
    return (group.size() < 3 || LieTwoSideBySide(group)) && std::ranges::all_of(group, [](const GameEntity* one) {
               return InputTools::IsInReach(*one) && GameManager::current->Get<PickController>()->IsInPlainSight(*one);
           });
}

bool LieTwoSideBySide(const Entities& things) {
    return std::ranges::any_of(things, [&](auto* one) {
        return std::ranges::any_of(things, [&](auto* other) { return other != one && LieSideBySide(one, other); });
    });
}

MergeMove NextMoveToMerge(const Entities& things, bool fiveAtOnce) {
    if (std::ssize(things) < smallestMerge) return {};  // the others have merged
    const bool mayLieApart =
        !MergeController::MergeOnlyByOverlap() && std::ranges::any_of(things, &GameEntity::IsOnGround);
    return fiveAtOnce && mayLieApart ? MoveToMergeFive(things) : MoveToMergeThree(things);
}

}  // namespace Game
