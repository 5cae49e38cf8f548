#include "engine/render/keepers/KeeperClip.h"

#include <glm/gtx/easing.hpp>

#include "engine/render/Blocks.h"

namespace {

float ValueAt(std::span<const KeeperClip::Key> keys, float time) {
    const auto next = std::ranges::upper_bound(keys, time, {}, &KeeperClip::Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const KeeperClip::Key &from = next[-1], &to = *next;
    const float span = to.time - from.time, t = (time - from.time) / span, t2 = t * t, t3 = t2 * t;
    switch (to.arrival) {
    case KeeperClip::Arrival::In: return LerpUnclamped(from.value, to.value, glm::quadraticEaseIn(t));
    case KeeperClip::Arrival::Out: return LerpUnclamped(from.value, to.value, glm::quadraticEaseOut(t));
    case KeeperClip::Arrival::Back: return LerpUnclamped(from.value, to.value, glm::backEaseOut(t));
    case KeeperClip::Arrival::Flowing: break;
    }
    return LerpUnclamped(from.value, to.value, 3 * t2 - 2 * t3) +
           span * (from.slope * (t3 - 2 * t2 + t) + to.slope * (t3 - t2));
}

}  // namespace

KeeperClip::KeeperClip(std::string_view bytes) {
    BlockReader blocks(bytes);
    timing = blocks.One<Timing>();
    keys = blocks.Next<Key>();
    tracks = blocks.Next<Track>();
}

KeeperPose KeeperClip::At(float time, float angle) const {
    KeeperPose pose;
    const float toPlayer = 60 * std::sin(glm::radians(std::abs(angle)));  // over the shoulder, but no further
    const auto moment = [&](float t) { return timing.loops ? t - timing.length * std::floor(t / timing.length) : t; };
    for (const Track& track : tracks) {
        const auto own = keys.subspan(track.firstKey, track.keyCount);
        float value = ValueAt(own, moment(time - track.delay));
        if (track.kind == Track::Kind::Loose) value -= ValueAt(own, moment(time));
        if (track.kind == Track::Kind::Facing) value *= toPlayer;
        pose.At(track.bone, track.move) += value * track.factor;
    }
    return pose;
}
