/*
 * Hands out places around a target so that keepers working there do not stand on each other. The
 * places are made at the first reservation, from the view or else on an ellipse, and then move
 * between the layout's `available` and `reserved` lists. `workerToPlaceMap` remembers the target
 * of each worker, so that ReleasePlace needs only the worker.
 */
#include "game/keepers/jobs/WorkersLayoutController.h"

#include <numbers>

#include "game/core/IsometricWorld.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityDescription.h"
#include "game/data/TechEntities.h"

namespace Game {
namespace {

constexpr float fullCircle = 2 * std::numbers::pi_v<float>;
constexpr float MINIMAL_DISTANCE = 1.5f;  // between two places, unless more workers need room
// Allows no more than 12 places on the ellipse, however many workers are permitted.
constexpr float MINIMAL_ANGLE = fullCircle / 12;
constexpr float OVERLAPPING_PROTECTION_RATIO = 1.5f;  // keeps the last place away from the first

float GetMinimalAngle(Vector2 radii, int maxWorkers) {
    // The angle at which two points on a circle are MINIMAL_DISTANCE apart. For radii of 1.2 and
    // 0.9 the length is 1.5, which gives 60 degrees. A limit of 8 workers narrows that to 45,
    // while a limit of 4 leaves it at 60. The clamp keeps asin defined for tiny radii.
    const float comfortable = 2 * std::asin(Clamp01(MINIMAL_DISTANCE / (2 * glm::length(radii))));
    const float needed = maxWorkers > 0 ? fullCircle / static_cast<float>(maxWorkers) : comfortable;
    return std::max(std::min(comfortable, needed), MINIMAL_ANGLE);
}

std::vector<Vector3> PlacesOnEllipse(int maxWorkers) {
    const Vector2 radii = AnimationsConfig::Current().creatureJobConfig.workPositionOffset;
    const float step = GetMinimalAngle(radii, maxWorkers);
    std::vector<Vector3> places;
    // Stops short of the full circle: with a step of 80 degrees the last place is at 240, as one
    // at 320 would be only 40 from the first.
    for (float angle = 0; angle < fullCircle - step / OVERLAPPING_PROTECTION_RATIO; angle += step)
        places.emplace_back(std::sin(angle) * radii.x, std::cos(angle) * radii.y, 0);
    return places;
}

}  // namespace

WORLD_CONTROLLER(WorkersLayoutController)

bool WorkersLayoutController::HasComponent(const EntityDescription& description) const {
    return description.harvestable || description.constructableJob > 0 || description.entityType == TechEntities::Mist;
}

void WorkersLayoutController::CreatePlaces(WorkerLayout& layout, int maxWorkers) const {
    GameEntity& root = *layout.entity;
    std::vector<Vector3> places = root.view ? root.view->GetWorkPlaces() : std::vector<Vector3>();
    if (places.empty()) places = PlacesOnEllipse(maxWorkers);
    for (const Vector3 place : places)
        layout.available.push_back(
            {manager->isometricWorld->VectorToGrid(place) + root.layerInteraction->PivotOffset(), &root});
}

WorkPlace WorkersLayoutController::ReservePlace(const GameEntity& worker, GameEntity& workTarget, int maxWorkers) {
    // First of all, so that a worker holds one place at most and may get its old one again.
    ReleasePlace(worker);
    WorkerLayout* layout = GetItem(workTarget);
    // Both lists are empty only before the places are made. When all are taken, `reserved` is not
    // empty and no second set is created.
    if (layout && layout->available.empty() && layout->reserved.IsEmpty()) CreatePlaces(*layout, maxWorkers);
    if (!layout || layout->available.empty()) {
        LogError("WorkerLayout doesn't exist! {}", workTarget.Type());
        return {.root = &workTarget};
    }

    const auto distance = [&worker](const WorkPlace& place) { return place.Distance(worker.Position()); };
    const auto nearest = std::ranges::min_element(layout->available, {}, distance);
    // Copied before the erase, which invalidates `nearest`.
    const WorkPlace place = layout->reserved[&worker] = *nearest;
    layout->available.erase(nearest);
    workerToPlaceMap[&worker] = &workTarget;
    return place;
}

void WorkersLayoutController::ReleasePlace(const GameEntity& worker) {
    const Ref<GameEntity>* target = workerToPlaceMap.Find(&worker);
    // The target may be gone, and its layout with it. Then only the worker's entry is left to
    // remove. A worker without a place is simply passed over.
    if (WorkerLayout* layout = target && *target ? GetItem(**target) : nullptr) {
        layout->available.push_back(layout->reserved[&worker]);
        layout->reserved.Remove(&worker);
    }
    workerToPlaceMap.Remove(&worker);
}

}  // namespace Game
