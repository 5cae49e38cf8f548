/*
 * Checks that a row keeps its number while the table around it changes. One KnownRows object
 * follows a case's tables in turn, so what it remembers of the earlier ones decides the numbers of
 * the later ones.
 */
#include "events/KnownRows.h"

#include <gmock/gmock.h>

using App::KnownRows;

namespace {

// Each letter is a row that gives something else. What stands below is the number of each row.
TEST(KnownRows, KeepTheirNumbersWhateverIsDoneToTheTable) {
    // In the first case x is new and takes the next unused number, so xabc gives 3, 0, 1, 2. In
    // the second x stands in b's place and keeps its 1.
    const struct {
        const char* name;
        std::vector<std::pair<std::string, std::vector<int>>> tables;  // of one start after the other
    } cases[] = {
        {"one more at the top", {{"abc", {0, 1, 2}}, {"xabc", {3, 0, 1, 2}}, {"xabcy", {3, 0, 1, 2, 4}}}},
        {"a row changed, and changed back", {{"abc", {0, 1, 2}}, {"axc", {0, 1, 2}}, {"abc", {0, 1, 2}}}},
        {"a row gone for a while", {{"abc", {0, 1, 2}}, {"ac", {0, 2}}, {"xac", {3, 0, 2}}, {"abc", {0, 1, 2}}}},
        {"another order", {{"abc", {0, 1, 2}}, {"cab", {2, 0, 1}}}},
        {"a row moved", {{"abcdef", {0, 1, 2, 3, 4, 5}}, {"acdebf", {0, 2, 3, 4, 1, 5}}}},
        {"two change places", {{"abcdef", {0, 1, 2, 3, 4, 5}}, {"aecdbf", {0, 1, 2, 3, 4, 5}}}},
        {"one more, and another changed", {{"abc", {0, 1, 2}}, {"xayc", {3, 0, 1, 2}}}},
        {"the same gift three times", {{"aba", {0, 1, 2}}, {"abaa", {0, 1, 2, 3}}, {"aba", {0, 1, 2}}}},
    };
    for (const auto& each : cases) {
        KnownRows rows;
        for (const auto& [table, numbers] : each.tables) {
            std::vector<std::string> gifts;
            for (const char gift : table) gifts.emplace_back(1, gift);
            rows.Follow(gifts);
            EXPECT_EQ(rows.numbers, numbers) << each.name << ", " << table;
            // The same table a second time is no change, so Follow must return false.
            EXPECT_FALSE(rows.Follow(gifts)) << each.name << ", " << table;
        }
    }
}

}  // namespace
