#pragma once

#include "game/core/GameEntity.h"

namespace Game {

// An item on its way to the board or in a storage. It is only a type until it is placed, unless it has been on the
// board before: then it stands for that entity, which waits with all it has.
struct LazyEntity {
    static LazyEntity Create(EntityType type) { return {type}; }
    static LazyEntity Create(GameEntity& entity) { return {entity.Type(), entity.id, &entity}; }

    EntityType type;
    std::string id;
    Ref<GameEntity> instance;

    FIELDS(LazyEntity, type, id)
};

}  // namespace Game
