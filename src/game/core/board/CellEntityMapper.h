#pragma once

#include <functional>

#include "game/core/GameEntity.h"
#include "game/data/FieldArea.h"

namespace Game {

// Which entities are in a cell, in the order in which they arrived, and which cells an entity is in. It takes only the
// entities that its filter accepts.
class CellEntityMapper {
public:
    using Filter = std::function<bool(const GameEntity& entity)>;

    explicit CellEntityMapper(Filter baseFilter) : baseFilter(std::move(baseFilter)) {}

    // Adds the entity, or moves it if it is mapped already. With an unchanged area it keeps its order in its cells.
    void AddItem(GameEntity& entity, const FieldArea& area);
    void RemoveItem(GameEntity& entity);
    void Clear();

    const FieldArea* TryGetArea(const GameEntity& entity) const;
    bool IsCellEmpty(Cell cell) const { return In(cell).empty(); }

    // The entities on the cell. The reference is valid until an entity comes, goes or moves.
    const Entities& In(Cell cell) const;
    Entities GetEntities(const Filter& accepts = {}) const;
    Entities GetEntities(Cell cell) const { return In(cell); }
    Entities GetEntities(Cell cell, const Filter& accepts) const;
    // The entities on these cells, each listed once.
    Entities GetEntities(const Cells& cells) const;
    template <class T>
    std::vector<T*> GetItems(Cell cell) const {
        std::vector<T*> items;
        for (const GameEntity* entity : In(cell))
            if (T* item = entity->Get<T>()) items.push_back(item);
        return items;
    }

    // The first entity in the cells that is wanted; none if a forbidden one is anywhere in them.
    GameEntity* TryGetValidEntity(const Cells& cells, const Filter& wanted, const Filter& forbidden = {}) const;

private:
    Filter baseFilter;
    OrderedMap<GameEntity*, FieldArea> areas;
    OrderedMap<Cell, Entities> entitiesByCell;
};

}  // namespace Game
