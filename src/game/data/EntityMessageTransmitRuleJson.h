#pragma once

#include <string>

#include "game/data/EntityMessage.h"
#include "game/data/TextHash.h"

namespace Game {

// A rule as a table or a configuration writes it, with the name of its zone in place of the hash.
struct EntityMessageTransmitRuleJson {
    EntityMessageTransmitRule Parsed() const {
        return {.source = source,
                .transmit = transmit,
                .hasZone = !zone.empty(),
                .zoneHash = zone.empty() ? 0 : TextHash(zone)};
    }

    EntityMessage source{}, transmit{};
    std::string zone;  // empty: the entity says it to itself

    FIELDS(EntityMessageTransmitRuleJson, source, transmit, zone)
};

}  // namespace Game
