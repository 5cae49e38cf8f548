#pragma once

#include <functional>

#include "engine/animation/Animator.h"
#include "engine/core/Event.h"
#include "engine/data/Symbol.h"
#include "game/views/entity/GameEntityViewComponent.h"

namespace Game {

// What the game may say to the clips of any entity. A view answers those that its animations declare.
struct AnimatorTrigger {
    static inline const Symbol HarvestComplete = "HarvestComplete", Creation = "Creation",
                               CreationSpecial = "CreationSpecial", Disappear = "Disappear",
                               DisappearByPurchase = "DisappearByPurchase", Shake = "Shake", Bored = "Bored",
                               IdleAction = "IdleAction", Attention = "Attention", TapExtract = "TapExtract",
                               Applause_1 = "Applause_1", Applause_2 = "Applause_2", Sault_1 = "Sault_1",
                               Sault_2 = "Sault_2", Greeting = "Greeting", Awake = "Awake";
};
struct AnimatorBool {
    static inline const Symbol IsSleeping = "IsSleeping", LookAtUser = "LookAtUser", Held = "Held";
};
struct AnimatorRunningBool {
    static inline const Symbol Moving = "Moving", Engineering = "Engineering", Harvesting = "Harvesting",
                               BeingHarvested = "BeingHarvested";
};

// Every view has one animator. This one has no clips and ignores all it is told.
class IGameEntityAnimator : public GameEntityViewComponent {
public:
    virtual bool HasTrigger(Symbol) const { return false; }
    virtual void Trigger(Symbol) {}

    virtual void SetBool(Symbol, bool) {}
    virtual bool GetBool(Symbol) const { return false; }

    // Sets an animator bool that stays on only while Play is called in every frame of the world. It reads as on from
    // the next frame.
    virtual void Play(Symbol) {}
    virtual bool IsPlaying(Symbol) const { return false; }

    // Also ends when the view is hidden or goes.
    virtual Routine WaitForNextAnimationEnd() { co_return; }
    void WaitForNextAnimationEnd(std::function<void()> callback);

private:
    Routine CallAtEnd(std::function<void()> callback);

    RoutineHolder waits;  // those of the component would end unanswered when the view is hidden
};

class GameEntityDummyAnimator : public IGameEntityAnimator {};

// Drives a state machine. A view whose machine knows the trigger Shake does so now and then by itself.
class GameEntityAnimator : public IGameEntityAnimator, public ILateUpdatable {
public:
    Ref<Animator> animator;  // none: the one on the same object, if there is one
    FIELDS(GameEntityAnimator, animator)

    bool HasTrigger(Symbol trigger) const override;
    void Trigger(Symbol trigger) override;
    void SetBool(Symbol name, bool value) override;
    bool GetBool(Symbol name) const override;
    void Play(Symbol runningBool) override;
    bool IsPlaying(Symbol runningBool) const override;
    using IGameEntityAnimator::WaitForNextAnimationEnd;
    Routine WaitForNextAnimationEnd() override;

    void OnWorldLateUpdate() override;
    void OnCreated() override;
    void OnEnabled() override;

private:
    struct Flag {
        Symbol name;
        bool value = false;
        bool renewed = false;
    };

    void Push(const Flag& flag);
    Routine ShakeAtRandom();

    std::vector<Flag> bools, runningBools;
};

ENUM(AnimatorTriggerEnum, Creation, Destruction)

// For a view that only has a clip for coming and one for going, on a clip player.
class GameEntityLegacyTriggerAnimator : public IGameEntityAnimator {
public:
    OrderedMap<AnimatorTriggerEnum, Symbol> animations;
    FIELDS(GameEntityLegacyTriggerAnimator, animations)

    bool HasTrigger(Symbol trigger) const override { return ClipFor(trigger); }
    void Trigger(Symbol trigger) override;
    using IGameEntityAnimator::WaitForNextAnimationEnd;
    Routine WaitForNextAnimationEnd() override;
    void Reset() override;

private:
    const Symbol* ClipFor(Symbol trigger) const;
};

// Tells while the state machine on its object is in a certain state.
class FeatureVisibilityStateBehaviour : public Component {
public:
    Symbol state;
    FIELDS(FeatureVisibilityStateBehaviour, state)

    Event<bool> FeatureIsVisibleEvent;

    void OnCreated() override;

private:
    Subscriptions subscriptions;
};

}  // namespace Game
