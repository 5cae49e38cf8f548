/*
 * Gives the leaves of a Formula a meaning, as entity types or as keeper tasks. Parsing and drawing
 * stay in Formula. The code here turns a drawn leaf into as many list entries as its count says
 * and keeps blocked tasks out of the draw.
 */
#include "game/data/formulas/DropFormula.h"

#include <algorithm>

#include "framework/utils/EnumTools.h"

namespace Game {

std::optional<DropFormula> DropFormula::TryCreate(std::string_view text) {
    return text.empty() ? std::nullopt : std::optional(Create(text));
}

EntityTypeList DropFormula::GenerateResult() const {
    EntityTypeList result;
    GenerateResult(result);
    return result;
}

void DropFormula::GenerateResult(EntityTypeList& mainResult, EntityTypeList& additionalResult) const {
    Roll([&](const Node& leaf, bool additional) {
        EntityTypeList& result = additional ? additionalResult : mainResult;
        result.insert(result.end(), leaf.count, leaf.product);
    });
}

EntityTypeList DropFormula::GetAllPossibleProducts() const {
    EntityTypeList products;
    for (const Node* leaf : Leaves()) {
        const EntityType type = leaf->product;
        // A leaf such as a*0 drops nothing, so it is no possible product.
        if (leaf->count > 0 && std::ranges::find(products, type) == products.end()) products.push_back(type);
    }
    return products;
}

EntityType DropFormula::GetPreview() const {
    const EntityTypeList products = GetAllPossibleProducts();
    return products.empty() ? EntityType::Null : products.front();
}

void DropFormula::Validate(std::string_view source) const {
    for (const EntityType type : GetAllPossibleProducts()) type.Validate(source);
}

namespace {

FreeBehaviourTask TaskOf(const Formula::Node& leaf) {
    return Orvalib::EnumTools::ParseEnum<FreeBehaviourTask>(leaf.product.Text());
}

}  // namespace

FreeBehaviourFormula FreeBehaviourFormula::Create(std::string_view text) {
    FreeBehaviourFormula formula(text);
    // The parsed tasks are not kept: this makes an unknown name fail on creation and not in a
    // later roll.
    for (const Node* leaf : formula.Leaves()) TaskOf(*leaf);
    return formula;
}

std::optional<FreeBehaviourFormula> FreeBehaviourFormula::TryCreate(std::string_view text) {
    return text.empty() ? std::nullopt : std::optional(Create(text));
}

void FreeBehaviourFormula::GenerateResult(std::vector<FreeBehaviourTask>& list, FreeBehaviourTask blacklist) const {
    // A task is allowed when it adds a bit to the blacklist. With harvest and fly blocked (3),
    // construct gives 3 | 4 = 7 and may be drawn, while fly gives 3 | 2 = 3 and may not.
    Roll([&](const Node& leaf, bool) { list.insert(list.end(), leaf.count, TaskOf(leaf)); },
         [&](const Node& leaf) { return (blacklist | TaskOf(leaf)) != blacklist; });
}

}  // namespace Game
