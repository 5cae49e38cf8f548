#pragma once

#include <vector>

#include "engine/data/Types.h"

// The usual ways from 0 to 1. Step stays at 0 until the very end.
ENUM(Ease, Linear, Step, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuint,
     OutQuint, InOutQuint, InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack, OutElastic, OutBounce)

float Eased(Ease ease, float share);

// A value over time: the ease of a tween, a track of a clip, a designer's function. Before its first key and after its
// last one it stands still. Content writes it as the name of an ease, or as keys of time and value:
//
//     OutBack
//     0 0, 0.4 1.2, 1 1                   smooth, never overshooting a key; two keys make a straight line
//     0 0, 0.4 1.2 OutQuad, 1 1 InSine    with the ease by which a key is reached
//     0 0 0 3, 1 1 0 0                    with the slopes into and out of a key
class Curve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        float inTangent = 0;
        float outTangent = 0;
        std::optional<Ease> ease = {};  // instead of the tangents, on the way to this key
    };

    Curve(Ease ease = Ease::Linear) : ease(ease) {}  // from (0, 0) to (1, 1)
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}
    explicit Curve(std::string_view text) { FromText(text); }

    float Evaluate(float time) const;
    float EndTime() const { return keys.empty() ? 1 : keys.back().time; }
    const std::vector<Key>& Keys() const { return keys; }

    std::string ToText() const;
    void FromText(std::string_view text);

private:
    Ease ease = Ease::Linear;  // while there are no keys
    std::vector<Key> keys;
};
