/*
 * Plays clips on request: Play shows a clip at once and drops the queue, Step advances it and goes
 * on to the next queued clip when it ends. When nothing is left, playing turns false and the steps
 * stop.
 */
#include "engine/animation/ClipPlayer.h"

#include "engine/core/ComponentClass.h"

COMPONENT(ClipPlayer)

bool ClipPlayer::Play(Symbol name, float normalizedTime) {
    if (name.IsEmpty()) name = defaultClip;
    if (name.IsEmpty() && !Animations().clips.IsEmpty()) name = (*Animations().clips.begin()).key;
    // An unknown name changes nothing: the current clip and the queue go on.
    if (!HasClip(name)) return false;
    queue.clear();
    // On an inactive object the clip is shown but does not run.
    playing = Object().IsActiveInTree();
    Begin(name, normalizedTime, 0, false);
    Show();
    return true;
}

void ClipPlayer::PlayQueued(Symbol name) {
    if (!playing) Play(name);
    else if (HasClip(name)) queue.push_back(name);
}

void ClipPlayer::Stop() {
    playing = false;
    queue.clear();
}

void ClipPlayer::SetNormalizedTime(float share) {
    if (!clip) return;
    Begin(current, share, 0, false);
    Show();
}

float ClipPlayer::Length(Symbol name) const { return HasClip(name) ? Animations().clips.Find(name)->Length() : 0; }

void ClipPlayer::OnEnabled() {
    if (playAutomatically && !playing) Play();
    Wake();
}

void ClipPlayer::OnDisabled() {
    if (!Object().IsActiveInTree()) Stop();
}

bool ClipPlayer::Step(float seconds) {
    if (!clip) Stop();
    if (!playing) return false;
    const int begun = clipsBegun;
    Advance(seconds);
    // With negative seconds the clip runs towards 0 and ends there.
    if (begun != clipsBegun || clip->loop || (seconds < 0 ? time > 0 : !IsAtEnd())) return true;
    if (queue.empty()) return playing = false;
    Begin(queue.front(), 0, 0, false);
    queue.erase(queue.begin());
    return true;
}
