#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Brings what a keeper has harvested to the board: a single thing to a free cell beside its like, a larger pack as an
// orb. A keeper that is interrupted or removed drops all at once. Until it is dropped, a pack stays in the keeper's
// storage and is saved there.
class CarrierController : public GameSystem<Carrier> {
public:
    // Drops everything that the keeper carries, where it is.
    void StopTask(GameEntity& keeper);

    void Prepare() override;
    void Activate() override;
    void OnWorldUpdate() override;
    void Dispose() override;

    std::optional<Cell> dropCell;  // a scenario's wish: the next search, and only that, begins here

    Event<GameEntity&> PickUpEvent;
    Event<GameEntity&, Vector3, const Entities&> DropEvent;  // the keeper, the place, and what is on the board now

private:
    bool HasComponent(const EntityDescription& description) const override { return description.harvester; }
    void OnItemAdded(Carrier& carrier) override;
    void OnItemRemoved(Carrier& carrier) override;

    Routine Carry(Carrier* carrier);
    Routine DropOnField(Carrier* carrier);
    Routine DropInOrb(Carrier* carrier);
    Entities Drop(const Carrier& carrier, Vector3 position, bool inOrb);
    std::optional<Cell> FindDropCell(const Carrier& carrier, bool findSimilar);
    std::optional<Cell> FindSimilar(EntityType type) const;

    EntitiesLockObserver dependencies;
    OrderedMap<const GameEntity*, RoutineRef> routines;
    OrderedMap<const GameEntity*, Subscription> removals;
};

}  // namespace Game
