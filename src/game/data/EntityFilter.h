#pragma once

#include "game/data/EntityType.h"

namespace Game {

struct EntityDescription;

// A set of entities as quests, hints and locks name it, in terms parted by commas:
//
//     Grass_2       a type                  $Grass:3      level 3 of a chain
//     $Grass        a whole chain           $Grass:3+     level 3 and above
//     #Keepers      a group of chains, also with a level
//
// Names that the catalogue lacks never match. Matching allocates nothing.
class EntityFilter {
public:
    struct Rule {
        std::optional<Symbol> groupId;
        EntityChainId chainId;
        bool includeHigher = false;
        int level = -1;  // any

        bool operator==(const Rule&) const = default;
        FIELDS(Rule, groupId, chainId, includeHigher, level)
    };

    static constexpr char ChainPrefix = '$', GroupPrefix = '#', LevelSeparator = ':', OrMore = '+';

    // A blank text matches everything. Throws DataError for an empty term or a level that is no number.
    static EntityFilter Create(std::string_view filterString, bool negative = false);
    static std::optional<EntityFilter> TryCreate(std::string_view filterString);  // none for an empty text
    static EntityFilter Create(const std::vector<Rule>& rules);
    static EntityFilter Any() { return EntityFilter(true); }

    EntityFilter() = default;  // matches nothing
    explicit EntityFilter(bool negative) : negative(negative) {}
    EntityFilter(EntityChainId chain, bool negative);
    EntityFilter(EntityType type, bool negative);
    explicit EntityFilter(const EntityTypeList& entityTypes);
    EntityFilter(const char*) = delete;  // it would be taken for a bool: say Create

    static const EntityFilter& Keepers();
    static const EntityFilter& KeepersAndEggs();
    static const EntityFilter& Eggs();
    static const EntityFilter& Baskets();
    static const EntityFilter& EggsBasketSecondGrade();

    bool CheckEntity(const EntityDescription& entity) const;
    template <class Entity>
        requires requires(const Entity& entity) { entity.description; }
    bool CheckEntity(const Entity& entity) const {
        return CheckEntity(entity.description);
    }
    bool CheckEntityType(EntityType type) const;  // false for what the catalogue lacks
    // Whether the filter names nothing. A negative filter then matches everything.
    bool IsEmpty() const { return types.IsEmpty() && rules.empty(); }

    // A type that can stand for the filter in pictures and titles; there may be none.
    EntityType GetPreview() const;
    static EntityType GetPreview(std::string_view filterString);  // of the first term
    // The chain of the first rule; empty when that is about a group.
    std::string TryGetRuleId() const;

    const OrderedSet<EntityType>& Types() const { return types; }
    const std::vector<Rule>& Rules() const { return rules; }

    FIELDS(EntityFilter, types, rules, negative)
    void FromText(std::string_view text) { *this = Create(text); }

private:
    void AddTerm(std::string_view term);
    void AddRule(const Rule& rule);

    OrderedSet<EntityType> types;
    std::vector<Rule> rules;
    bool negative = false;  // everything but what is named
};

}  // namespace Game
