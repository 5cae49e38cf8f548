#pragma once

#include "framework/localization/LocalizationKey.h"
#include "game/data/EntityType.h"
#include "game/data/MergeRules.h"
#include "game/data/SfxFwd.h"

namespace Game {

// How the merge sound changes along a chain.
ENUM(MergeSoundType, ChainRecurring, ChainStretchable, ChainCurrencyAlternating)

struct EntityDescription;

// The types that merge into each other, in their order, which is that of the entity table.
struct GameEntityChain {
    explicit GameEntityChain(EntityChainId type = {});

    // A second description of a type replaces the first.
    void Add(EntityDescription& description);
    // Tells each record its place, and finds the highest level and the title entity. Nothing is reordered.
    void Sort();

    int Length() const { return static_cast<int>(entities.size()); }
    EntityTypeList EntityTypes() const;
    int GetEntityIndex(EntityType type) const;  // or -1

    // These give no type where the chain has none.
    EntityType GetTypeByIndex(int index) const;
    EntityType GetTypeByLevel(int level) const;  // the first type when no other has that level
    EntityType GetFirstEntity() const { return GetTypeByIndex(0); }
    EntityType GetNextEntity(EntityType type) const;

    int MaxLevel() const { return maxLevel; }
    EntityType TitleEntity() const { return titleEntity; }  // stands for the chain in pictures

    EntityChainId type;
    Symbol group;
    int titleEntityIndex = 0;
    bool isDragon = false;  // a chain of keepers
    Orvalib::LocalizationKey title;
    MergeRules rules;  // for its types that have none of their own
    SfxN mergeSound{-1};
    MergeSoundType mergeSoundType = MergeSoundType::ChainRecurring;
    std::vector<EntityDescription*> entities;

private:
    int maxLevel = 0;
    EntityType titleEntity;
};

// Chains that the album shows together, and that a filter names with #.
struct GameEntityChainGroup {
    explicit GameEntityChainGroup(Symbol id = {});

    Symbol id;
    Orvalib::LocalizationKey name;
    std::vector<const GameEntityChain*> chains;
};

}  // namespace Game
