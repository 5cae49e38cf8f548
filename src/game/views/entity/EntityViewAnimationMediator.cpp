#include "game/views/entity/EntityViewAnimationMediator.h"

#include "engine/animation/Tween.h"
#include "game/core/GameEntity.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {

struct RequestedAnimation {
    explicit RequestedAnimation(EntityViewAnimation animation) : animation(std::move(animation)) {}

    EntityViewAnimation animation;
    EntityViewAnimationMediator* mediator = nullptr;  // until it has stopped
    bool started = false;
    Tween sequence;
    std::vector<std::function<void()>> onStopped;
    Completion stopped, completed;
};

namespace {

using Kind = EntityViewAnimation::Kind;

struct Rule {
    Kind kind;
    bool needsEntity = false;
    std::optional<Kind> cannotPlayAfter = {};
    std::optional<Kind> alwaysMixWith = {};
    std::optional<Kind> notFinishPrevious = {};
};

const Rule rules[] = {
    {.kind = Kind::Born, .cannotPlayAfter = Kind::Born, .alwaysMixWith = Kind::MoveTo},
    {.kind = Kind::MoveTo, .needsEntity = true, .alwaysMixWith = Kind::Born, .notFinishPrevious = Kind::MoveTo},
    {.kind = Kind::StartMergeReady, .needsEntity = true, .cannotPlayAfter = Kind::StartMergeReady},
    {.kind = Kind::StopMergeReady, .needsEntity = true},
    {.kind = Kind::TapExtract, .cannotPlayAfter = Kind::Selection},
    {.kind = Kind::Drop, .needsEntity = true},
    {.kind = Kind::KeyObjectReward, .needsEntity = true},
};

Rule RuleOf(Kind kind) {
    const auto found = std::ranges::find(rules, kind, &Rule::kind);
    return found == std::end(rules) ? Rule{kind} : *found;
}

Kind KindOf(const std::shared_ptr<RequestedAnimation>& requested) { return requested->animation.kind; }

Completion& Done() {
    static Completion done;
    done.Complete();
    return done;
}

}  // namespace

Completion& EntityAnimationAwaiter::TaskStopped() const { return animation ? animation->stopped : Done(); }
Completion& EntityAnimationAwaiter::TaskCompleted() const { return animation ? animation->completed : Done(); }

void EntityAnimationAwaiter::OnStopped(std::function<void()> callback) const {
    if (animation && animation->mediator) animation->onStopped.push_back(std::move(callback));
    else callback();
}

void EntityAnimationAwaiter::Kill() const {
    if (animation && animation->mediator) animation->mediator->Destroy(animation, false);
}

void EntityViewAnimationMediator::SetEntity(GameEntity* newEntity) { entity = newEntity; }

EntityAnimationAwaiter EntityViewAnimationMediator::Play(EntityViewAnimation animation, bool mix) {
    const Rule rule = RuleOf(animation.kind);
    const auto requested = std::make_shared<RequestedAnimation>(std::move(animation));
    requested->mediator = this;
    const bool mixing =
        mix || std::ranges::all_of(currentAnimations, [&](Kind kind) { return kind == rule.alwaysMixWith; }, KindOf);
    const bool impossible =
        (rule.needsEntity && !entity) || (rule.kind == Kind::Disappear && !view.Object().IsActive());
    if (impossible || Refuses(rule.kind, mixing)) {
        Stop(requested, false);
        return EntityAnimationAwaiter(requested);
    }

    // Add the new animation before ending the others: their waiters may request another one or destroy the view.
    const auto replaced = currentAnimations;
    currentAnimations.push_back(requested);
    for (const auto& running : replaced)
        if (!mixing || KindOf(running) == rule.kind) Destroy(running, KindOf(running) != rule.notFinishPrevious);
    Start(requested);
    return EntityAnimationAwaiter(requested);
}

bool EntityViewAnimationMediator::Refuses(Kind kind, bool mixing) const {
    return std::ranges::any_of(
        currentAnimations,
        [&](Kind running) {
            return running == RuleOf(kind).cannotPlayAfter || (!mixing && running == Kind::Disappear);
        },
        KindOf);
}

void EntityViewAnimationMediator::StartWaiting() {
    for (const auto& requested : std::vector(currentAnimations)) Start(requested);
}

void EntityViewAnimationMediator::Start(const std::shared_ptr<RequestedAnimation>& requested) {
    if (!requested->mediator || !view.Object().IsActive() || std::exchange(requested->started, true)) return;
    StartedEvent.Raise(KindOf(requested));
    const auto complete = [this, weak = std::weak_ptr(requested)] {
        if (const auto running = weak.lock(); running && running->mediator) Stop(running, true);
    };

    const EntityViewAnimation& animation = requested->animation;
    IGameEntityAnimator& animator = view.EntityAnimator();
    for (const Symbol trigger : {animation.trigger, animation.triggerFallback}) {
        if (!animator.HasTrigger(trigger)) continue;
        animator.Trigger(trigger);
        return animator.WaitForNextAnimationEnd(complete);
    }
    requested->sequence = Tween::Sequence(view).OnComplete(complete);
    animation.createTweens(requested->sequence, view, entity.Get());
}

void EntityViewAnimationMediator::Finish() {
    if (std::ranges::count(currentAnimations, Kind::Disappear, KindOf)) return;
    for (const auto& running : std::vector(currentAnimations)) Destroy(running, true);
}

void EntityViewAnimationMediator::Abort() {
    while (HasAnimations()) Destroy(currentAnimations.front(), false);
}

void EntityViewAnimationMediator::Destroy(std::shared_ptr<RequestedAnimation> requested, bool complete) {
    requested->sequence.OnComplete({}).Kill(complete);
    Stop(std::move(requested), false);
}

void EntityViewAnimationMediator::Stop(std::shared_ptr<RequestedAnimation> requested, bool completed) {
    if (!std::exchange(requested->mediator, nullptr)) return;
    std::erase(currentAnimations, requested);
    for (const auto& callback : std::exchange(requested->onStopped, {})) Guard(callback);
    requested->stopped.Complete();
    if (completed) requested->completed.Complete();
    else requested->completed.Cancel();
}

}  // namespace Game
