/*
 * Parses the text of a formula into a tree once, then draws from that tree or computes its
 * averages. The constructor strips blanks, adds outer brackets, lets FormulaParser build the tree
 * and CheckSize bound it, and stores it last. Roller walks the tree for a draw, while
 * CollectLeaves and AddExpected walk it without chance. Copies share the tree, so nothing may
 * change it after construction.
 */
#include "game/data/formulas/Formula.h"

#include <algorithm>
#include <limits>

#include "engine/data/Types.h"
#include "game/data/DataLimits.h"
#include "game/data/GameTools.h"

namespace Game {

struct Formula::Tree {
    std::string text;
    Node root;
    bool wellFormed = true;
};

namespace {

using Node = Formula::Node;

// A percent option passes when a roll from 1 to this does not exceed its number.
constexpr int highestRoll = 99;

class FormulaParser {
public:
    explicit FormulaParser(std::string_view text) : text(text) {}

    // False for a malformed node. It keeps what was read of it, and ends every list around it.
    bool ReadNode(Node& node, int depth) {
        if (depth > DataLimits::deepestNesting) throw DataError("the formula is nested too deeply");
        std::string product;
        bool sound = true;
        while (sound && at < text.size()) {
            // The closing letter is consumed too; ReadOptions looks back at text[at - 1] to learn
            // whether a comma or a bracket ended the node.
            const char letter = text[at++];
            if (letter == ')' || letter == ',') break;
            switch (letter) {
            case '%': node.percent = true; break;
            case '(': sound = ReadOptions(node, depth); break;
            case '*': sound = ReadNumber(node.count); break;
            case ':': sound = ReadNumber(node.probability); break;
            default: product += letter;
            }
        }
        node.product = product;
        // With options present a draw looks only at them, so in (a,b)c the c has no effect.
        if (!product.empty() && !node.options.empty()) ignoredProduct = true;
        return sound && !(product.empty() && node.options.empty());
    }

    bool UnderstoodAll() const {
        // The bracket counts catch what the position misses: a) becomes (a)), which is read to its
        // end with one bracket too many.
        return at == text.size() && !ignoredProduct && std::ranges::count(text, '(') == std::ranges::count(text, ')');
    }

private:
    bool ReadOptions(Node& node, int depth) {
        do {
            if (!ReadNode(node.options.emplace_back(), depth + 1)) return false;
        } while (text[at - 1] == ',');
        return text[at - 1] == ')';
    }

    bool ReadNumber(int& number) {
        const std::size_t end = std::min(text.find_first_not_of("0123456789", at), text.size());
        // A number must stop at a separator or at the end of the text: in a:3b the b makes the
        // node malformed, and the weight stays 1.
        if (end < text.size() && std::string_view(",)%:*").find(text[end]) == text.npos) return false;
        ReadText(number, text.substr(at, end - at));
        at = end;
        return true;
    }

    std::string_view text;
    std::size_t at = 0;
    bool ignoredProduct = false;
};

// The most that one roll can drop. Every turn of a group counts as at least one, so this also bounds the time.
std::int64_t CheckSize(const Node& node) {
    std::int64_t picked = 0, besides = 0, mass = 0;
    for (const Node& option : node.options) {
        const std::int64_t drops = CheckSize(option);
        if (option.percent) {
            besides += drops;
        } else {
            picked = std::max(picked, drops);
            mass += option.probability;
        }
    }
    // One plain option is picked per turn, so only the largest counts; percent options can all
    // pass, so they add up. (a,b*2)*3 gives 3 * max(2 + 0, 1) = 6.
    const std::int64_t most = node.count * std::max<std::int64_t>(picked + besides, 1);
    if (most > DataLimits::mostDrops) throw DataError("the formula drops too much");
    if (mass > std::numeric_limits<int>::max()) throw DataError("the weights of the formula are too large");
    return most;
}

struct Roller {
    static bool Passes(int percent) { return Orvalib::RandomUtility::Range(1, highestRoll + 1) <= percent; }

    bool IsAllowed(const Node& node) const {
        // Groups are not blocked as a whole; the filter meets their leaves further down.
        return !isAllowed || !node.options.empty() || node.product.IsEmpty() || isAllowed(node);
    }

    void DropGroup(const Node& node, bool additional) const {
        if (node.options.empty()) {
            if (!node.product.IsEmpty()) drop(node, additional);
            return;
        }
        const auto chanceMass = [&](const Node& option) {
            return option.percent || !IsAllowed(option) ? 0 : option.probability;
        };
        for (int turn = 0; turn < node.count; ++turn) {
            // Each option costs one roll, even a plain or blocked one, whose chance of 0 does not
            // pass. Skipping those would shift the random numbers drawn afterwards.
            for (const Node& option : node.options)
                if (Passes(option.percent && IsAllowed(option) ? option.probability : 0)) DropGroup(option, true);
            if (const Node* picked = GameTools::GetRandomItem(node.options, chanceMass)) DropGroup(*picked, additional);
        }
    }

    const Formula::Drop& drop;
    const Formula::Allowed& isAllowed;
};

void CollectLeaves(const Node& node, std::vector<const Node*>& leaves) {
    if (node.options.empty() && !node.product.IsEmpty()) leaves.push_back(&node);
    for (const Node& option : node.options) CollectLeaves(option, leaves);
}

double PercentChance(const Node& node) { return std::min(node.probability, highestRoll) / double{highestRoll}; }

void AddExpected(const Node& node, double chance, OrderedMap<Symbol, double>& counts) {
    const double times = chance * node.count;
    if (node.options.empty() && !node.product.IsEmpty()) counts[node.product] += times;
    double mass = 0;
    for (const Node& option : node.options) mass += option.percent ? 0 : option.probability;
    for (const Node& option : node.options) {
        // The lower bound of 1 avoids a division by zero when all weights are 0. In (a,b*2)*3 each
        // option has the share 0.5, so a gets 3 * 0.5 = 1.5 and b 1.5 * 2 = 3.
        const double share = option.percent ? PercentChance(option) : option.probability / std::max(mass, 1.0);
        AddExpected(option, times * share, counts);
    }
}

}  // namespace

Formula::Formula(std::string_view text) {
    if (text.empty()) return;
    if (text.size() > DataLimits::longestText) throw DataError("the formula is too long");
    auto parsed = std::make_shared<Tree>();
    parsed->text = text;
    std::erase(parsed->text, ' ');
    // Makes the root a group in either case: a:3,b becomes (a:3,b), while (a,b*2)*3 stays as it
    // is.
    if (!parsed->text.starts_with('(')) parsed->text = '(' + parsed->text + ')';

    FormulaParser parser(parsed->text);
    // The test for a last comma is needed for a text like (a), where the comma ends the root
    // exactly at the end of the text.
    parsed->wellFormed = parser.ReadNode(parsed->root, 0) && parser.UnderstoodAll() && !parsed->text.ends_with(',');
    CheckSize(parsed->root);
    tree = std::move(parsed);
}

const Formula::Tree& Formula::Parsed() const {
    static const Tree empty;
    return tree ? *tree : empty;
}

const std::string& Formula::ToString() const { return Parsed().text; }
bool Formula::IsWellFormed() const { return Parsed().wellFormed; }
const Node& Formula::Root() const { return Parsed().root; }

void Formula::Roll(const Drop& drop, const Allowed& isAllowed) const {
    if (RollsAtAll()) Roller{drop, isAllowed}.DropGroup(Root(), false);
}

// Only a percentage behind the outer bracket counts here: (a):20% rolls at this point, while a:20%
// becomes (a:20%) and rolls inside the group.
bool Formula::RollsAtAll() const { return !Root().percent || Roller::Passes(Root().probability); }

// The pointers lead into the shared tree, so they are good only while some formula still holds it.
std::vector<const Node*> Formula::Leaves() const {
    std::vector<const Node*> leaves;
    CollectLeaves(Root(), leaves);
    return leaves;
}

std::vector<std::pair<Symbol, double>> Formula::ExpectedCounts() const {
    OrderedMap<Symbol, double> counts;
    AddExpected(Root(), Root().percent ? PercentChance(Root()) : 1, counts);
    std::vector<std::pair<Symbol, double>> listed;
    for (auto [product, count] : counts) listed.emplace_back(product, count);
    return listed;
}

}  // namespace Game
