#include "ui/tools/AnimationHooks.h"

#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/ParticleSystem.h"

namespace UI {

// Acts when the animator of its object leaves one of these states.
class StateExitHook : public Component {
public:
    std::vector<Symbol> states;
    FIELDS(StateExitHook, states)

    void OnCreated() override {
        Animator& animator = *Ref(Object().Get<Animator>());
        untilDestroyed += animator.StateLeftEvent.Subscribe([this, &animator](Symbol state) {
            if (std::ranges::count(states, state)) OnStateExit(animator, state);
        });
    }

private:
    virtual void OnStateExit(Animator& animator, Symbol state) = 0;
};

class OnAnimationExitHandler : public StateExitHook {
    void OnStateExit(Animator&, Symbol state) override {
        for (std::size_t i = 0; i < Object().Components().size(); ++i)
            if (auto* listener = dynamic_cast<IAnimationExitListener*>(Object().Components()[i].get()))
                listener->OnAnimationExit(state);
    }
};
COMPONENT(OnAnimationExitHandler)

class TurnOffAnimatorOnExit : public StateExitHook {
    void OnStateExit(Animator& animator, Symbol) override { animator.SetEnabled(false); }
};
COMPONENT(TurnOffAnimatorOnExit)

// Keeps the sparkles of equal cards out of step.
class RandomDelayBeforeParticlesOn : public Component {
public:
    std::vector<Ref<ParticleSystem>> particleSystems;
    float minDelay = 0, maxDelay = 1;
    FIELDS(RandomDelayBeforeParticlesOn, particleSystems, minDelay, maxDelay)

    void OnStart() override { StartRoutine(PlayLater()); }

private:
    Routine PlayLater() {
        co_await Seconds(Lerp(minDelay, maxDelay, Random::Cosmetic().Value()));
        for (const Ref<ParticleSystem>& particles : particleSystems) particles->Play();
    }
};
COMPONENT(RandomDelayBeforeParticlesOn)

}  // namespace UI
