#include "game/views/marks/MergeMoves.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "engine/data/StableSort.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/merge/MergeController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"

namespace Game {
namespace {

const GameFieldContentController& Field() { return *GameManager::current->gameFieldController; }
const Cells& Sides() { return GameManager::current->mergeController->NeighbourRules; }

bool HoldsLike(Cell cell, const GameEntity& thing) {
    return std::ranges::any_of(Field().In(cell),
                               [&](const GameEntity* other) { return other->Type() == thing.Type(); });
}

float WayBetween(Cell one, Cell other) { return glm::distance(Vector2(one), Vector2(other)); }
float WayBetween(auto* one, auto* other) { return WayBetween(one->GetCell(), other->GetCell()); }

// Of two things of one size.
bool LieSideBySide(const GameEntity* one, const GameEntity* other) {
    const Vector2Int way = glm::abs(Vector2Int(one->GetCell() - other->GetCell())), size = one->layerInteraction->size;
    return way.x <= size.x && way.y <= size.y && way != size;
}

// ---- Three ----

struct Meeting {
    GameEntity* thing;
    const GameEntity* goal;
    // How many lie beside the thing, whether it is out of reach, whether the goal lies beside it, and its way.
    std::tuple<std::ptrdiff_t, bool, bool, float> effort;
};

// The loneliest goes to its nearest like, rather to one that does not lie beside it already. While it is out of reach,
// no other leaves its company for it, or the next hand would bring that back.
std::optional<Meeting> FindMeeting(const Entities& things, const Entities& inReach) {
    std::optional<Meeting> best;
    for (GameEntity* thing : things) {
        if (Field().IsEntityLocked(*thing)) continue;
        Entities others = things;
        std::erase_if(others, [thing](auto* other) { return other == thing || other->Type() != thing->Type(); });
        const auto company = std::ranges::count_if(others, [&](auto* other) { return LieSideBySide(thing, other); });
        const bool isFar = std::ranges::count(inReach, thing) == 0;
        for (const GameEntity* goal : others)
            if (const std::tuple effort(company, isFar, LieSideBySide(thing, goal), WayBetween(thing, goal));
                !best || effort < best->effort)
                best = {thing, goal, effort};
    }
    return best && std::ranges::count(inReach, best->thing) > 0 ? best : std::nullopt;
}

// What is dropped on its like pushes that aside, and both lie side by side. Without room there they would only change
// places: then something else has to make way.
Cell WhereToMeet(const GameEntity& thing, const GameEntity& goal) {
    const auto wayTo = [&](Cell cell) { return WayBetween(thing.GetCell(), cell); };
    Cell best = goal.GetCell();
    for (const Cell side : Sides()) {
        const Cell beside = goal.GetCell() + side;
        if (Field().IsCellEmptyAndUnlocked(beside) || HoldsLike(beside, goal)) return goal.GetCell();
        if (Field().CanLand(thing, beside) && (best == goal.GetCell() || wayTo(beside) < wayTo(best))) best = beside;
    }
    return best;
}

// ---- Five ----

// All that would touch the thing on this cell, directly or through others of its like.
Entities GroupAt(Cell cell, const GameEntity& thing) {
    Entities group;
    for (int place = -1; place < std::ssize(group); ++place)
        for (const Cell side : Sides())
            for (GameEntity* other : Field().In((place < 0 ? cell : group[place]->GetCell()) + side))
                if (other != &thing && other->Type() == thing.Type() && std::ranges::count(group, other) == 0)
                    group.push_back(other);
    return group;
}

// What lies beside its like makes way only for a place beside that. Without one, what is put down on it goes back.
bool MakesWayFor(const GameEntity& thing, const GameEntity& one) {
    const Entities alike = GroupAt(one.GetCell(), one);
    return alike.empty() || std::ranges::any_of(alike, [&](const GameEntity* like) {
               return std::ranges::any_of(Sides(), [&](Cell side) {
                   const Cell beside = like->GetCell() + side;
                   return beside == thing.GetCell() || Field().IsCellEmptyAndUnlocked(beside);
               });
           });
}

bool IsFreeFor(const GameEntity& thing, Cell cell) {
    return Field().CanLand(thing, cell) && std::ranges::all_of(Field().In(cell), [&thing](const GameEntity* one) {
               return one == &thing || (one->Type() != thing.Type() && MakesWayFor(thing, *one));
           });
}

struct Step {
    GameEntity* thing;
    Cell to;
    std::tuple<int, bool, float> effort;  // how many are missing, whether something has to make way, how far it is
};

// Towards a group around this cell.
std::optional<Step> StepTowards(Cell middle, GameEntity& thing, const Entities& things, const Entities& inReach) {
    constexpr int partners = 4;
    if (!IsFreeFor(thing, middle)) return {};
    const Entities around = GroupAt(middle, thing);
    const int missing = std::max(0, partners - static_cast<int>(around.size()));
    const auto stepTo = [&](Cell cell) {
        const bool isFull = !Field().IsCellEmpty(cell) || !Field().IsCellEmpty(middle);
        return Step{&thing, cell, {missing, isFull, WayBetween(thing.GetCell(), cell)}};
    };
    if (missing == 0) return stepTo(middle);
    const auto left = std::ranges::count_if(
        things, [&](GameEntity* other) { return other != &thing && std::ranges::count(around, other) == 0; });
    if (left < missing) return {};  // to come after this one
    // While one is out of reach, none leaves as many as it joins, or the next hand would bring it back.
    const auto joinsMore = [&](Cell side) {
        const Cell present = thing.GetCell() + side;
        return !IsFreeFor(thing, present) || around.size() > GroupAt(present, thing).size();
    };
    if (inReach.size() < things.size() && !std::ranges::all_of(Sides(), joinsMore)) return {};

    std::optional<Step> best;
    int places = 0;
    for (const Cell side : Sides()) {
        const Cell cell = middle + side;
        if (cell == thing.GetCell()) return {};                                    // it lies well
        if (!IsFreeFor(thing, cell) || GroupAt(cell, thing).size() > 1) continue;  // three would merge
        ++places;
        if (const Step step = stepTo(cell); !best || step.effort < best->effort) best = step;
    }
    return places >= missing ? best : std::nullopt;
}

// Lays four around a free cell, where no three of them touch, and the last one between them.
MergeMove MoveToMergeFive(const Entities& things, const Entities& inReach) {
    std::optional<Step> best;
    for (GameEntity* thing : inReach)
        for (const GameEntity* other : things)
            for (const Cell side : Sides()) {
                const auto step =
                    other == thing ? std::nullopt : StepTowards(other->GetCell() + side, *thing, things, inReach);
                if (step && (!best || step->effort < best->effort)) best = step;
            }
    if (!best) return {};
    return {best->thing, IsometricWorld::current->OffsetGridToGlobal(Vector2(best->to - best->thing->GetCell()))};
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
    constexpr int smallestMerge = 3;
    if (std::ssize(things) < smallestMerge) return {};  // the others have merged
    Entities near = things;
    std::erase_if(near, [](const GameEntity* thing) { return !InputTools::IsInReach(*thing); });
    if (fiveAtOnce && !MergeController::MergeOnlyByOverlap() && std::ranges::any_of(things, &GameEntity::IsOnGround)) {
        std::erase_if(near, [](const GameEntity* thing) { return Field().IsEntityLocked(*thing); });
        return MoveToMergeFive(things, near);
    }
    const std::optional<Meeting> meeting = FindMeeting(std::ssize(near) < smallestMerge ? things : near, near);
    if (!meeting) return {};
    const GameEntity &thing = *meeting->thing, &goal = *meeting->goal;
    const Vector2 aside(WhereToMeet(thing, goal) - goal.GetCell());
    const Vector2 way = goal.view->GetBounds().Center() + IsometricWorld::current->OffsetGridToGlobal(aside) -
                        thing.view->GetBounds().Center();
    // More than 4 world units take long to follow, and the goal is seen anyway. But who follows the hand lets go where
    // it ends, so that must be a free cell: in a full garden, what is put down on another thing may go back.
    for (float length = 4; length < glm::length(way); length += 0.5f) {
        const Vector2 part = way * length / glm::length(way);
        const Cell end = CellAt(thing.Position() + Vector3(IsometricWorld::current->OffsetGlobalToGrid(part), 0));
        if (Field().IsCellEmpty(end) && Field().CanLand(thing, end)) return {meeting->thing, part};
    }
    return {meeting->thing, way};
}

}  // namespace Game
