/*
 * Moves what floats over the board: FreeFlyController sends keepers to a point, and
 * FluffController pushes its entities to the right until they are out of sight. A flight goes from
 * TryStartTask through Start into the coroutine Fly, and Stop frees the keeper. A keeper that
 * flies by itself gets a point on the screen if that is asked for and not too crowded, otherwise
 * one over the land. HiddenThings rates points for both searches and for FindPlaceAside.
 * fliersHeadingToScreen lists the flights that were given a point on the screen, which counts
 * towards the crowd.
 */
#include "game/keepers/behaviour/FreeFlyController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "engine/core/ComponentClass.h"
#include "game/camera/CameraController.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/StageUtils.h"
#include "game/keepers/WingsController.h"
#include "game/keepers/rest/KeepersCountRestrictController.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/LifeForceController.h"
#include "game/land/MistController.h"
#include "game/land/MistOpenController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/tools/MathTools.h"
#include "game/touch/UserInteractionController.h"

using namespace Orvalib;

namespace Game {
namespace {

constexpr float shortestHover = 2, longestHover = 5;  // seconds
constexpr float FLY_BOUNDARY_MARGIN = 1;              // world units
constexpr int mostDraws = 100;                        // of a random point, until one is good
constexpr int farthestAside = 3;                      // cells that a waiting keeper moves, so as to hide nothing

}  // namespace

COMPONENT(FreeFlyController)
WORLD_CONTROLLER(FreeFlyController)
WORLD_CONTROLLER(FluffController)

void FreeFlyController::UpdateProperties(FreeFlight& flight, const EntityDescription& description) {
    // Without a travel distance the flight keeps the range it has.
    if (!description.freeFlyTravelDistance) return;
    flight.minTravel = description.freeFlyTravelDistance->min;
    flight.maxTravel = description.freeFlyTravelDistance->max;
}

void FreeFlyController::Prepare() {
    // Keepers under these locks do not count when FindPointOnScreen judges how crowded the screen
    // is.
    notAvailableFliers.AddDependencies(manager->GetLocks<RestController, KeepersCountRestrictController>());
}

bool FreeFlyController::IsAvailableWorker(const GameEntity& worker) const {
    // A keeper that is already in flight passes too, for Start replaces the old flight.
    return HasItem(worker) && !manager->restController->IsEntityBusy(worker) &&
           !manager->Get<MistOpenController>()->IsEntityBusy(worker);
}

int FreeFlyController::AllowedFlyersInScreen() const {
    const CameraController* camera = StageUtils::CurrentCamera();
    // Without a camera the zoom counts as 0, which gives the start of the range.
    return allowedFlyersInScreenRange.GetLerp(camera ? Clamp01(camera->CurrentZoomNormalized()) : 0);
}

bool FreeFlyController::TryStartTask(GameEntity& worker, JobTrigger, const EntityFilter* filter) {
    // A flight has no target entity, so the filter is put to the worker itself.
    if (!IsAvailableWorker(worker) || (filter && !filter->CheckEntity(worker))) return false;
    FreeFlight& flight = *GetItem(worker);
    const std::optional<Vector3> onScreen = FindPointOnScreen(worker);
    const Vector3 point = onScreen ? *onScreen : FindPointOverLand(flight);
    Start(flight, point, manager->Get<WingsController>()->GetBaseSpeed(worker),
          RandomUtility::Range(shortestHover, longestHover));
    // Has to follow Start, which takes the flight off this list.
    if (onScreen) fliersHeadingToScreen.push_back(&flight);
    return true;
}

// A keeper that is sent to a point does not hover there, so that it is ready for the player's next order.
bool FreeFlyController::TryStartTask(GameEntity& worker, Vector3 point, JobTrigger) {
    if (!IsAvailableWorker(worker)) return false;
    FreeFlight& flight = *GetItem(worker);
    Start(flight, point,
          manager->Get<WingsController>()->GetBaseSpeed(worker) * UserInteractionController::speedMultiplier, 0);
    return true;
}

void FreeFlyController::AbortTask(GameEntity& worker, const std::string&) {
    if (FreeFlight* flight = GetItem(worker)) Stop(*flight);
}

std::optional<Vector3> FreeFlyController::FindPointOnScreen(const GameEntity& flier) {
    const CameraController* camera = StageUtils::CurrentCamera();
    if (!camera || !(clampToCameraBounds || alwaysClampToCameraBounds)) return std::nullopt;
    const IsometricWorld& world = *manager->isometricWorld;
    Rect screen = camera->GetWorldSpaceBounds();

    const auto onScreen = std::ranges::count_if(items, [&](const GameEntityComponent* item) {
        return !notAvailableFliers.IsLocked(*item->entity) &&
               screen.Contains(world.GridToGlobal(Vector3(item->entity->GetCell())));
    });
    // Keepers in sight and flights on their way are added up: 3 and 2 make 5, and a limit of 5 is
    // then already reached.
    const bool crowded = onScreen + std::ssize(fliersHeadingToScreen) >= AllowedFlyersInScreen();
    // The limit does not apply while the total force is at most minTotalForce; then keepers get a
    // point on the screen however many are there.
    if (crowded && manager->Get<LifeForceController>()->TotalForce() > minTotalForce) return std::nullopt;

    // All of the keeper stays in sight.
    if (flier.view) screen.max.y -= flier.view->GetBounds().max.y - world.GridToGlobal(Vector3(flier.GetCell())).y;
    bounds = screen;
    Vector3 point{};
    // Ends at the first point that hides nothing. If none of the draws does, the last one is used
    // all the same.
    for (int draw = 0; draw < mostDraws; ++draw) {
        const Vector2 share{RandomUtility::Value(), RandomUtility::Value()};
        // Shares of 0.5 and 0.5 give the middle of the screen. The draw is made in world space and
        // converted, because flights take grid positions.
        point = world.GlobalToGrid({screen.min + screen.Size() * share, 0});
        if (HiddenThings(point) == 0) break;
    }
    return point;
}

// How much a keeper that hovers here covers of what the player may want to tap: the things on this cell and on those
// behind it, also bubbles in the air. Any free cell is better than a taken one, a glass dome does not wait long, and a
// mist is the worst place, for there are the locks.
int FreeFlyController::HiddenThings(Vector3 point) const {
    constexpr int onTakenCell = 3, dome = 5, inMist = 10;
    const Cell cell = CellAt(point);
    if (manager->mistController->IsMisted(cell)) return inMist;
    const auto count = [this](const Cells& cells) {
        const Entities inAir = manager->Get<AirSpaceContentController>()->GetEntities(cells);
        const Entities onGround = fieldController->GetEntities(cells);
        const auto isDome = [](const GameEntity* entity) { return entity->description.doubleMergeContainer; };
        // A dome is also one of the things on the ground, so it weighs 1 + 5 = 6. Fliers of this
        // controller are left out, or keepers would give way to each other.
        return std::ssize(onGround) + dome * std::ranges::count_if(onGround, isDome) +
               std::ranges::count_if(inAir, [this](const GameEntity* entity) { return !HasItem(*entity); });
    };
    const auto things = count({cell, cell + Cell(1, 0, 0), cell + Cell(0, 1, 0), cell + Cell(1, 1, 0)});
    // A single plain thing gives 1 + 3 = 4 on the cell itself but 1 on a cell behind it.
    return static_cast<int>(count({cell}) > 0 ? things + onTakenCell : things);
}

std::optional<Vector3> FreeFlyController::FindPlaceAside(const GameEntity& keeper) const {
    if (!HasItem(keeper)) return std::nullopt;
    // The keeper's own place is the first to beat, at distance 0. As no cell is nearer than that,
    // an equally bad one does not win, and the keeper moves only to hide less.
    int fewest = HiddenThings(keeper.Position()), shortest = 0;
    if (fewest == 0) return std::nullopt;
    const auto isTaken = [this](Cell cell) {
        // The keeper is among the items, so its own cell counts as taken and is no candidate.
        return std::ranges::any_of(items, [&](const auto* other) { return other->entity->GetCell() == cell; });
    };
    std::optional<Vector3> best;
    for (int x = -farthestAside; x <= farthestAside; ++x)
        for (int y = -farthestAside; y <= farthestAside; ++y) {
            const Cell cell = keeper.GetCell() + Cell(x, y, 0);
            if (!manager->terrainLayer->HasCell(cell) || isTaken(cell)) continue;
            const int hidden = HiddenThings(Vector3(cell)), way = x * x + y * y;
            // Fewer hidden things come first, then the shorter way: after a cell with 1 hidden at
            // 2 by 0 (way 4), one with 1 hidden at 1 by 1 (way 2) still wins.
            if (std::tie(hidden, way) >= std::tie(fewest, shortest)) continue;
            best = Vector3(cell);
            fewest = hidden;
            shortest = way;
        }
    return best;
}

// Draws a point from a ring around the origin of the grid, at most one flight away from the land.
Vector3 FreeFlyController::FindPointOverLand(const FreeFlight& flight) const {
    const Rect land = MathTools::Enlarge(manager->terrainLayer->Bounds(), flight.maxTravel, flight.maxTravel);
    Vector2 point{};
    for (int draw = 0; draw < mostDraws; ++draw) {
        const Vector2 random = RandomUtility::InsideUnitCircle();
        // The centre has no direction, and normalizing it would divide by zero.
        if (random == Vector2()) continue;
        // Maps the unit circle to the ring between the shortest and the longest travel: with 2 and
        // 6, a draw at radius 0.5 lands at 0.5 * 4 + 2 = 4.
        point = random * (flight.maxTravel - flight.minTravel) + glm::normalize(random) * flight.minTravel;
        if (land.Contains(point) && HiddenThings({point, 0}) == 0) break;
    }
    // Changes nothing for a good point, which lies inside already. It brings back the last draw
    // when none was good.
    return {glm::clamp(point, land.min, land.max), 0};
}

void FreeFlyController::Start(FreeFlight& flight, Vector3 point, float speed, float hoverTime) {
    // The old flight ends without MakeFree, so the keeper stays busy while it changes course.
    StopRoutine(flight.routine);
    std::erase(fliersHeadingToScreen, &flight);
    MakeBusy(*flight.entity);
    // Set before the routine starts, because Fly reads its target from here.
    flight.targetPosition = point;
    flight.routine = StartRoutine(Fly(&flight, speed, hoverTime));
}

Routine FreeFlyController::Fly(FreeFlight* flight, float speed, float hoverTime) {
    GameEntity& flier = *flight->entity;
    co_await EntityYield::Move(&flier, flight->targetPosition, speed, true);
    if (flier.view) flier.view->LookMoreAtCamera();
    // Raised before the hover, while the keeper is still busy. A flight that is stopped or
    // replaced on its way does not get here.
    FreeFlyerArrivedEvent.Raise(flier);
    co_await GameSeconds(hoverTime);
    // Nothing may follow, since Stop ends this very routine.
    Stop(*flight);
}

// Also has to cope with a flight that is over, because FreeBehaviourController aborts a job after
// it has ended by itself.
void FreeFlyController::Stop(FreeFlight& flight) {
    StopRoutine(std::exchange(flight.routine, {}));
    std::erase(fliersHeadingToScreen, &flight);
    MakeFree(*flight.entity);
}

// ---- Fluff ----

void FluffController::Prepare() {
    dependencies.AddDependencies(manager->LocksAgainst(EntityUse::Drift));
    // Frees the entity when a lock falls on it. OnWorldUpdate leaves it alone until the lock is
    // gone and then makes it busy again.
    untilDisposed += dependencies.OnLocked.Subscribe([this](GameEntity& entity, IEntityLock&) { MakeFree(entity); });
}

void FluffController::Activate() {
    GameSystem::Activate();
    whileActive +=
        manager->Get<ExtractionController>()->ExtractionEvent.Subscribe([this](GameEntity& entity, auto&...) {
            if (HasItem(entity)) App::PVAnalyticsEvent(App::AEvent::landing, {{"item", entity}}).Send();
        });
}

// A world without a stage ends with its land.
float FluffController::RightEdge() const {
    if (const CameraController* camera = StageUtils::CurrentCamera()) return camera->GetSoftBounds().max.x;
    // The grid lies at an angle in world space, so its corners are converted first and the one
    // farthest to the right is taken.
    const auto corners = manager->isometricWorld->GridToGlobal(manager->terrainLayer->Bounds());
    return std::ranges::max(corners, {}, [](Vector3 corner) { return corner.x; }).x;
}

void FluffController::OnWorldUpdate() {
    if (NumItems() == 0) return;
    // Right as the player sees it, put into grid axes, because Translate moves along the grid.
    const Vector3 right = manager->isometricWorld->VectorToGrid({1, 0, 0});
    const float edge = RightEdge() + FLY_BOUNDARY_MARGIN;
    // Goes backwards, since Remove can take the current item out of the list during the walk.
    ForEachInverse([&](const Fluff& fluff) {
        GameEntity& entity = *fluff.entity;
        if (dependencies.IsLocked(entity)) return;
        // The margin lets it pass the edge before it goes: with an edge at 20 it is removed from
        // 21 on.
        if (entity.WorldPosition().x >= edge) return entity.Remove();
        MakeBusy(entity);
        const float speed = manager->Get<WingsController>()->GetBaseSpeed(entity);
        EntityYield::Translate(entity, right, speed * App::GameTime::DeltaTime(), true);
    });
}

}  // namespace Game
