#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/PlacementComponents.h"

namespace Game {

// Remembers of every entity when it was created, and what it is called.
class EntityMetaDataController : public GameSystem<GameEntityMetaData> {
public:
    void ApplyName(GameEntity& entity, std::string name);

    Event<GameEntity&> NameUpdateEvent;

private:
    bool HasComponent(const EntityDescription&) const override { return true; }
    void SetInitialState(GameEntityMetaData& item, const EntityDescription& description) override;
};

}  // namespace Game
