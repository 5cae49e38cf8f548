#pragma once

#include "game/core/BaseGameController.h"
#include "game/core/board/CellEntityMapper.h"

namespace Game {

// One storey of the board, the ground or the air: it knows at all times which of its entities are in which cell.
class ContentLayerController : public BaseGameController {
public:
    Entities GetEntities(const CellEntityMapper::Filter& accepts = {}) const { return baseMap.GetEntities(accepts); }
    Entities GetEntities(Cell cell) const { return baseMap.GetEntities(cell); }
    Entities GetEntities(const Cells& cells) const { return baseMap.GetEntities(cells); }
    const Entities& In(Cell cell) const { return baseMap.In(cell); }
    bool IsCellEmpty(Cell cell) const { return baseMap.IsCellEmpty(cell); }
    template <class T>
    std::vector<T*> GetItems(Cell cell) const {
        return baseMap.GetItems<T>(cell);
    }

    // A feature's own map, with a filter of its own, is filled and kept in step until it is unregistered.
    void RegisterMapper(CellEntityMapper& mapper);
    void UnregisterMapper(CellEntityMapper& mapper) { std::erase(additionalMaps, &mapper); }
    void Sync(CellEntityMapper& mapper) const;

    void Prepare() override;
    void Dispose() override;

protected:
    virtual bool Filter(const GameEntity& entity) const = 0;
    virtual FieldArea GetAreaInLayer(const GameEntity& entity) const = 0;
    // An entity has left some cells or taken some; when it moves, in this order.
    virtual void OnAreaFreed(GameEntity&, const FieldArea&) {}
    virtual void OnAreaTaken(GameEntity&, const FieldArea&) {}

    // Brings the maps up to date with where the entity is, whether or not that is in this layer.
    void Remap(GameEntity& entity);

private:
    CellEntityMapper baseMap{[](const GameEntity&) { return true; }};
    std::vector<CellEntityMapper*> additionalMaps;
};

// The flying entities, each in the cells that it is above.
class AirSpaceContentController : public ContentLayerController {
public:
    void Prepare() override;

private:
    bool Filter(const GameEntity& entity) const override;
    FieldArea GetAreaInLayer(const GameEntity& entity) const override;
};

}  // namespace Game
