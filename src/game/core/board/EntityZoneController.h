#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/MergeComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Keeps the named areas around entities: where a press looks for fruit, where a cloud's butterflies land. A zone is
// known by the TextHash of its name, and moves with its entity's place on the ground.
class EntityZoneController : public GameSystem<EntityZones> {
public:
    // None when the entity has no such zone; no cells while it is off the ground.
    const Cells* TryGetZoneCells(const GameEntity& entity, int zone) const;
    // What stands on these cells, in their order and each once; the entity itself too.
    Entities GetEntities(const GameEntity& entity, int zone) const;

    // The zone's cells around where the entity is at this moment, also in the air.
    std::optional<Cells> TryGetArea(const GameEntity& entity, int zone) const {
        return TryGetAreaRelativeTo(entity, entity, zone);
    }
    // The owner's zone, laid around another entity.
    std::optional<Cells> TryGetAreaRelativeTo(const GameEntity& owner, const GameEntity& origin, int zone) const;

    // The shape around each of the roots, every cell once.
    static Cells GetZoneCells(EntityZoneInfo zone, const Cells& roots);

    void Prepare() override;

private:
    bool HasComponent(const EntityDescription& description) const override { return !description.zones.IsEmpty(); }
    void UpdateProperties(EntityZones& zones, const EntityDescription& description) override;
    void OnItemAdded(EntityZones& zones) override;
};

}  // namespace Game
