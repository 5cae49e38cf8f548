#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/FieldArea.h"

namespace Game {

// Gives every entity its footprint, and answers which cells something covers.
class LayerInteractionController : public GameSystem<LayerInteractionComponent> {
public:
    // The cells around the entity's snap target; none for a flying entity.
    static FieldArea GetAreaInField(const GameEntity& entity);
    // The cells that the entity covers at this moment.
    static FieldArea GetArea(const GameEntity& entity) { return GetArea(entity.GetCell(), entity); }
    static FieldArea GetArea(Cell root, const GameEntity& entity);
    // The cells that this type would cover there; none for an unknown type.
    static FieldArea GetArea(Cell root, EntityType type);
    static FieldArea GetArea(EntityType type) { return GetArea({}, type); }
    std::optional<FieldArea> TryGetArea(std::string_view entityId) const;

    static bool IsLayerChild(EntityType type);

    // Whatever stands in the way of a grown entity is moved aside.
    void ChangeSize(GameEntity& entity, Vector2Int size);

    // Raised for every entity, before the event of its own component.
    Event<GameEntity&> SizeUpdateEvent;
    Event<GameEntity&> LayerChildChangedEvent;
    Event<GameEntity&> SnapTargetChangedEvent;

private:
    bool HasComponent(const EntityDescription&) const override { return true; }
    void SetInitialState(LayerInteractionComponent& item, const EntityDescription& description) override;
    void OnItemAdded(LayerInteractionComponent& item) override;
    void OnItemRemoved(LayerInteractionComponent& item) override { item.system = nullptr; }
};

}  // namespace Game
