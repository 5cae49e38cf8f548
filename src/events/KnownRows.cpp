#include "events/KnownRows.h"

#include <algorithm>

namespace App {
namespace {

// Pairs the rows of two tables in their order: as many as possible that give the same, and between them as many others
// as there are on both sides.
std::vector<std::pair<int, int>> Pairs(const std::vector<std::string>& table, const std::vector<std::string>& earlier) {
    const int rows = static_cast<int>(table.size()), earlierRows = static_cast<int>(earlier.size());
    const auto worth = [&](int row, int place) { return table[row] == earlier[place] ? rows + 1 : 1; };
    std::vector best(rows + 1, std::vector<int>(earlierRows + 1));  // of all that follows in both
    for (int row = rows - 1; row >= 0; --row)
        for (int place = earlierRows - 1; place >= 0; --place)
            best[row][place] =
                std::max({worth(row, place) + best[row + 1][place + 1], best[row + 1][place], best[row][place + 1]});

    std::vector<std::pair<int, int>> pairs;
    for (int row = 0, place = 0; row < rows && place < earlierRows;)
        if (best[row][place] == worth(row, place) + best[row + 1][place + 1]) pairs.emplace_back(row++, place++);
        else if (best[row][place] == best[row + 1][place]) ++row;
        else ++place;
    return pairs;
}

}  // namespace

bool KnownRows::Follow(const std::vector<std::string>& table) {
    constexpr int none = -1;
    const KnownRows before = *this;
    std::erase_if(numbers, [this](int number) { return number < 0 || number >= std::ssize(gives); });  // damaged
    std::vector<std::string> earlier;
    for (const int number : numbers) earlier.push_back(gives[number]);
    const std::vector<int> earlierNumbers = std::exchange(numbers, std::vector(table.size(), none));
    for (const auto [row, place] : Pairs(table, earlier)) numbers[row] = earlierNumbers[place];

    for (std::size_t row = 0; row < table.size(); ++row) {
        int& number = numbers[row];
        for (int other = 0; number == none && other < std::ssize(gives); ++other)
            if (gives[other] == table[row] && !std::ranges::count(numbers, other)) number = other;
        if (number == none) {
            number = static_cast<int>(gives.size());
            gives.emplace_back();
        }
        gives[number] = table[row];
    }
    return *this != before;
}

}  // namespace App
