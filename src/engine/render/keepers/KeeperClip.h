#pragma once

#include "engine/render/keepers/KeeperModel.h"

// One animation, for every keeper alike, as it lies in its package.
struct KeeperClip {
    enum class Arrival { Flowing, In, Out, Back };
    struct Key {
        float time = 0, value = 0, slope = 0;
        Arrival arrival = Arrival::Flowing;
    };
    // One move of one bone follows a range of the keys.
    struct Track {
        int firstKey = 0, keyCount = 0;
        int bone = 0;
        BoneMove move = BoneMove::Side;
        float factor = 1, delay = 0;
        enum class Kind {
            Plain,
            Loose,   // takes only what the keys went through during the delay
            Facing,  // is a share of the angle to the player
        } kind = Kind::Plain;
    };
    struct Timing {
        float length = 0;
        int loops = false;
    };

    KeeperClip() = default;
    explicit KeeperClip(std::string_view bytes);  // throws DataError for a damaged one

    // The angle is the one from the player to the keeper's face: some clips make it look at the player. Whoever needs
    // only the first bones saves the work for the others, which then keep still.
    KeeperPose At(float time, float angle, int bones = KeeperPose::maxBones) const;

    Timing timing;
    std::span<const Key> keys;
    std::span<const Track> tracks;
};
