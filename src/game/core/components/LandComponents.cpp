/*
 * Works out the cells of mists, the progress of territory landmarks and the flight of heals. A
 * mist stores its cells relative to its entity, so they are shifted on each request. The OnSaved
 * overrides put some fields back to their defaults and leave others, such as opened or jobDone, as
 * they are. The flight is a coroutine that moves the entity's transform one step at a time, then
 * bends the velocity for the next step.
 */
#include "game/core/components/LandComponents.h"

#include "framework/utils/RandomUtility.h"
#include "game/core/GameYield.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"

namespace Game {
namespace {

// Convert between a direction and its angle in degrees, counter-clockwise from the grid's y axis.
float HeadingOf(Vector3 direction) { return glm::degrees(std::atan2(-direction.x, direction.y)); }
Vector3 Towards(float heading) { return {-std::sin(glm::radians(heading)), std::cos(glm::radians(heading)), 0}; }

}  // namespace

Cells MistGenerator::GetInfluence() const {
    Cells cells = influence;
    for (Cell& cell : cells) cell += entity->GetCell();
    return cells;
}

void MistGenerator::OnSaved() {
    territory.clear();
    iconOffset = {};
    missingProduct = false;
}

// A landmark that asks for no jobs counts as complete, which also avoids a division by zero.
float TerritoryKey::Progress() const {
    return jobRequired > 0 ? Clamp01(static_cast<float>(jobDone) / static_cast<float>(jobRequired)) : 1;
}

void TerritoryKey::OnSaved() {
    jobRequired = 0;
    locked = lockedWithInfo = false;
}

Routine HealPower::Move(Vector3 point, HealPowerAnimationConfig flight) {
    const Ref<GameEntity> self = entity;
    IsometricTransform& transform = *entity->isometric;
    Vector3 way = point - transform.GroundedPosition();
    transform.SetAltitude(flight.altitude);
    // A velocity that is already set is kept, so the flight goes on in its old direction.
    // Otherwise the random swerve shrinks within 3 cells of the target: at 1.5 cells, 40 degrees
    // become 20.
    if (velocity == Vector3()) {
        const int range = RoundToInt(flight.startAngleRange);
        const auto swerve = static_cast<float>(Orvalib::RandomUtility::Range(-range, range));
        velocity = Towards(HeadingOf(way) + swerve * std::min(1.f, glm::length(way) / 3)) * flight.speed;
    }

    // The entity may go while the routine is suspended, so self is tested before transform is
    // touched again.
    for (float time = 0; self && !self->destroyed && glm::length(way) > flight.accurancy;) {
        // The step ends at the target if it passes it: a long frame would otherwise overshoot and circle for ever.
        const float seconds = App::GameTime::DeltaTime();
        const Vector3 step = velocity * seconds;
        // The fraction of the step that comes closest to the target. With the target 0.5 ahead and
        // a step of 2 it is 0.25, and the entity stops there. A zero step would divide by zero.
        const float along = step == Vector3() ? 0 : Clamp01(glm::dot(way, step) / glm::dot(step, step));
        const bool passes = glm::distance(step * along, way) <= flight.accurancy;
        transform.SetGroundedPosition(transform.GroundedPosition() + (passes ? step * along : step));
        way = point - transform.GroundedPosition();

        // The remainder picks the shorter way round: from 170 to -170 degrees the difference of
        // -340 becomes a turn of 20.
        const float heading = HeadingOf(velocity), turn = std::remainder(HeadingOf(way) - heading, 360.f);
        const float agility = Lerp(flight.angularSpeedMin, flight.angularSpeedMax, 1 / glm::length(way));
        // The squared time keeps the first turns slight; the clamp stops the turn at the target's
        // direction, so it cannot swing past.
        velocity = Towards(heading + turn * Clamp01(agility * time * time)) * flight.speed;

        time += seconds;
        co_await GameYield::Next();
    }
}

Routine HealPower::PlayDisappear() {
    if (entity->view) co_await entity->view->PlayTrigger("Disappear");
}

}  // namespace Game
