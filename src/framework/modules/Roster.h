#pragma once

#include <algorithm>
#include <functional>
#include <source_location>

#include "engine/core/Log.h"
#include "engine/data/OrderedMap.h"

namespace Orvalib {

// Parts of the program that enrol themselves by name from their own source files, while one list gives their order.
template <class Entry>
struct Roster {
    std::string_view listFile, macro;  // where an error sends the developer
    struct Enrolled {
        Entry entry;
        std::source_location place;
    };
    OrderedMap<std::string, Enrolled> enrolled;

    // Calls visit(place, entry) in the order of the list. A name that is only listed, or only enrolled, is an error.
    template <class Visit, class NameOf = std::identity>
    void ForEachIn(const auto& list, const Visit& visit, NameOf nameOf = {}) const {
        for (const auto& place : list) {
            const std::string_view name = std::invoke(nameOf, place);
            if (const Enrolled* found = enrolled.Find(name)) visit(place, found->entry);
            else LogError("{} names {}, but no {} does", listFile, name, macro);
        }
        for (const auto [name, stray] : enrolled)
            if (!std::ranges::count(list, name, nameOf))
                LogError("{}:{}: {} has no place in {}", stray.place.file_name(), stray.place.line(), name, listFile);
    }
};

}  // namespace Orvalib
