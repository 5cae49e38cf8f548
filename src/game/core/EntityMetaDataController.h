#pragma once

#include "framework/localization/LocalizationKey.h"
#include "game/core/GameSystem.h"
#include "game/core/components/PlacementComponents.h"

namespace Game {

// Remembers of every entity when it was created, and what it is called.
class EntityMetaDataController : public GameSystem<GameEntityMetaData> {
public:
    // The entity's personal name, or else the name of its type.
    static std::string GetName(const GameEntity& entity);
    void ApplyName(GameEntity& entity, std::string name, bool byChance = false);

    Event<GameEntity&> NameUpdateEvent;

    std::optional<Orvalib::LocalizationKey> HardcodedNextName;  // a lesson names the next keeper

private:
    bool HasComponent(const EntityDescription&) const override { return true; }
    void SetInitialState(GameEntityMetaData& item, const EntityDescription& description) override;
};

}  // namespace Game
