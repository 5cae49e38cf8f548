#pragma once

#include "game/core/GameEntity.h"
#include "game/data/GameEntityChain.h"

namespace App {

// One kind of keeper as the keeper book knows it: its keepers and eggs in the garden, and what of them can merge.
class DragonChainInfo {
public:
    using EntityRefs = std::vector<Ref<Game::GameEntity>>;

    // The keepers of one type. The book always merges three or five, even for a player who prefers only fives.
    struct EntityData {
        bool MergeAvailable() const { return mergeable && bookMergeCount > 0; }
        bool RestrictedMergeAvailable() const { return mergeable && restrictedMergeCount > 0; }

        EntityRefs dragons;
        bool mergeable = false;
        int bookMergeCount = 0;             // 5, 3 or 0
        int restrictedMergeCount = 0;       // by the rules in force on the board
        bool mergeConfirmRequired = false;  // the book would merge what the board would not
        int lack = 0;                       // for a merge of five
    };

    DragonChainInfo(const Game::GameEntityChain& chain, bool unknown) : chain(chain), unknown(unknown) {}

    // Adding a keeper twice, or removing an unknown one, changes nothing.
    void AddEntity(Game::GameEntity& entity);
    void RemoveEntity(Game::GameEntity& entity);
    void UpdateAllDragonInfo();

    EntityRefs Dragons() const;  // keepers and eggs, in the order of the chain
    bool Holds(Game::GameEntity& entity) const;
    int Power() const { return power; }
    bool Unknown() const { return unknown; }  // nothing of it has been met
    Game::EntityType EggType() const { return chain.GetFirstEntity(); }
    bool HasHadEggs() const;

    // A keeper of the first type that the book can merge, or null.
    Game::GameEntity* FirstToMerge() const;
    bool MergeAvailable() const { return FirstToMerge(); }
    bool RestrictedMergeAvailable() const;

    const Game::GameEntityChain& chain;
    OrderedMap<Game::EntityType, EntityData> dragonsMap;  // an entry stays when its last entity leaves
    bool eggAvailableInMarket = false;

    Event<Game::GameEntity&> DragonAddedEvent;
    Event<> UpdateEvent;

private:
    void UpdateDragonInfo(Game::EntityType type);

    int power = 0;
    bool unknown;
};

}  // namespace App
