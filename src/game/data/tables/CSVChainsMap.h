#pragma once

#include "game/data/GameEntityChain.h"

namespace Game {

// All chains and their groups, in the order of the chain table.
class CSVChainsMap {
public:
    CSVChainsMap();
    CSVChainsMap(const CSVChainsMap&) = delete;

    const GameEntityChain* GetChain(EntityChainId id) const;  // logs an error when there is none
    const GameEntityChain* TryGetChain(EntityChainId id) const { return chains.Find(id); }
    std::vector<const GameEntityChain*> GetChains(const std::function<bool(const GameEntityChain&)>& passes = {}) const;

    // The catalogue calls these in this order to fill the map.
    void AddChain(GameEntityChain chain);
    void AddEntity(EntityDescription& description);
    void Init();

    OrderedMap<EntityChainId, GameEntityChain> chains;
    OrderedMap<Symbol, GameEntityChainGroup> groupsMap;
    std::vector<const GameEntityChainGroup*> objectChainGroups;  // those whose first chain is no keeper chain

    // Collect the chains without a group and the entities without a chain. They are not in the maps.
    GameEntityChainGroup ungroupedChainsGroup{"ungrouped"};
    GameEntityChain unchainedEntitiesChain{EntityChainId("ungrouped")};
    GameEntityChainGroup unchainedEntitiesGroup{"unchained"};
};

}  // namespace Game
