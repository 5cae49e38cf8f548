#pragma once

#include "engine/core/Event.h"
#include "game/core/view/EntityViewAnimation.h"

namespace Game {

// The animations of one view. A new one takes the others to their end and replaces them, but
//
//   - a birth and a move run side by side, and a move leaves the move before it where it stands
//   - no birth follows a birth, no pulse a pulse, no tap a selection
//   - nothing replaces or stops a disappearing
//
// On a hidden view an animation waits until the view is shown; only a disappearing is over at once.
class EntityViewAnimationMediator {
public:
    explicit EntityViewAnimationMediator(GameEntityView& view) : view(view) {}

    // With `mix` the animation replaces only running ones of its own kind.
    EntityAnimationAwaiter Play(EntityViewAnimation animation, bool mix = false);
    bool HasAnimations() const { return !currentAnimations.empty(); }

    Event<EntityViewAnimation::Kind> StartedEvent;

    // ---- For the view ----
    void SetEntity(GameEntity* entity);
    void StartWaiting();
    void Finish();  // all go to their end
    void Abort();   // all stop where they are, a disappearing too

private:
    friend class EntityAnimationAwaiter;

    bool Refuses(EntityViewAnimation::Kind kind, bool mixing) const;
    void Start(const std::shared_ptr<RequestedAnimation>& requested);
    void Destroy(std::shared_ptr<RequestedAnimation> requested, bool complete);
    void Stop(std::shared_ptr<RequestedAnimation> requested, bool completed);

    GameEntityView& view;
    Ref<GameEntity> entity;
    std::vector<std::shared_ptr<RequestedAnimation>> currentAnimations;
};

}  // namespace Game
