#pragma once

#include "engine/data/Types.h"

// As a field, it keeps what a JSON object has beyond the other fields of its record, and writes it back in its place.
// For data that a newer version of the game may have written.
struct UnknownMembers {
    struct Member {
        std::string name;
        std::string json;
        int place = 0;  // the number of fields before it

        FIELDS(Member, name, json, place)
    };
    std::vector<Member> members;

    FIELDS(UnknownMembers, members)
};
