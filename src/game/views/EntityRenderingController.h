#pragma once

#include "game/core/GameSystem.h"
#include "game/core/view/ViewComponent.h"

namespace Game {

// Gives each entity its view and keeps the views going. A frame costs only as much as there are views that moved or
// have something to do.
class EntityRenderingController : public GameSystem<ViewComponent> {
public:
    // Both take effect before the frame is drawn. Offsets up to 9 lift an entity within its row.
    void SetSorting(GameEntity& entity, int order);
    void SetSortingOffset(GameEntity& entity, int offset);

    void OnWorldUpdate() override;
    void OnWorldLateUpdate() override;
    void OnLateUpdate() override;

private:
    bool HasComponent(const EntityDescription& description) const override;
    void UpdateProperties(ViewComponent& component, const EntityDescription&) override;
    void SetInitialState(ViewComponent& component, const EntityDescription&) override;
    void OnItemAdded(ViewComponent& component) override;
    void OnItemRemoved(ViewComponent& component) override;

    void Mark(ViewComponent& component);
    void WatchSome();
    void ApplySorting(ViewComponent& component);

    std::vector<Ref<ViewComponent>> toBeSorted;
    std::vector<Ref<ViewComponent>> updating;
    std::vector<Ref<ViewComponent>> watching;
    std::size_t nextWatching = 0;
};

}  // namespace Game
