#pragma once

#include "engine/data/MathFields.h"

// How a picture is shaded: it is made grey, multiplied by the colour, and the offset is added. Locked, dried out or
// flashing things differ only in these values, so all are drawn in one go.
struct Look {
    Color color;
    Color offset{0, 0, 0, 0};  // its alpha means nothing
    float grey = 0;
    bool additive = false;  // brightens what is behind, like light

    // Combines two looks: this one is applied first, then the outer one.
    Look Under(const Look& outer) const {
        return {color * outer.color, offset * outer.color + outer.offset, grey + outer.grey - grey * outer.grey,
                additive || outer.additive};
    }

    bool operator==(const Look&) const = default;
    FIELDS(Look, color, offset, grey, additive)
};
