#pragma once

#include <algorithm>

#include "engine/data/Types.h"
#include "framework/persistence/PKey.h"

namespace Orvalib {

// Brings the numbers of a loaded save into ranges in which the game can reckon with them. No honest save is changed by
// that; if this one is, the log says so and its slot is kept aside. The PersistenceManager does it for all that it
// loads.
class SavedNumbers {
public:
    static constexpr int largestCount = 1'000'000'000;                // two of them still add up in 32 bits
    static constexpr std::int64_t largestTime = 253'402'300'800'000;  // Unix ms of the year 10000

    explicit SavedNumbers(PKey slot) : slot(std::move(slot)) {}

    // All numbers at any depth, by their kind: counts, times, cells, sizes. It leaves alone the keys of maps, fields
    // whose names say that they are a hash or a limit, and types that have a saved form of their own.
    template <class T>
    void Bound(T& value, std::string_view name = "a number") {
        Visit(typeOf<T>, &value, name, {-largestCount, largestCount});
    }

    // One number that has a narrower range.
    template <class T>
    void Bound(T& number, std::string_view name, std::type_identity_t<T> least, std::type_identity_t<T> most) {
        if (number >= least && number <= most) return;
        Report(name);
        number = number < least ? least : most;
    }

private:
    struct Range {
        int least, most;
    };

    void Visit(const TypeInfo& type, void* value, std::string_view name, Range range);
    void Report(std::string_view name);

    const PKey slot;
    bool reported = false;
};

}  // namespace Orvalib
