#include "tools/packer/tables/Drops.h"

#include "engine/data/Text.h"
#include "game/data/EntityFilter.h"
#include "game/data/TechEntities.h"
#include "game/data/formulas/DropFormula.h"

namespace Pack {
namespace {

using namespace Game;

struct NamedFormulas : Cells {};

// Each @name becomes that formula. One that is missing or holds itself becomes nothing: it is refused where that is
// written, and not wherever it is used.
std::string Expand(const NamedFormulas& named, std::string_view text, int depth = 0) {
    std::string expanded;
    for (std::size_t at; (at = text.find('@')) != text.npos;) {
        const std::size_t end = std::min(text.find_first_of(",:*%() ", at), text.size());
        const std::string inside = depth > named.Count() ? "" : named.Text(text.substr(at + 1, end - at - 1));
        expanded += fmt::format("{}({})", text.substr(0, at), Expand(named, inside, depth + 1));
        text.remove_prefix(end);
    }
    return expanded.append(text);
}

// Whether a formula leads to that name.
bool Holds(const NamedFormulas& named, std::string_view formula, std::string_view name, int depth = 0) {
    const Formula parts(formula);
    return depth <= named.Count() && std::ranges::any_of(parts.Leaves(), [&](const Formula::Node* leaf) {
               const std::string_view part = leaf->product.Text();
               return part.starts_with('@') &&
                      (part.substr(1) == name || Holds(named, named.Text(part.substr(1)), name, depth + 1));
           });
}

// The game ignores blanks, and would read "Coin_1 40" as Coin_140.
void CheckBlanks(std::string_view formula) {
    const auto isLetter = [](char sign) { return std::isalnum(static_cast<unsigned char>(sign)) || sign == '_'; };
    for (std::size_t at = 0; (at = formula.find(' ', at)) != formula.npos; ++at)
        if (at > 0 && at + 1 < formula.size() && isLetter(formula[at - 1]) && isLetter(formula[at + 1]))
            throw DataError(fmt::format("'{}' has a blank where a sign is missing", formula));
}

// A reward may have its price behind a $.
void CheckProduct(Packer& packer, std::string_view product, const Place& place) {
    const std::vector<std::string_view> parts = Split(product, '$');
    if (parts.size() > 1 && TryParseInt(parts[1]).value_or(-1) < 0) packer.Refuse(place, "'{}' is no price", parts[1]);
    if (parts[0] != TechEntities::_Empty.ToString()) packer.Require(NameKind::entityType, parts[0], place);
}

// Among weights a percentage is easily taken for one, though it is a drop of its own.
void CheckChances(Packer& packer, const Formula::Node& node, const Place& place) {
    const bool hasWeights = std::ranges::any_of(
        node.options, [](const Formula::Node& option) { return !option.percent && option.probability != 1; });
    if (node.count < 1) packer.Refuse(place, "what comes *{} never comes", node.count);
    if (node.percent && node.probability > 100) packer.Refuse(place, "{} % is more than always", node.probability);
    for (const Formula::Node& option : node.options) {
        if (option.percent && hasWeights)
            packer.Refuse(place,
                          "'{}:{}%' stands among weights: write those without %, and what comes besides in a group",
                          option.product.Text(), option.probability);
        CheckChances(packer, option, place);
    }
}

void PackDrops(Packer& packer) {
    const YamlFile file(packer, "tables/drops.yaml");
    NamedFormulas& named = packer.Shared<NamedFormulas>();
    named.SetAll(file, file.root["formulas"]);
    for (auto [name, formula] : named)
        if (Holds(named, formula.text, name)) packer.Refuse(formula.place, "the formula @{} holds itself", name);
        else PackFormula(packer, formula);
}

const Step step("catalogue", 38, PackDrops);

}  // namespace

std::string PackFormula(Packer& packer, const WrittenCell& written) try {
    const NamedFormulas& named = packer.Shared<NamedFormulas>();
    // What comes from a named formula is judged where that is written.
    const Formula own(written.text);
    if (!own.IsWellFormed()) throw DataError(fmt::format("'{}' is no formula", written.text));
    CheckBlanks(written.text);
    for (const Formula::Node* leaf : own.Leaves()) {
        const std::string_view product = leaf->product.Text();
        if (!product.starts_with('@')) CheckProduct(packer, product, written.place);
        else if (!named.Contains(product.substr(1))) throw DataError(fmt::format("there is no formula {}", product));
    }
    CheckChances(packer, own.Root(), written.place);
    const auto mayFail = [](const Formula::Node& node) { return node.probability < (node.percent ? 100 : 1); };
    const std::vector<Formula::Node>& options = own.Root().options;
    if (mayFail(own.Root()) || (!options.empty() && std::ranges::all_of(options, mayFail)))
        packer.Refuse(written.place, "'{}' may give nothing at all; five are written as *5", written.text);
    const std::string text = Expand(named, written.text);
    // The game ends a formula that begins with a bracket at its first comma outside of it.
    return written.text.starts_with('@') ? '(' + text + ')' : text;
} catch (const DataError& error) {
    packer.Refuse(written.place, "{}", error.what());
    return {};
}

void CheckFilter(Packer& packer, const WrittenCell& written) try {
    const EntityFilter filter = EntityFilter::Create(written.text);
    for (const EntityType type : filter.Types()) packer.Require(NameKind::entityType, type.ToString(), written.place);
    for (const EntityFilter::Rule& rule : filter.Rules()) {
        if (rule.chainId) packer.Require(chainKind, rule.chainId.ToString(), written.place);
        if (rule.groupId && !rule.groupId->IsEmpty())
            packer.Require(chainGroupKind, rule.groupId->Text(), written.place);
    }
} catch (const DataError& error) {
    packer.Refuse(written.place, "{}", error.what());
}

}  // namespace Pack
