#include "events/KnownRows.h"

#include <algorithm>
#include <utility>

namespace App {

bool KnownRows::Follow(const std::vector<std::string>& table) {
    constexpr int none = -1;
    const KnownRows before = *this;
    std::vector<bool> isFound(gives.size());  // by number; a damaged save may hold others
    numbers.assign(table.size(), none);
    const auto find = [&](std::size_t row, int number) {
        if (numbers[row] != none || number < 0 || number >= std::ssize(isFound) || isFound[number]) return;
        numbers[row] = number;
        isFound[number] = true;
        gives[number] = table[row];
    };

    for (std::size_t row = 0; row < table.size(); ++row)
        for (int number = 0; number < std::ssize(before.gives); ++number)
            if (before.gives[number] == table[row]) find(row, number);
    for (std::size_t row = 0; row < std::min(table.size(), before.numbers.size()); ++row)
        find(row, before.numbers[row]);
    for (std::size_t row = 0; row < table.size(); ++row) {
        if (numbers[row] != none) continue;
        numbers[row] = static_cast<int>(gives.size());
        gives.push_back(table[row]);
    }
    return *this != before;
}

}  // namespace App
