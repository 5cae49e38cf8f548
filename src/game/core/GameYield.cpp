#include "game/core/GameYield.h"

#include "game/core/GameEntity.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"

using App::GameTime;

namespace Game {

Routine GameYield::WaitFor(std::function<bool()> condition) {
    if (!condition()) co_await Until(condition);
    if (GameTime::Pause()) co_await Next();
}

Routine GameYield::WaitFor(float seconds, std::function<void()> onTick, std::function<bool()> condition) {
    for (; seconds > 0 && !(condition && condition()); seconds -= GameTime::DeltaTime()) {
        if (onTick) onTick();
        co_await NextFrame();
    }
}

void EntityYield::Translate(GameEntity& entity, Vector3 direction, float distance, bool lookForward) {
    static const Symbol moving = "Moving";
    if (const float length = glm::length(direction); length > 0) direction /= length;
    if (entity.view && lookForward && direction != Vector3()) entity.view->lookDirection = direction;
    if (entity.view) entity.view->PlayRunning(moving);
    const Vector3 target = entity.Position() + direction * distance;
    entity.isometric->SetGroundedPosition(target);
    entity.isometric->SetAltitude(target.z);
}

Routine EntityYield::Move(Ref<GameEntity> entity, Vector3 target, float speed, bool lookForward) {
    if (speed <= 0) co_return co_await GameYield::Next();
    target.z = 0;
    for (bool arrived = false; entity && !arrived;) {
        const Vector3 way = target - entity->isometric->GroundedPosition();
        const float step = speed * GameTime::DeltaTime();
        arrived = step >= glm::length(way);
        Translate(*entity, way, arrived ? 0 : step, lookForward);
        if (arrived) entity->isometric->SetGroundedPosition(target);
        co_await GameYield::Next();
    }
}

Routine EntityYield::MoveWhile(Ref<GameEntity> entity, Vector2 velocity, bool lookForward,
                               std::function<bool(GameEntity&)> goesOn) {
    while (entity && goesOn(*entity)) {
        Translate(*entity, {velocity, 0}, glm::length(velocity) * GameTime::DeltaTime(), lookForward);
        co_await GameYield::Next();
    }
}

void CoroutineTimer::Subscribe() {
    if (!routine) routine = holder.StartRoutine(Tick());
    UpdateEvent.Raise();
}

void CoroutineTimer::Unsubscribe() {
    if (routine) holder.StopRoutine(std::exchange(routine, {}));
}

Routine CoroutineTimer::Tick() {
    while (true) {
        UpdateEvent.Raise();
        co_await Seconds(gap);
    }
}

}  // namespace Game
