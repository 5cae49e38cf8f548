#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"

namespace Game {

// The power of all keepers of a world together. It is never spent and never saved: mists and levels only ask whether
// it is enough.
class LifeForceController : public GameSystem<LifeForceSource> {
public:
    int TotalForce() const { return totalForce; }
    int GetForce(const GameEntity& entity) const;

    // A cheat: enough for every mist.
    void SetForceToMax();

    Event<int> IncreaseEvent, DecreaseEvent;  // by how much
    Event<> UpdateEvent;                      // after every change

private:
    bool HasComponent(const EntityDescription& description) const override;
    void UpdateProperties(LifeForceSource& source, const EntityDescription& description) override;
    void OnItemAdded(LifeForceSource& source) override { Change(source, source.force, IncreaseEvent); }
    void OnItemRemoved(LifeForceSource& source) override { Change(source, -source.force, DecreaseEvent); }

    void Change(const LifeForceSource& source, int difference, Event<int>& changeEvent);

    int totalForce = 0;
};

}  // namespace Game
