#pragma once

#include <functional>

#include "app/GameTime.h"

namespace Game {

class GameEntity;

// Waits for routines that stand still with the world while a dialog pauses it.
namespace GameYield {

// The next frame in which game time runs.
inline auto Next() {
    return Until([] { return !App::GameTime::Pause(); });
}

// Waits until the condition has held, and then until game time runs.
Routine WaitFor(std::function<bool()> condition);
// Seconds of game time. `onTick` runs in every frame before the end, paused or not; `condition` ends the wait early.
Routine WaitFor(float seconds, std::function<void()> onTick = {}, std::function<bool()> condition = {});

}  // namespace GameYield

// Walking. Speeds are cells a second; a walk ends when its entity is gone.
namespace EntityYield {

void Translate(GameEntity& entity, Vector3 direction, float distance, bool lookForward);
// Along the ground, at the altitude that the entity has. Without a speed it ends in the next frame, where it began.
Routine Move(Ref<GameEntity> entity, Vector3 target, float speed, bool lookForward);
Routine MoveWhile(Ref<GameEntity> entity, Vector2 velocity, bool lookForward, std::function<bool(GameEntity&)> goesOn);

}  // namespace EntityYield

// Ticks at once and then after every gap of engine time, paused or not: for countdowns on the screen.
class CoroutineTimer {
public:
    CoroutineTimer(RoutineHolder& holder, float gap) : holder(holder), gap(gap) {}
    ~CoroutineTimer() { Unsubscribe(); }

    // Starts the ticking unless it runs already; either way it ticks once more.
    void Subscribe();
    void Unsubscribe();

    Event<> UpdateEvent;

private:
    Routine Tick();

    RoutineHolder& holder;
    const float gap;
    RoutineRef routine;
};

}  // namespace Game
