// The player does what arrows over things ask for. Those of hints and of the story's goals only advise, and it has
// plans of its own.

#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/EntityDescription.h"
#include "game/views/marks/ArrowPointersController.h"
#include "hints/GoalsController.h"
#include "hints/TooltipController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/Player.h"

using namespace Game;

namespace {

// Arrows for which a tooltip or a goal is responsible are the advising ones and are left out, as
// are locked things, which the player could not use.
bool IsPointedAt(const GameEntity& thing) {
    const ArrowPointersController& arrows = *World().arrowsController;
    return arrows.HasArrows(thing) && !arrows.TryGetResponsibleObject<TooltipController>(thing) &&
           !arrows.TryGetResponsibleObject<GoalsController>(thing) &&
           !World().gameFieldController->IsEntityLocked(thing);
}

bool Merge(Player& player, const GameEntity& thing, int size) {
    // Plans with everything of this type on the board, not just the thing under the arrow. A plan
    // of two moves, one push and one wake costs 2 + 1 - 2 = 1 and beats one of two moves alone.
    // The check for emptiness must come first, as the minimum of nothing is undefined.
    const std::vector<MergePlan> plans = PlanMerges(World().contentLayer->GetEntities(thing.Type()), size);
    const auto effort = [](const MergePlan& plan) { return std::ssize(plan.moves) + plan.pushes - 2 * plan.wakes; };
    return !plans.empty() && std::ranges::min(plans, {}, effort).CarryOut(player);
}

bool Follow(Player& player, const GameEntity& thing) {
    using enum GameArrowType;
    const ArrowPointersController& arrows = *World().arrowsController;
    // The larger merge is looked for first. These questions name only a kind of arrow, while the
    // thing supplies the type to merge or the place to tap.
    if (arrows.HasArrows(merge5)) return Merge(player, thing, 5);
    if (arrows.HasArrows(merge) || arrows.HasArrows(merge3)) return Merge(player, thing, 3);
    if (arrows.HasArrows(tap) || arrows.HasArrows(heal_coin)) return player.Tap(thing);
    // A keeper under any other arrow is no work for a keeper.
    if (thing.description.harvester) return false;

    // All others ask for a keeper's work.
    const Entities keepers = World().contentLayer->GetEntities([](auto& each) { return each.description.harvester; });
    // Drags the first keeper onto the thing, and fails if there is none. For the other arrows a
    // double tap has to do.
    const bool sent = arrows.HasArrows(drag_keeper)
                          ? !keepers.empty() && player.Drag(*keepers.front(), thing.Position())
                          : player.Tap(thing, 2);
    constexpr double workSeconds = 6;
    if (sent) player.Wait(workSeconds);
    return sent;
}

bool FollowBoardArrow(Player& player) {
    const Entities pointedAt = World().contentLayer->GetEntities(IsPointedAt);
    // Whim must stay below 1 to keep the index in range: with three things, 0.5 picks index 1.
    // Failure returns without waiting, as there is nothing to settle.
    if (pointedAt.empty() || !Follow(player, *pointedAt[static_cast<std::size_t>(player.Whim() * pointedAt.size())]))
        return false;
    player.WaitForTheBoard();
    return true;
}

const PlayerSkills skills{{PlayerSkill::Arrow, FollowBoardArrow}};

}  // namespace
