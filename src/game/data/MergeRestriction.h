#pragma once

#include <optional>

#include "game/data/EntityFilter.h"

namespace Game {

// zone: not while a zone of the entity holds something that the filter accepts.
// storageMatch: not with an entity whose storage shows the same as that of the one in the player's hand.
ENUM(MergeRestrictionType, zone, storageMatch)
ENUM(MergeRestrictionTarget, root = 1, neighbours = 2, all = -1)

// A reason not to merge that is asked about the entity in the player's hand, its neighbours, or both.
struct MergeRestriction {
    // {"type": "zone", "zone": "near", "filter": "Rock_0", "target": "root"}. None for an unknown type, and for what
    // is no object; one without a type throws DataError.
    static std::optional<MergeRestriction> FromJson(std::string_view json);

    MergeRestrictionType type = MergeRestrictionType::zone;
    MergeRestrictionTarget target = MergeRestrictionTarget::all;
    std::string zone;
    EntityFilter filter;
    std::string storage;
};

}  // namespace Game
