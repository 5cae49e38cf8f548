/*
 * Builds the ordered list of records that merge into one another and answers lookups by type,
 * place and level. The list holds bare pointers, so the descriptions must live as long as the
 * chain uses them. Lookups read the list as it stands, while places, the highest level and the
 * title type are worked out in Sort, which has to run again after an Add.
 */
#include "game/data/GameEntityChain.h"

#include <algorithm>

#include "game/data/EntityDescription.h"

namespace Game {

GameEntityChain::GameEntityChain(EntityChainId type) : type(type), title(type.LocKey() + "_chain") {}

void GameEntityChain::Add(EntityDescription& description) {
    // A replacement takes over the old record's place, so the order of the others stands.
    const int known = GetEntityIndex(description.entityType);
    if (known >= 0) entities[known] = &description;
    else entities.push_back(&description);
}

void GameEntityChain::Sort() {
    maxLevel = 0;
    for (int index = 0; index < Length(); ++index) {
        entities[index]->indexInChain = index;
        maxLevel = std::max(maxLevel, entities[index]->level);
    }
    // A title index outside the chain gives the Null type.
    titleEntity = GetTypeByIndex(titleEntityIndex);
}

EntityTypeList GameEntityChain::EntityTypes() const {
    EntityTypeList types;
    for (const EntityDescription* description : entities) types.push_back(description->entityType);
    return types;
}

int GameEntityChain::GetEntityIndex(EntityType type) const {
    const auto found = std::ranges::find(entities, type, &EntityDescription::entityType);
    return found == entities.end() ? -1 : static_cast<int>(found - entities.begin());
}

EntityType GameEntityChain::GetTypeByIndex(int index) const {
    return index >= 0 && index < Length() ? entities[index]->entityType : EntityType::Null;
}

EntityType GameEntityChain::GetTypeByLevel(int level) const {
    // Where two records share a level, the earlier one wins.
    const auto found = std::ranges::find(entities, level, &EntityDescription::level);
    return found == entities.end() ? GetFirstEntity() : (*found)->entityType;
}

EntityType GameEntityChain::GetNextEntity(EntityType type) const {
    const int index = GetEntityIndex(type);
    // An unknown type has to stop here: its index of -1 plus 1 would give the first type of the
    // chain. The last type also ends in Null, through the range check of GetTypeByIndex.
    return index < 0 ? EntityType::Null : GetTypeByIndex(index + 1);
}

GameEntityChainGroup::GameEntityChainGroup(Symbol id) : id(id), name("chain_group_" + id.Text()) {}

}  // namespace Game
