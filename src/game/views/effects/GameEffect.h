#pragma once

#include "engine/core/Event.h"
#include "engine/render/SortingHandler.h"
#include "framework/modules/BaseComponent.h"
#include "game/data/Cell.h"

class CanvasGroup;
class PoolList;

namespace Game {

class GameEntity;

ENUM(EffectSort, Absolute_floor, Relative_back, Relative_front, Relative_semiFront, Absolute_overlap, Absolute_middle)

// Puts what is no entity on the board: a sparkle, a highlight, a bar, a label. It stands at a position of the grid or
// at an entity, and is sorted as the entities are.
class GameEffect : public Orvalib::BaseComponent {
public:
    using Sort = EffectSort;

    Sort Sorting = Sort::Absolute_floor;  // the relative ones are drawn in the target's layer and row
    bool Snapping = false;                // to whole cells
    bool Grounded = false;
    bool follow = false;
    bool canHasPivotOffset = false;  // in the middle of a target that takes several cells
    Vector3 correction{};            // on the grid
    Vector3 absoluteCorrection{};    // in the world
    int SortingOffset = 0;

    FIELDS(GameEffect, Sorting, Snapping, Grounded, follow, canHasPivotOffset, correction, absoluteCorrection,
           SortingOffset)

    GameEntity* Target() const;
    // Moves to the entity. With none it stays where it is.
    virtual void SetTarget(GameEntity* entity);
    void Reset();

    // Sets the position, applying snapping, grounding and corrections.
    void SetPosition(Vector3 position);
    // The position on the grid, without those adjustments.
    Vector3 Position() const;
    void Place(Vector3 position);

    void UpdateSortingSettings();
    int GetSortingOrder() const { return sortHandler->SortingOrder(); }

    Event<> PositionUpdateEvent;
    Event<> TargetLostEvent;  // what it followed was removed, and it has switched itself off

    void OnCreated() override { sortHandler.emplace(*this); }
    void OnEnabled() override { UpdateSortingSettings(); }
    void OnDestroyed() override { Reset(); }

private:
    void LoseTarget();
    void Resort();

    Ref<GameEntity> target;
    std::optional<SortingHandler> sortHandler;
    Vector3 pivotOffset{};
    Subscriptions following;
};

// What all things on the board that are no entities have in common: their GameEffect, and a way back to their pool.
class EffectView : public Orvalib::BaseComponent {
public:
    GameEffect& Root() const { return *root; }

    // Returns it to its initial state, so that it can be used again.
    virtual void Reset() { root->Reset(); }
    // Without a pool it is destroyed.
    void RemoveToPool();

    void OnCreated() override;

protected:
    // Fades over seconds of game time, at one full alpha a second; a shorter fade drops the rest at its end.
    static Routine Fade(Ref<CanvasGroup> group, float duration);
    // Called after its routines have stopped. An override must answer whoever waits for the effect.
    virtual void OnTargetLost() { RemoveToPool(); }

private:
    friend class EffectsController;

    GameEffect* root = nullptr;
    Ref<PoolList> pool;
    Subscription targetLost;
};

}  // namespace Game
