/*
 * Keeps a table of merge sizes with their yields and splits groups of items by it. Both the
 * constructor and Parse fill the table through Set, which keeps it sorted with one rule for each
 * size. The queries rely on that order: the front is the smallest merge and the back the largest.
 */
#include "game/data/MergeRules.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "engine/data/Types.h"
#include "game/data/DataLimits.h"

namespace Game {

MergeRules::MergeRules(std::initializer_list<Rule> rules) {
    for (const Rule rule : rules) Set(rule);
}

MergeRules MergeRules::Parse(std::string_view text) {
    MergeRules rules;
    if (text.empty()) return rules;
    for (const std::string_view pair : Split(text, ';')) {
        const std::vector<std::string_view> numbers = Split(pair, '-');
        if (numbers.size() < 2) throw DataError("a merge rule is written as 3-1");
        Rule rule{};
        ReadText(rule.size, numbers[0]);
        ReadText(rule.drop, numbers[1]);
        // CheckCombination divides by the size, so a zero must not get into the table.
        if (rule.size < 1) throw DataError("a merge takes at least one item");
        if (rule.drop > DataLimits::mostAtOnce) throw DataError("no merge makes so many");
        rules.Set(rule);
    }
    return rules;
}

void MergeRules::Set(Rule rule) {
    // Finds the first rule that is not smaller: either the one of the same size, which is
    // replaced, or the place where the new rule keeps the order.
    const auto place = std::ranges::lower_bound(dropBySize, rule.size, {}, &Rule::size);
    if (place != dropBySize.end() && place->size == rule.size) *place = rule;
    else dropBySize.insert(place, rule);
}

MergeSplit MergeRules::CheckCombination(int mergeCount) const {
    MergeSplit split;
    // With 3-1 and 5-2, eight items give one five and leave 3, which give one three: used 8, count
    // 2, drop 3, bonus 1. Eleven items give two fives and leave 1: used 10, drop 4, bonus 2.
    for (auto rule = dropBySize.rbegin(); rule != dropBySize.rend(); ++rule) {
        const int merges = mergeCount / rule->size;
        mergeCount %= rule->size;
        split.used += merges * rule->size;
        split.count += merges;
        if (rule->size == 3) split.threes = merges;
        if (rule->size == 5) split.fives = merges;
        split.drop += merges * rule->drop;
        // Measured against the yield of the smallest merge, whose own bonus is thus 0.
        split.bonus += merges * (rule->drop - dropBySize.front().drop);
    }
    return split;
}

int MergeRules::GetBestMerge(int mergeCount) const {
    int best = 0;
    // Sizes ascend, so the last one that fits is the largest. With sizes 3 and 5, four items give
    // 3 and two give 0.
    for (const Rule& rule : dropBySize)
        if (rule.size <= mergeCount) best = rule.size;
    return best;
}

int MergeRules::GetLack(int mergeCount, bool bonus) const {
    // An empty table has no front or back to read.
    if (IsEmpty()) return 0;
    // Four items under 3-1 and 5-2 lack nothing for the smallest merge and 1 for the largest.
    return std::max(0, (bonus ? dropBySize.back() : dropBySize.front()).size - mergeCount);
}

const MergeRules& CommonMergeRules() {
    static const MergeRules rules{{3, 1}, {5, 2}};
    return rules;
}

const MergeRules& OnlyFiveMergeRules() {
    static const MergeRules rules{{5, 2}};
    return rules;
}

}  // namespace Game
