#include "game/core/board/CellEntityMapper.h"

namespace Game {

void CellEntityMapper::AddItem(GameEntity& entity, const FieldArea& area) {
    if (!baseFilter(entity)) return;
    if (const FieldArea* known = areas.Find(&entity)) {
        if (*known == area) return;
        RemoveItem(entity);
    }
    areas[&entity] = area;
    for (const Cell cell : area) entitiesByCell[cell].push_back(&entity);
}

void CellEntityMapper::RemoveItem(GameEntity& entity) {
    const FieldArea* area = areas.Find(&entity);
    if (!area) return;
    for (const Cell cell : *area) std::erase(entitiesByCell[cell], &entity);
    areas.Remove(&entity);
}

void CellEntityMapper::Clear() {
    areas.Clear();
    entitiesByCell.Clear();
}

const FieldArea* CellEntityMapper::TryGetArea(const GameEntity& entity) const { return areas.Find(&entity); }

const Entities& CellEntityMapper::In(Cell cell) const {
    static const Entities none;
    const Entities* entities = entitiesByCell.Find(cell);
    return entities ? *entities : none;
}

Entities CellEntityMapper::GetEntities(const Filter& accepts) const {
    Entities found;
    for (auto [entity, area] : areas)
        if (!accepts || accepts(*entity)) found.push_back(entity);
    return found;
}

Entities CellEntityMapper::GetEntities(Cell cell, const Filter& accepts) const {
    Entities found = In(cell);
    std::erase_if(found, [&](const GameEntity* entity) { return !accepts(*entity); });
    return found;
}

Entities CellEntityMapper::GetEntities(const Cells& cells) const {
    Entities found;
    for (const Cell cell : cells)
        for (GameEntity* entity : In(cell))
            if (std::ranges::find(found, entity) == found.end()) found.push_back(entity);
    return found;
}

GameEntity* CellEntityMapper::TryGetValidEntity(const Cells& cells, const Filter& wanted,
                                                const Filter& forbidden) const {
    GameEntity* first = nullptr;
    for (GameEntity* entity : GetEntities(cells)) {
        if (forbidden && forbidden(*entity)) return nullptr;
        if (!first && wanted(*entity)) first = entity;
    }
    return first;
}

}  // namespace Game
