#pragma once

#include "engine/data/OrderedMap.h"
#include "engine/data/Types.h"

// What the player has, counted by name from the running game, and not by the code that saves it.
struct Holdings {
    // What a world's save keeps: "thing TYPE" on the board or inside another, "quest CHAIN", "mist NAME", the "heal" in
    // the land. What things make by the clock is left out, as is what drifts by on the wind, and so is what they hold
    // on dry land or under the mist, which each load rolls anew.
    static Holdings OfWorld();
    // What is saved beside the worlds: "purse CURRENCY", "owed TYPE" on its way to the garden, levels, chests, gifts
    // and events.
    static Holdings OfProfile();

    int Of(std::string_view name) const;
    int SumOf(std::string_view prefix) const;

    struct Change {
        std::string name;
        int from = 0, to = 0;
    };
    using Changes = std::vector<Change>;
    Changes ChangesTo(const Holdings& later) const;
    static std::string Tell(const Changes& changes);

    OrderedMap<std::string, int> counts;

    FIELDS(Holdings, counts)
};
