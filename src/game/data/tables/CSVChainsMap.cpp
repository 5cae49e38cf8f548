/*
 * Keeps the chains and links them to their groups. AddChain creates a group when its first chain
 * arrives, AddEntity puts an entity into its chain, and Init sorts the chains and fills the
 * groups. The lists hold pointers to map entries, so those entries must stay in place.
 */
#include "game/data/tables/CSVChainsMap.h"

#include "engine/core/Log.h"
#include "game/data/EntityDescription.h"

namespace Game {

CSVChainsMap::CSVChainsMap() { unchainedEntitiesChain.group = ungroupedChainsGroup.id; }

const GameEntityChain* CSVChainsMap::GetChain(EntityChainId id) const {
    const GameEntityChain* chain = TryGetChain(id);
    if (!chain) LogError("Chain doesn't exist: {}", id);
    return chain;
}

std::vector<const GameEntityChain*> CSVChainsMap::GetChains(
    const std::function<bool(const GameEntityChain&)>& passes) const {
    std::vector<const GameEntityChain*> passed;
    for (auto [id, chain] : chains)
        if (!passes || passes(chain)) passed.push_back(&chain);
    return passed;
}

void CSVChainsMap::AddChain(GameEntityChain chain) {
    if (!chain.group.IsEmpty() && !groupsMap.Contains(chain.group)) {
        const GameEntityChainGroup& group = groupsMap.Add(chain.group, GameEntityChainGroup(chain.group));
        if (!chain.isDragon) objectChainGroups.push_back(&group);
    }
    // Copied first, as the chain is moved from in the next statement. A repeated id replaces the
    // earlier chain.
    const EntityChainId id = chain.type;
    chains[id] = std::move(chain);
}

void CSVChainsMap::AddEntity(EntityDescription& description) {
    // An entity without a chain type goes to the catch-all chain; one with an unknown type is
    // logged and joins none.
    GameEntityChain* chain = description.chainType ? chains.Find(description.chainType) : &unchainedEntitiesChain;
    if (chain) chain->Add(description);
    else LogError("Chain no found: {}", description.chainType);
}

// Must run once only: a second call would link the chains to their groups again.
void CSVChainsMap::Init() {
    for (auto [id, chain] : chains) {
        chain.Sort();
        (chain.group.IsEmpty() ? ungroupedChainsGroup : groupsMap[chain.group]).chains.push_back(&chain);
    }
    unchainedEntitiesGroup.chains.push_back(&unchainedEntitiesChain);
}

}  // namespace Game
