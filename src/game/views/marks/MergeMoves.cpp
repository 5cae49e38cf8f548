#include "game/views/marks/MergeMoves.h"

#include <algorithm>
#include <optional>

#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/merge/MergeController.h"

namespace Game {
namespace {

const GameFieldContentController& Field() { return *GameManager::current->gameFieldController; }
const Cells& Sides() { return GameManager::current->mergeController->NeighbourRules; }

bool HoldsLike(Cell cell, const GameEntity& thing) {
    return std::ranges::any_of(Field().In(cell),
                               [&](const GameEntity* other) { return other->Type() == thing.Type(); });
}

float WayBetween(Cell one, Cell other) { return glm::distance(Vector2(one), Vector2(other)); }

// ---- Three ----

struct Meeting {
    GameEntity* thing = nullptr;
    const GameEntity* goal = nullptr;
    int company = 0;  // of its like, beside it
    float way = 0;

    auto Effort() const { return std::pair(company, way); }
};

// With the nearest that does not lie beside it already, if there is one.
Meeting MeetItsLike(GameEntity& thing, const Entities& others) {
    constexpr float lastChoice = 1000;
    Meeting meeting{&thing};
    for (const GameEntity* other : others) {
        if (other == &thing || other->Type() != thing.Type()) continue;
        float way = WayBetween(thing.GetCell(), other->GetCell());
        if (way <= 1) {
            ++meeting.company;
            way += lastChoice;
        }
        if (meeting.goal && way >= meeting.way) continue;
        meeting.goal = other;
        meeting.way = way;
    }
    return meeting;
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
    Cells border{cell};
    while (!border.empty()) {
        const Cell from = border.back();
        border.pop_back();
        for (const Cell side : Sides())
            for (GameEntity* other : Field().In(from + side)) {
                if (other == &thing || other->Type() != thing.Type() || std::ranges::count(group, other) > 0) continue;
                group.push_back(other);
                border.push_back(other->GetCell());
            }
    }
    return group;
}

bool IsFreeFor(const GameEntity& thing, Cell cell) { return Field().CanLand(thing, cell) && !HoldsLike(cell, thing); }

struct Step {
    Cell to;
    std::tuple<int, bool, float> effort;  // how many are missing, whether something has to make way, how far it is
};

// Towards a group around this cell.
std::optional<Step> StepTowards(Cell middle, const GameEntity& thing) {
    constexpr int partners = 4;
    if (!IsFreeFor(thing, middle)) return {};
    const Entities around = GroupAt(middle, thing);
    const int missing = std::max(0, partners - static_cast<int>(around.size()));
    const auto stepTo = [&](Cell cell) {
        const bool isFull = !Field().IsCellEmpty(cell) || !Field().IsCellEmpty(middle);
        return Step{cell, {missing, isFull, WayBetween(thing.GetCell(), cell)}};
    };
    if (missing == 0) return stepTo(middle);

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

}  // namespace

MergeMove NextMoveToMerge(const Entities& things, const CanBeTaken& canBeTaken) {
    Meeting best;
    for (GameEntity* thing : things) {
        if (!canBeTaken(*thing)) continue;
        const Meeting meeting = MeetItsLike(*thing, things);
        if (meeting.goal && (!best.goal || meeting.Effort() < best.Effort())) best = meeting;
    }
    if (!best.goal || !best.thing->view || !best.goal->view) return {};
    const Vector2 aside = Vector2(WhereToMeet(*best.thing, *best.goal)) - Vector2(best.goal->GetCell());
    const Vector2 way = best.goal->view->GetBounds().Center() + IsometricWorld::current->OffsetGridToGlobal(aside) -
                        best.thing->view->GetBounds().Center();
    constexpr float longest = 4;  // world units: more would be too fast to follow, and the goal is seen anyway
    return {best.thing, way * std::min(1.f, longest / std::max(glm::length(way), longest / 2))};
}

MergeMove NextMoveToMergeFive(const Entities& things, const CanBeTaken& canBeTaken) {
    std::optional<Step> best;
    GameEntity* taken = nullptr;
    for (GameEntity* thing : things) {
        if (!canBeTaken(*thing)) continue;
        for (const GameEntity* other : things)
            for (const Cell side : Sides())
                if (const auto step = other == thing ? std::nullopt : StepTowards(other->GetCell() + side, *thing);
                    step && (!best || step->effort < best->effort)) {
                    best = step;
                    taken = thing;
                }
    }
    if (!best) return {};
    return {taken, IsometricWorld::current->OffsetGridToGlobal(Vector2(best->to) - Vector2(taken->GetCell()))};
}

}  // namespace Game
