#pragma once

#include "game/core/BaseGameController.h"
#include "game/core/components/EntitySource.h"

namespace Game {

// Puts things into orbs: rewards, and whatever finds no room on the board.
class EntityContainerController : public BaseGameController {
public:
    // All of the content is one pack in the container's first storage. None without content, and none if the type
    // cannot hold anything: then the content is still the caller's.
    GameEntity* CreateContainer(EntityType containerType, EntityPack content, Cell cell) const;

    void Prepare() override;
};

}  // namespace Game
