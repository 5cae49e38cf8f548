#pragma once

#include "engine/core/Event.h"
#include "engine/data/Symbol.h"
#include "game/views/entity/GameEntityViewComponent.h"

class Animator;
class KeeperRenderer;

namespace Game {

class Collider2D;

// Lets a keeper's model act out the state machine of its view: each state is named after a clip of the model.
// A keeper that is idle in the air keeps beating its wings. Fingers touch the model where its clip carries it.
class KeeperView : public GameEntityViewComponent, public IUpdatable {
public:
    void OnCreated() override;
    void OnWorldUpdate() override;

private:
    Symbol ClipFor(Symbol state) const;
    void Play(Symbol clip);

    Ref<Animator> animator;
    Ref<KeeperRenderer> model;
    Ref<Collider2D> touched;
    Rect reach;  // of fingers, while it stands
    Subscription states;
};

// Turns a keeper's model to where its entity looks, though never so far that the player sees only its back. A turn goes
// on while the world stands still.
class Rotation3dAnimator : public GameEntityViewComponent {
public:
    // Degrees between a direction on the grid and the screen's downward one; below 0 towards the right.
    static float GetCameraRelativeAngle(Vector3 lookDirection);
    // The angle at which the model is shown for such a relative angle.
    static float ShownAngle(float relativeAngle);

    void OnUpdate() override;

private:
    void OnInit(GameEntity& entity) override;

    Ref<KeeperRenderer> model;
    Vector3 seenDirection{};
    float goal = 0;  // the angle for that direction
};

}  // namespace Game
