#pragma once

#include "sales/Sale.h"

namespace Game {
class GameEntity;
struct EntityDescription;
}  // namespace Game

namespace App {

// The market's eggs tab sells the basket from which its kind comes.
bool IsPremiumKeeper(const Game::EntityDescription& description);

// Lets one of the player's keepers grow by one level. A merge chooses the type, by chance. The offer follows that type
// through further merges, and ends when the last such keeper has left the garden.
class CreatureUpgradeSale final : public Sale {
public:
    using Sale::Sale;

    // Throws for a keeper at the end of its chain.
    static Game::EntityType GetNextKeeperType(Game::EntityType oldKeeperType);

    // Makes one of those that qualify the target. With `draw`, each must also pass its type's chance.
    bool TryChooseTarget(const Game::EntityTypeList& pool, bool draw);
    // The offer moves on to one of the pool, or ends if none qualifies.
    void Retarget(const Game::EntityTypeList& pool);
    bool IsTargetOnBoard() const;
    bool CanDeliver(const SaleOrder& order) const override;

private:
    bool Qualifies(Game::EntityType type) const;
    bool PassesDraw(const Game::EntityDescription& keeper) const;
    void OnEntityRemoved(const Game::GameEntity& entity);

    void OnPlay() override;
    void OnBeforeActivate() override { nowMergingIds.Clear(); }
    SaleProducts GenerateProducts() override;
    void ApplyReward(const SaleOrder& order) override;
    void CheckProducts(SaleCheck& check) const override;

    OrderedMap<Game::EntityType, int> targetEntityTypesPerSession;
    OrderedSet<std::string> nowMergingIds;
    bool isUpgrading = false;
};

}  // namespace App
