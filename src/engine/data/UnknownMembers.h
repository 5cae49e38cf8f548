#pragma once

#include "engine/data/Types.h"

// As a field, it keeps what a JSON object has beyond the other fields of its record, and writes it back in its place.
// So it does for all that the record is made of, but for parts that have such a field of their own: those take along
// what they keep wherever they go. For data that a newer version of the game may have written.
struct UnknownMembers {
    struct Member {
        std::string name;
        std::string json;
        int place = 0;  // the number of fields before it
        // Of a known part that has unknown members inside; it has no `json`. What stands in a list goes by its content.
        std::vector<Member> inside;

        FIELDS(Member, name, json, place, inside)
    };
    std::vector<Member> members;

    FIELDS(UnknownMembers, members)
};
