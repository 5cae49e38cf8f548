#include "game/views/sound/StateSounds.h"

#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"

namespace Game {

COMPONENT(StateSounds)

void StateSounds::OnCreated() {
    Animator* animator = Object().Get<Animator>();
    if (!animator) return LogError("{} has sounds for states, but no Animator", Object().Path());
    states = animator->StateEnteredEvent.Subscribe([this](Symbol state) {
        if (const Sfx* sound = sounds.Find(state)) SoundManager::playSfx(*sound);
    });
}

}  // namespace Game
