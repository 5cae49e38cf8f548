#pragma once

#include "engine/core/Event.h"
#include "game/core/GameEntityComponent.h"
#include "game/core/view/EntityViewAnimation.h"
#include "game/core/view/PVSortLayer.h"

class SortingHandler;
class SpriteMeshRenderer;

namespace Game {

class IGameEntityAnimator;

// An entity's side of its view, and the door through which the rules show, shade and animate it. It is never saved.
// Its view is made when the entity is initialised; looks and presets may be set before.
class ViewComponent : public GameEntityComponent, public Referable {
public:
    ViewComponent();
    ~ViewComponent() override;

    GameEntityView* View() const;
    IGameEntityAnimator& Animator() const;
    ICarryContainer& CarryContainer() const;
    SpriteMeshRenderer* Shadow() const;

    Rect GetBounds() const;   // in the world, with room for all that a keeper may do
    Rect GetPicture() const;  // without that room
    bool IsOnScreen() const;  // always in a world without a camera
    Vector3 GetAimPoint() const;
    std::vector<Vector3> GetWorkPlaces() const;

    // ---- Looks ----

    // What is shown above the mist stays visible.
    bool Visible() const { return visible; }
    void SetVisible(bool value);
    bool IsLocked() const { return locked; }
    void SetLocked(bool value);
    bool IsSuperDry() const { return superDry; }
    void SetSuperDry(bool value);
    bool IsAboveMist() const { return aboveMist; }
    void SetAboveMist(bool value);
    void SortAboveMist();  // until the entity is sorted anew
    void PlayUnlock();

    Event<bool> VisibilityChangedEvent;
    Event<> OnMaterialChange;

    // The direction in which it looks, on the grid; zero until it has looked somewhere.
    Vector3 lookDirection{};
    void LookAt(Vector3 position);
    void LookBy(float deltaAngle);  // degrees, with the clock
    void LookMoreAtCamera();

    // ---- Animations ----

    // Moves to a position on the grid, including its altitude.
    EntityAnimationAwaiter MoveTo(Vector3 position, float duration, std::optional<Curve> ease = {});
    bool IsNotMoving() const { return moves == 0; }

    void PlayBornAnimation();
    void PlayBoughtAnimation();
    void AppearFromMistAnimation();
    EntityAnimationAwaiter PlayKeyObjectReward(Vector3 start, Vector3 cell, float curveTime);
    EntityAnimationAwaiter PlayDrop(const ICarryContainer& carryContainer);
    EntityAnimationAwaiter PlayDestroyAnimation(DisappearType type);
    Routine PlayTrigger(Symbol trigger);  // ends with the clip that the trigger starts

    void PlaySelectionAnimation();
    void PlayTapExtract();
    EntityAnimationAwaiter PlaySplash();

    void StartMergeReadyAnimation(Vector3 root);
    void StopMergeReadyAnimation();
    bool HasMergeAnimation() const { return hasMergeAnimation; }

    EntityAnimationAwaiter Play(EntityViewAnimation animation);
    void PlayRunning(Symbol runningBool);  // for this frame: "Moving", "Harvesting"

    // Each replaces the usual animation once.
    std::optional<EntityViewAnimation> BornAnimation, DestroyAnimation;
    bool bornAnimationRequired = false;

    // ---- Its place in the picture; EntityRenderingController changes it ----

    PVSortLayer SortLayer() const;
    int SortingOrder() const { return sortingOrder; }
    int SortingOffset() const { return sortingOffset; }
    SortingHandler* Sorting() const { return sorting.get(); }

private:
    friend class EntityRenderingController;
    friend class ShadowsController;

    void Attach(GameEntityView& made);
    void Detach();

    Ref<GameEntityView> view;
    std::unique_ptr<SortingHandler> sorting;
    Subscriptions whileAttached;
    Vector3 shadowLocalPosition{};
    int sortingOrder = 0, sortingOffset = 0;
    int moves = 0;
    bool visible = true, locked = false, superDry = false, aboveMist = false;
    bool hasMergeAnimation = false;
    bool toBeSorted = false, shadowFollows = false, shadowFalls = true;
};

}  // namespace Game
