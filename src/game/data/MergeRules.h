#pragma once

#include <initializer_list>
#include <string_view>
#include <vector>

namespace Game {

// How a group falls into merges.
struct MergeSplit {
    int used = 0;               // items
    int drop = 0;               // what they become
    int bonus = 0;              // of the drops: more than as many of the smallest merges would give
    int count = 0;              // merges
    int threes = 0, fives = 0;  // those that take so many

    explicit operator bool() const { return used > 0; }
};

// How many items of a type make how many of the next.
class MergeRules {
public:
    struct Rule {
        int size;
        int drop;
        bool operator==(const Rule&) const = default;
    };

    MergeRules() = default;
    MergeRules(std::initializer_list<Rule> rules);
    // "3-1;5-2". Throws DataError.
    static MergeRules Parse(std::string_view text);

    // Largest merge first: six items merge as five and leave one, never as two threes.
    MergeSplit CheckCombination(int mergeCount) const;
    bool CanBeMerged(int mergeCount) const { return GetBestMerge(mergeCount) > 0; }
    // The largest merge that so many items allow, or 0.
    int GetBestMerge(int mergeCount) const;
    // How many items are missing for the smallest merge, or with `bonus` for the largest.
    int GetLack(int mergeCount, bool bonus) const;

    bool IsEmpty() const { return dropBySize.empty(); }
    const std::vector<Rule>& Rules() const { return dropBySize; }
    bool operator==(const MergeRules&) const = default;

private:
    void Set(Rule rule);

    std::vector<Rule> dropBySize;  // smallest first
};

const MergeRules& CommonMergeRules();    // three make one, five make two
const MergeRules& OnlyFiveMergeRules();  // for players who never want to waste a keeper

}  // namespace Game
