#pragma once

#include "engine/data/MathFields.h"
#include "framework/modules/BaseComponent.h"

namespace Game {

class GameEntity;
class IGameEntityAnimator;

// An extender: a component on the root of an entity's view that shows one more thing about the entity. A view in the
// interface has no entity, and its extenders are never initialised.
class GameEntityViewComponent : public Orvalib::BaseComponent {
public:
    void Init(GameEntity& entity, IGameEntityAnimator& animator);

    // After Init, and whenever the view is shown again. What it adds to `whileShown` ends when that is hidden.
    virtual void Subscribe() {}
    virtual void Unsubscribe() { whileShown.Clear(); }
    virtual void OnRemove() {}  // the entity leaves the board
    virtual void Reset() {}     // the view goes, or goes back to its pool

    // Throws when its template lacks something.
    virtual void CheckAssertions() const {}

protected:
    virtual void OnInit(GameEntity&) {}

    IGameEntityAnimator* entityAnimator = nullptr;
    Ref<GameEntity> gameEntity;
    Subscriptions whileShown;
};

// For extenders that work in every frame of the world, hidden or not; under a time lock there is none.
class IUpdatable {
public:
    virtual void OnWorldUpdate() = 0;

protected:
    ~IUpdatable() = default;
};

class ILateUpdatable {
public:
    virtual void OnWorldLateUpdate() = 0;

protected:
    ~ILateUpdatable() = default;
};

// For extenders that only watch a value which seldom changes. On a large board they take turns, a few frames apart.
class IWatcher {
public:
    virtual void Watch() = 0;

protected:
    ~IWatcher() = default;
};

// Says where effects that are aimed at the entity go.
class IAimPivot {
public:
    virtual Vector3 GetAimPoint() const = 0;

protected:
    ~IAimPivot() = default;
};

// Where a view shows what its entity carries, as seen from another object.
class ICarryContainer {
public:
    virtual void Clear(bool removePool) = 0;
    virtual Vector3 GetPosition(const SceneObject& space) const = 0;
    virtual Vector3 GetScale(const SceneObject& space) const = 0;

protected:
    ~ICarryContainer() = default;
};

// For a view without a container: what it carries is where the view is.
class DummyCarryContainer final : public ICarryContainer {
public:
    explicit DummyCarryContainer(const SceneObject& node) : node(node) {}

    void Clear(bool) override {}
    Vector3 GetPosition(const SceneObject& space) const override;
    Vector3 GetScale(const SceneObject& space) const override;

private:
    const SceneObject& node;
};

// The places around an entity at which keepers work: x and y in the view's space, z the height above the ground.
class WorkersLayoutView : public GameEntityViewComponent {
public:
    std::vector<Vector3> places;
    FIELDS(WorkersLayoutView, places)
};

}  // namespace Game
