/*
 * Reads an animation from its bytes and works out the pose of a keeper at a given time. The
 * constructor checks all keys and tracks, so that At can go through them without checks of its
 * own. At adds up the tracks, each of which gets its value from ValueAt.
 */
#include "engine/render/keepers/KeeperClip.h"

#include <glm/gtx/easing.hpp>

#include "engine/content/AssetCheck.h"
#include "engine/render/Blocks.h"

namespace {

// Before the first key and after the last, their values hold. There must be at least one key,
// which CheckTrack sees to.
float ValueAt(std::span<const KeeperClip::Key> keys, float time) {
    const auto next = std::ranges::upper_bound(keys, time, {}, &KeeperClip::Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const KeeperClip::Key &from = next[-1], &to = *next;
    const float span = to.time - from.time, t = (time - from.time) / span, t2 = t * t, t3 = t2 * t;
    // The later key decides how the stretch before it is passed. Back overshoots its goal, hence
    // the unclamped mix.
    switch (to.arrival) {
    case KeeperClip::Arrival::In: return LerpUnclamped(from.value, to.value, glm::quadraticEaseIn(t));
    case KeeperClip::Arrival::Out: return LerpUnclamped(from.value, to.value, glm::quadraticEaseOut(t));
    case KeeperClip::Arrival::Back: return LerpUnclamped(from.value, to.value, glm::backEaseOut(t));
    case KeeperClip::Arrival::Flowing: break;
    }
    // Slopes are per unit of time, so they are scaled by the span. From 0 to 10 in a span of 2, t
    // = .25 gives 1.5625 with flat slopes; a first slope of 4 adds 1.125.
    return LerpUnclamped(from.value, to.value, 3 * t2 - 2 * t3) +
           span * (from.slope * (t3 - 2 * t2 + t) + to.slope * (t3 - t2));
}

void CheckTrack(const KeeperClip::Track& track, std::span<const KeeperClip::Key> keys) {
    // Subtracting avoids the overflow that firstKey + keyCount could have. This must pass before
    // the subspan below is taken.
    CheckAsset(track.firstKey >= 0 && track.keyCount > 0 && track.keyCount <= std::ssize(keys) - track.firstKey,
               "a track names keys that the clip lacks");
    CheckAsset(IsUpTo(track.bone, KeeperPose::maxBones - 1) && IsUpTo(track.move, BoneMove::Size) &&
                   IsUpTo(track.kind, KeeperClip::Track::Kind::Facing),
               "a track names an unknown bone, move or kind");
    CheckAsset(AreModest(track.factor, track.delay), "a track has a wild number");
    const auto own = keys.subspan(track.firstKey, track.keyCount);
    // Equal times fail too, as ValueAt divides by the span between two keys.
    CheckAsset(std::ranges::adjacent_find(own, std::greater_equal(), &KeeperClip::Key::time) == own.end(),
               "the times of a track do not rise");
}

const AssetCheck check("KeeperClip", [](std::string_view bytes) { KeeperClip{bytes}; });

}  // namespace

// Keys and tracks are spans and own nothing, so the memory behind them must outlive the clip.
KeeperClip::KeeperClip(std::string_view bytes) {
    BlockReader blocks(bytes);
    timing = blocks.One<Timing>();
    keys = blocks.Next<Key>();
    tracks = blocks.Next<Track>();

    CheckAsset(AreModest(timing.length) && timing.length >= 0.001f, "a clip has no length");
    for (const Key& key : keys)
        CheckAsset(AreModest(key.time, key.value, key.slope) && IsUpTo(key.arrival, Arrival::Back),
                   "a key has a wild number");
    for (const Track& track : tracks) CheckTrack(track, keys);
}

KeeperPose KeeperClip::At(float time, float angle, int bones) const {
    KeeperPose pose;
    const float toPlayer = 60 * std::sin(glm::radians(std::abs(angle)));  // over the shoulder, but no further
    // floor also wraps times before zero, which a delay brings about: with a length of 2, -.5
    // becomes 1.5.
    const auto moment = [&](float t) { return timing.loops ? t - timing.length * std::floor(t / timing.length) : t; };
    for (const Track& track : tracks) {
        if (track.bone >= bones) continue;
        const auto own = keys.subspan(track.firstKey, track.keyCount);
        float value = ValueAt(own, moment(time - track.delay));
        // If the value rose from 10 to 30 during the delay, this leaves -20: the bone lags behind,
        // and comes to rest when the keys do.
        if (track.kind == Track::Kind::Loose) value -= ValueAt(own, moment(time));
        if (track.kind == Track::Kind::Facing) value *= toPlayer;
        pose.At(track.bone, track.move) += value * track.factor;
    }
    return pose;
}
