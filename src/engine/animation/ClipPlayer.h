#pragma once

#include "engine/animation/AnimationPlayer.h"

// Plays the clips of a set when it is told to, one at a time. A clip that ends or is stopped leaves its fields as they
// are. Switching its object off stops it.
class ClipPlayer : public AnimationPlayer {
public:
    Symbol defaultClip;              // none: the first
    bool playAutomatically = false;  // whenever its object is switched on
    FIELDS(ClipPlayer, Inherited<AnimationPlayer>(*this), defaultClip, playAutomatically)

    // Plays a clip from the given share of its length. Returns false if there is no such clip.
    bool Play(Symbol name = {}, float normalizedTime = 0);
    void PlayQueued(Symbol name);  // after all that play or wait
    void Stop();
    void Rewind() { SetNormalizedTime(0); }
    void SetNormalizedTime(float share);

    bool IsPlaying() const { return playing; }
    bool IsPlaying(Symbol name) const { return playing && current == name; }
    bool HasClip(Symbol name) const { return Animations().clips.Contains(name); }
    float Length(Symbol name) const;  // 0 if there is no such clip

    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool Step(float seconds) override;

    std::vector<Symbol> queue;
    bool playing = false;
};
