#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/PlacementComponents.h"

namespace Game {

// What stands lower on the screen is drawn over what stands higher, however high above the ground it is. Only orbs are
// drawn over all other things in the air: a cloud stays where it is, and would hide a reward for good.
class Sorting2DController : public GameSystem<Sorting2D> {
public:
    // A row of the screen is so many world units high and has so many orders.
    static constexpr float SortingAccuracy = 0.2f;
    static constexpr int SortingGap = 10;

    static int GetOrder(Vector3 worldPosition) {
        return -SortingGap * RoundToInt((worldPosition.y - worldPosition.z) / SortingAccuracy);
    }

    void Prepare() override;

private:
    bool HasComponent(const EntityDescription& description) const override;
    void UpdateProperties(Sorting2D& item, const EntityDescription& description) override;
    void OnItemAdded(Sorting2D& item) override;
};

// Keepers are drawn over all else that flies, such as bubbles and the locks of mists. Among themselves they are sorted
// in every frame, the highest on the screen first.
class Sorting3DController : public GameSystem<Sorting3D> {
public:
    void OnWorldUpdate() override;

private:
    bool HasComponent(const EntityDescription& description) const override;
    void OnItemAdded(Sorting3D& item) override { sortedList.push_back(item.entity); }
    void OnItemRemoved(Sorting3D& item) override { std::erase(sortedList, item.entity); }

    Entities sortedList;
};

// Raises an entity's picture over the mist on its cells, until the entity is sorted anew.
void SetSortingAboveMist(GameEntity& entity);

}  // namespace Game
