#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/data/Price.h"

namespace Game {

// The player sells things into the purse, or throws them away. (The offers for money are `sales/Sale.h`.) Money that
// does not fit stays on the board, and so does what the things had made.
class EntitySaleController : public GameSystem<Sellable> {
public:
    // Neither touches what is being dragged or merged. Removing works also where selling is switched off.
    void Sell(GameEntity& entity);
    void Remove(GameEntity& entity);

    void ChangePrice(const GameEntity& entity, App::Price price) const;

    // Whether such a thing is ever sold or removed. The buttons show only then.
    bool IsOffered(const GameEntity& entity) const;
    // Whether a scenario still needs the entity.
    bool IsSellAndRemoveLocked(const GameEntity* entity) const {
        return !entity || sellAndRemoveLockedItems.Contains(entity->Type());
    }
    void SetSellAndRemoveLockedEntities(const EntityTypeList& types);
    void SetSellAndRemoveLock(EntityType type, bool locked);

    GameControllerId Id() const override { return GameControllerId::EntitySell; }

    Event<EntityType> SellEvent, RemoveEvent;
    Event<EntityType> SellAndRemoveLockEvent;
    Event<const GameEntity&, bool&> NeededEvent;  // asks whether something cannot go on without the entity
    // The player is to be told why it stays: keepers need somewhere to sleep, or somebody has answered yes.
    Event<GameEntity&> LastOneKeptEvent, NeededOneKeptEvent;

private:
    bool HasComponent(const EntityDescription&) const override { return true; }
    void UpdateProperties(Sellable& sellable, const EntityDescription& description) override;

    bool MayGo(GameEntity& entity);
    void LeaveWhatItMade(const GameEntity& entity) const;
    void PayFor(GameEntity& entity, const App::Price& price);
    void SpillExcess(const std::string& currency, Cell around) const;

    OrderedSet<EntityType> sellAndRemoveLockedItems;
};

}  // namespace Game
