#pragma once

#include <string>
#include <vector>

#include "engine/data/OrderedMap.h"
#include "engine/data/Types.h"

namespace App {

// Numbers for the rows of an event's table, under which saves remember what was taken and bought. Whoever runs the game
// may change the table while the event runs. Rows that give the same in the same order keep their numbers; another row
// is known by its place between them, or else by what it gives. A row that is gone keeps its number, too.
struct KnownRows {
    // To be called at the start, with what each row gives. Answers whether anything has changed.
    bool Follow(const std::vector<std::string>& table);
    int NumberOf(int row) const { return row >= 0 && row < std::ssize(numbers) ? numbers[row] : row; }

    std::vector<std::string> gives;  // by number
    std::vector<int> numbers;        // of the rows in their order at the latest start

    bool operator==(const KnownRows&) const = default;
    FIELDS(KnownRows, gives, numbers)
};

// What the rows of an island's table give, by their places.
template <class Row>
std::vector<std::string> GiftsOf(const OrderedMap<int, Row>& table) {
    std::vector<std::string> gifts;
    for (const auto [place, row] : table) {
        if (place < 0) continue;
        if (place >= std::ssize(gifts)) gifts.resize(place + 1);
        gifts[place] = row.dropFormula;
    }
    return gifts;
}

}  // namespace App
