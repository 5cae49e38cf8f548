#pragma once

#include "engine/animation/ClipPlayer.h"

// Waits for a clip player. Both end when the player is gone.
namespace Game::AnimationYield {

// Waits until the player has come to rest.
inline auto UntilPlaying(Ref<ClipPlayer> animation) {
    return Until([animation] { return !animation || !animation->IsPlaying(); });
}

// Plays the clip after those that play or wait, and ends with it.
inline Routine PlayCoroutine(Ref<ClipPlayer> animation, Symbol animationName) {
    animation->PlayQueued(animationName);
    co_await UntilPlaying(animation);
}

}  // namespace Game::AnimationYield
