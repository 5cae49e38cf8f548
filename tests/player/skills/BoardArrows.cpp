// The player does what arrows over things ask for. It follows those of hints only while it tends the garden, or as a
// beginner in a level. Those of the story's goals it leaves to its own plans.

#include "app/AppManager.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/EntityDescription.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "hints/GoalsController.h"
#include "hints/TooltipController.h"
#include "levels/LevelHintsController.h"
#include "scenarios/GameScenarioContext.h"
#include "scenarios/ScenarioFlags.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/Player.h"
#include "tests/player/garden/GardenSkills.h"
#include "tests/player/skills/Beginner.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;

namespace {

const App::Tooltip* HintOn(const GameEntity& thing) {
    return World().arrowsController->TryGetResponsibleObject<App::Tooltip>(thing);
}

bool IsPointedAt(Player& player, const GameEntity& thing) {
    const ArrowPointersController& arrows = *World().arrowsController;
    return arrows.HasArrows(thing) && (!HintOn(thing) || player.Memory<GardenWish>().tends) &&
           (!arrows.TryGetResponsibleObject<LevelHintsController>(thing) || player.Memory<Beginner>().plays) &&
           !arrows.TryGetResponsibleObject<GoalsController>(thing) &&
           !World().gameFieldController->IsEntityLocked(thing);
}

bool Merge(Player& player, const GameEntity& thing, int size) {
    const std::vector<MergePlan> plans = PlanMerges(World().contentLayer->GetEntities(thing.Type()), size);
    const auto effort = [&](const MergePlan& plan) {
        constexpr float cellsWorthAMove = 2;
        const float away = glm::distance(Vector2(plan.moves.back().to), Vector2(thing.GetCell()));
        return static_cast<float>(std::ssize(plan.moves) + plan.pushes - 2 * plan.wakes) + away / cellsWorthAMove;
    };
    return !plans.empty() && std::ranges::min(plans, {}, effort).CarryOut(player);
}

// With too few of them it first makes one of smaller ones.
bool MergeUpTo(Player& player, const GameEntity& thing) {
    const EntityType smaller = EntityFactory::Current().GetChainOf(thing.Type())->GetTypeByLevel(thing.Level() - 1);
    if (Merge(player, thing, 3)) return true;
    const Entities others = World().contentLayer->GetEntities(smaller);
    return !others.empty() && Merge(player, *others.front(), 3);
}

// What a dialog covers is in reach after that.
bool IsOutOfReach(const GameEntity& thing) {
    if (App::AppManager::dialogManager->HasDialog()) return false;
    if (!GameStageController::CurrentCamera()->IsLocked() || !World().Get<PickController>()->IsActive()) return false;
    const Vector2 point = InputTools::WorldToScreen(thing.WorldPosition());
    return !Screen::Current().Area().Contains(point) || Canvases::Current().ObjectAt(point);
}

// The camera is also locked while it flies somewhere.
void WaitForTheCamera(Player& player, Ref<const GameEntity> thing) {
    constexpr int longestFlight = 8;
    for (int seconds = 0; thing && IsOutOfReach(*thing); ++seconds, player.Wait(1))
        if (seconds == longestFlight)
            player.GiveUp(
                fmt::format("the arrow on {} is out of view or covered, and the camera is locked", thing->Type()));
}

bool Follow(Player& player, const GameEntity& thing) {
    using enum GameArrowType;
    if (IsOutOfReach(thing)) {
        // Another lesson may have locked the camera for a task of its own.
        const auto* lesson = World().arrowsController->TryGetResponsibleObject<App::GameScenarioContext>(thing);
        if (lesson && !lesson->GetFlag(App::WorldFlag::CameraLock)) return false;
        WaitForTheCamera(player, &thing);
        return true;
    }
    const ArrowJob* job = World().arrowsController->JobOn(thing);
    const std::optional arrow = job ? std::optional(job->task.type) : std::nullopt;
    if (arrow == merge5) return Merge(player, thing, 5);
    if (arrow == merge || arrow == merge3) return MergeUpTo(player, thing);
    if (arrow == tap || arrow == heal_coin) return player.Tap(thing);
    // The lesson with the harvest arrows goes on to wait for a merge of the same plants.
    if (World().staminaController->AwakenCount() == 0) return arrow == harvest && MergeUpTo(player, thing);
    if (thing.description.harvester) return false;
    if (const auto* plant = thing.Get<Harvestable>(); plant && !plant->HasJobPlace()) return false;

    // All others ask for a keeper's work.
    const Entities keepers = World().contentLayer->GetEntities([](auto& each) { return each.description.harvester; });
    const bool sent = arrow == drag_keeper ? !keepers.empty() && player.Drag(*keepers.front(), thing.Position())
                                           : player.Tap(thing, 2);
    constexpr double workSeconds = 6;
    if (sent) player.Wait(workSeconds);
    return sent;
}

// Some arrows stay whatever the player does, such as one on an alarm clock while nobody sleeps. The more time it has
// spent on one, the longer it turns to other things before it tries again.
struct Patience {
    static constexpr double freeSeconds = 12, pausePerSecond = 3;

    double secondsSpent = 0;
    RealMoment nextTry;
};

bool FollowBoardArrow(Player& player) {
    auto& patience = player.Memory<std::map<std::string, Patience>>();  // by the id of the thing
    const Entities pointedAt = World().contentLayer->GetEntities([&](const GameEntity& thing) {
        return IsPointedAt(player, thing) && patience[thing.id].nextTry <= clocks.real;
    });
    if (pointedAt.empty()) return false;
    const GameEntity& thing = *pointedAt[static_cast<std::size_t>(player.Whim() * pointedAt.size())];
    const Ref<const GameEntity> alive = &thing;
    Patience& mine = patience[thing.id];
    const RealMoment began = clocks.real;
    player.Wait(player.secondsOfThought);
    if (!alive || !GameStageController::IsWorldActive()) return true;
    const App::Tooltip* hint = HintOn(thing);
    if (!Follow(player, thing)) return false;
    if (hint) player.Note("has followed the hint " + hint->config.id);
    player.WaitForTheBoard();

    mine.secondsSpent = alive && GameStageController::IsWorldActive() && IsPointedAt(player, thing)
                            ? mine.secondsSpent + (clocks.real - began)
                            : 0;
    mine.nextTry = clocks.real + std::max(0., mine.secondsSpent - Patience::freeSeconds) * Patience::pausePerSecond;
    return true;
}

const PlayerSkills skills{{PlayerSkill::Arrow, FollowBoardArrow}};

}  // namespace
