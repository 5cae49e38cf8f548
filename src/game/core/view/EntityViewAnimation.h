#pragma once

#include <functional>
#include <memory>

#include "engine/animation/Curve.h"
#include "engine/core/Math.h"
#include "engine/core/Routine.h"
#include "engine/data/Symbol.h"

class Tween;

namespace Game {

class GameEntity;
class GameEntityView;
class ICarryContainer;
struct RequestedAnimation;
enum class DisappearType;

// One thing that happens to an entity's view. If the view's animator knows the trigger, it plays a clip; otherwise
// tweens do. The kind decides what it may run beside.
struct EntityViewAnimation {
    enum class Kind {
        AppearFromMist,
        Born,
        Bought,
        Disappear,
        Drop,
        KeyObjectReward,
        MoveTo,
        Selection,
        Splash,
        StartMergeReady,
        StopMergeReady,
        TapExtract
    };

    Kind kind;
    std::function<void(Tween& sequence, GameEntityView& view, GameEntity* entity)> createTweens;
    Symbol trigger = {};
    Symbol triggerFallback = {};
};

// Positions are on the grid; a grounded move leaves the altitude alone.
EntityViewAnimation EntityViewAnimationMoveTo(Vector3 position, float duration, bool grounded,
                                              std::optional<Curve> ease = {});
EntityViewAnimation EntityViewAnimationBorn(bool special = false);
EntityViewAnimation EntityViewAnimationDisappear(DisappearType type);
EntityViewAnimation EntityViewAnimationAppearFromMist();
EntityViewAnimation EntityViewAnimationBought();
EntityViewAnimation EntityViewAnimationDrop(const ICarryContainer& carryContainer, const GameEntityView& view);
EntityViewAnimation EntityViewAnimationKeyObjectReward(Vector3 start, Vector3 cell, float curveTime);
EntityViewAnimation EntityViewAnimationSelection();
EntityViewAnimation EntityViewAnimationTapExtract();
EntityViewAnimation EntityViewAnimationSplash(float strength = 0.67f, float scale = 1.11f);
EntityViewAnimation EntityViewAnimationStartMergeReady(Vector3 root);
EntityViewAnimation EntityViewAnimationStopMergeReady();

// Follows an animation that was asked for. Whoever waits always gets an answer, also when the animation is refused,
// replaced, or its view goes. An empty one has completed already.
//
//     co_await entity.view->PlayDestroyAnimation().TaskStopped();
class EntityAnimationAwaiter {
public:
    EntityAnimationAwaiter() = default;
    explicit EntityAnimationAwaiter(std::shared_ptr<RequestedAnimation> animation) : animation(std::move(animation)) {}

    Completion& TaskStopped() const;    // for whatever reason
    Completion& TaskCompleted() const;  // cancelled if it stops before its end
    bool HasStopped() const { return TaskStopped().HasEnded(); }
    // The callback runs before the waiting routines go on, or at once if the animation has stopped.
    void OnStopped(std::function<void()> callback) const;

    void Kill() const;  // where it is

private:
    std::shared_ptr<RequestedAnimation> animation;
};

}  // namespace Game
