#pragma once

#include "engine/core/Event.h"
#include "game/views/sound/SoundManager.h"

namespace Game {

// Plays a sound whenever the Animator of its object enters one of these states.
class StateSounds : public Component {
public:
    OrderedMap<Symbol, Sfx> sounds;
    FIELDS(StateSounds, sounds)

    void OnCreated() override;

private:
    Subscription states;
};

}  // namespace Game
