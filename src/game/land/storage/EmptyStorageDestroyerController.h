#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Takes chests, baskets and orbs away once they are empty and can make nothing more.
class EmptyStorageDestroyerController : public GameSystem<EmptyStorageDestroyer> {
public:
    void Prepare() override;
    void OnWorldUpdate() override;

    Event<GameEntity&> DestroyEvent;  // just before

private:
    bool HasComponent(const EntityDescription& description) const override { return description.emptyStorageDestroyer; }
    void UpdateProperties(EmptyStorageDestroyer& destroyer, const EntityDescription& description) override;
    void OnItemAdded(EmptyStorageDestroyer& destroyer) override;

    std::uint64_t checkedAt = 0;  // the content version of the storages at the last check; 0 asks for a new one
};

}  // namespace Game
