/*
 * Turns filter texts into sets of types and rules, and tests entities against them. Create splits
 * the text into terms, and AddTerm files each as a plain type or, after $ or #, as a rule. An
 * entity is named when its type or at least one rule fits, and `negative` then flips the answer.
 * Group rules, CheckEntityType and previews made from rules consult EntityFactory::Current(), so a
 * catalogue must exist by then.
 */
#include "game/data/EntityFilter.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "game/data/DataLimits.h"
#include "game/data/EntityFactory.h"

namespace Game {
namespace {

Symbol GroupOf(const EntityFilter::Rule& rule) { return rule.groupId.value_or(Symbol()); }

bool Matches(const EntityFilter::Rule& rule, const EntityDescription& entity) {
    if (rule.chainId && rule.chainId != entity.chainType) return false;
    // Level 3 with includeHigher lets 3, 4 and above through; without it, only 3 passes.
    if (rule.level != -1 && (rule.includeHigher ? entity.level < rule.level : entity.level != rule.level)) return false;
    if (GroupOf(rule).IsEmpty()) return true;
    const GameEntityChain* chain = EntityFactory::Current().chains.TryGetChain(entity.chainType);
    return chain && chain->group == GroupOf(rule);
}

// A chain id goes before a group. A rule with neither stands for the first chain of the map, and
// the result is null when nothing is there.
const GameEntityChain* FirstChainOf(const EntityFilter::Rule& rule) {
    const CSVChainsMap& map = EntityFactory::Current().chains;
    if (rule.chainId) return map.GetChain(rule.chainId);
    if (GroupOf(rule).IsEmpty()) return map.chains.IsEmpty() ? nullptr : &(*map.chains.begin()).value;
    const GameEntityChainGroup* group = map.groupsMap.Find(GroupOf(rule));
    return group && !group->chains.empty() ? group->chains.front() : nullptr;
}

}  // namespace

EntityFilter EntityFilter::Create(std::string_view filterString, bool negative) {
    if (filterString.size() > DataLimits::longestText) throw DataError("the filter is too long");
    // Any() is a negative filter that names nothing, so CheckEntity is true for every entity. This
    // is why a blank text must not reach AddTerm, which throws for an empty term.
    if (Trim(filterString).empty()) return Any();
    std::string text(filterString);
    // Spaces go from inside the terms too, so "$Grass : 3+" reads as "$Grass:3+".
    std::erase(text, ' ');
    EntityFilter filter(negative);
    for (const std::string_view term : Split(text, ',')) filter.AddTerm(term);
    return filter;
}

std::optional<EntityFilter> EntityFilter::TryCreate(std::string_view filterString) {
    // Only a text of no length gives none; a single space goes on to Create and gives a filter
    // that matches everything.
    return filterString.empty() ? std::nullopt : std::optional(Create(filterString));
}

EntityFilter EntityFilter::Create(const std::vector<Rule>& rules) {
    EntityFilter filter;
    for (const Rule& rule : rules) filter.AddRule(rule);
    return filter;
}

EntityFilter::EntityFilter(EntityChainId chain, bool negative) : rules{{.chainId = chain}}, negative(negative) {}

EntityFilter::EntityFilter(EntityType type, bool negative) : negative(negative) { types.Add(type); }

EntityFilter::EntityFilter(const EntityTypeList& entityTypes) {
    for (const EntityType type : entityTypes) types.Add(type);
}

void EntityFilter::AddTerm(std::string_view term) {
    if (term.empty()) throw DataError("the filter has an empty term");
    if (term.front() != ChainPrefix && term.front() != GroupPrefix) return types.Add(term);

    const std::vector<std::string_view> pieces = Split(term.substr(1), LevelSeparator);
    Rule rule;
    if (term.front() == GroupPrefix) rule.groupId = pieces[0];
    else rule.chainId = EntityChainId(pieces[0]);
    if (pieces.size() > 1) {
        rule.includeHigher = pieces[1].ends_with(OrMore);
        // The flag counts as 1 in the subtraction and cuts off the plus: "3+" leaves "3", and a
        // bare "3" stays whole.
        ReadText(rule.level, pieces[1].substr(0, pieces[1].size() - rule.includeHigher));
    }
    AddRule(rule);
}

void EntityFilter::AddRule(const Rule& rule) {
    // Repeated rules are dropped and the rest keep their order, which matters because GetPreview
    // uses the first one.
    if (std::ranges::find(rules, rule) == rules.end()) rules.push_back(rule);
}

const EntityFilter& EntityFilter::Keepers() {
    // Parsed once, at the first call, and shared from then on; the same goes for the named filters
    // below.
    static const EntityFilter filter = Create("#Keepers:1+");
    return filter;
}

const EntityFilter& EntityFilter::KeepersAndEggs() {
    static const EntityFilter filter = Create("#Keepers:0+");
    return filter;
}

const EntityFilter& EntityFilter::Eggs() {
    static const EntityFilter filter = Create("#Keepers:0");
    return filter;
}

const EntityFilter& EntityFilter::Baskets() {
    static const EntityFilter filter = Create("$EggsBaskets:0+");
    return filter;
}

const EntityFilter& EntityFilter::EggsBasketSecondGrade() {
    static const EntityFilter filter = Create("$EggsBaskets:2");
    return filter;
}

bool EntityFilter::CheckEntity(const EntityDescription& entity) const {
    const auto matches = [&](const Rule& rule) { return Matches(rule, entity); };
    // An entity without a chain can be named only by its type, as the rules are not tried for it.
    const bool named = types.Contains(entity.entityType) || (entity.chainType && std::ranges::any_of(rules, matches));
    return named != negative;
}

bool EntityFilter::CheckEntityType(EntityType type) const {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    // A type without a description fails even a negative filter.
    return description && CheckEntity(*description);
}

EntityType EntityFilter::GetPreview() const {
    // Types go before rules whatever their order in the text: "$Grass,Tree_1" shows Tree_1.
    if (!types.IsEmpty()) return *types.begin();
    const GameEntityChain* chain = rules.empty() ? nullptr : FirstChainOf(rules.front());
    if (!chain) return EntityType::Null;
    return rules.front().level < 0 ? chain->TitleEntity() : chain->GetTypeByLevel(rules.front().level);
}

EntityType EntityFilter::GetPreview(std::string_view filterString) {
    // Without a comma find gives npos, and substr then takes the whole text.
    return Create(filterString.substr(0, filterString.find(','))).GetPreview();
}

std::string EntityFilter::TryGetRuleId() const {
    const auto found = std::ranges::find_if(rules, [](const Rule& rule) { return rule.chainId != EntityChainId(""); });
    return found == rules.end() ? std::string() : found->chainId.ToString();
}

}  // namespace Game
