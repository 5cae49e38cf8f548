#pragma once

#include <functional>
#include <unordered_map>

#include "game/core/GameEntity.h"

namespace Game {
class GameManager;
}

namespace Editor {

// The entities of the edited world by the cells that they cover, those on the ground apart from those in the air.
// Unlike the game's field it knows no rules of play. It follows every creation and removal by itself, and keeps the
// look of the entities in step with the ground under them.
class ContentLayerProxy {
public:
    explicit ContentLayerProxy(Game::GameManager& world);

    Game::Entities GetCellContent(Game::Cell cell, bool flying) const;
    Game::GameEntity* GetCellOnlyContent(Game::Cell cell, bool flying) const;  // the first, or none

    // Does nothing for an unknown type, and where one of that type covers the cell already.
    void Create(Game::EntityType type, Game::Cell cell);
    // Removes the entities on the cell that the predicate accepts, on the ground and in the air.
    void Clear(Game::Cell cell, const std::function<bool(const Game::GameEntity&)>& predicate);
    // Updates the layer's records after the entity was moved.
    void SyncEntity(Game::GameEntity& entity);

private:
    using Map = std::unordered_map<Game::Cell, Game::Entities>;

    void UnregisterEntity(Game::GameEntity& entity);

    Game::GameManager& world;
    Map groundMap, airMap;
    std::unordered_map<const Game::GameEntity*, Game::Cells> covered;
    Subscriptions subscriptions;
};

}  // namespace Editor
