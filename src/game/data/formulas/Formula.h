#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/Symbol.h"

namespace Game {

// The language in which the tables tell every outcome of chance:
//
//     a:3,b         one of them, a three times as often
//     a,b:20%       a, and in 20 of 99 rolls b besides
//     (a,b*2)*3     three times: one a or two b
//
// It knows its products only by name; DropFormula, FreeBehaviourFormula and the reward generators give them a meaning.
// Copies share one tree.
class Formula {
public:
    struct Node {
        Symbol product;  // of a leaf
        bool percent = false;
        int count = 1;
        int probability = 1;  // a weight, or with `percent` a chance
        std::vector<Node> options;
    };
    using Drop = std::function<void(const Node& leaf, bool additional)>;
    using Allowed = std::function<bool(const Node& leaf)>;

    Formula() = default;  // yields nothing
    // Reads as far as the text makes sense. Throws DataError for a missing number, and beyond the limits of DataLimits.
    explicit Formula(std::string_view text);

    // The text without blanks, in brackets.
    const std::string& ToString() const;
    // Whether all of the text was understood.
    bool IsWellFormed() const;

    // Draws one result. What comes from a percent option is additional.
    void Roll(const Drop& drop, const Allowed& isAllowed = {}) const;
    // The first draw of a roll: a formula with a percentage behind all of it may give nothing.
    bool RollsAtAll() const;

    const Node& Root() const;
    // In the order of the text, whatever their chances.
    std::vector<const Node*> Leaves() const;
    // How many of each product one roll gives on average.
    std::vector<std::pair<Symbol, double>> ExpectedCounts() const;

private:
    struct Tree;
    const Tree& Parsed() const;

    std::shared_ptr<const Tree> tree;
};

}  // namespace Game
