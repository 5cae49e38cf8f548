#pragma once

#include "engine/data/OrderedMap.h"
#include "engine/data/Types.h"

// What the player has, counted by name from the running game, and not by the code that saves it.
struct Holdings {
    // What a world's save keeps: "thing TYPE" on the board or inside another, "quest CHAIN", "mist NAME". What things
    // make by the clock is left out, and so is what they hold under the mist, which each load rolls anew.
    static Holdings OfWorld();
    // What is saved beside the worlds: "purse CURRENCY", "owed TYPE" on its way to the garden, levels, chests, gifts
    // and events.
    static Holdings OfProfile();

    int Of(std::string_view name) const;
    int SumOf(std::string_view prefix) const;
    // One "NAME 3 -> 4" for each that differs.
    std::vector<std::string> ChangesTo(const Holdings& later) const;

    OrderedMap<std::string, int> counts;

    FIELDS(Holdings, counts)
};
