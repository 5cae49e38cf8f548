#include "engine/render/TileMap.h"

#include "engine/core/ComponentClass.h"
#include "engine/render/Painter.h"

COMPONENT(TileMap)

void TileMap::SetTile(Vector2Int cell, const Tile& tile) { tiles[cell] = tile; }

void TileMap::ClearTile(Vector2Int cell) { tiles.erase(cell); }

void TileMap::ClearAllTiles() { tiles.clear(); }

const TileMap::Tile* TileMap::GetTile(Vector2Int cell) const {
    const auto found = tiles.find(cell);
    return found == tiles.end() ? nullptr : &found->second;
}

void TileMap::Draw(Painter& painter) {
    constexpr float reach = 4;  // no tile's picture gets further from its cell, in world units
    const Affine grid = std::exchange(painter.transform, {});
    const Rect visible = painter.VisibleRect();
    const Rect near{visible.min - reach, visible.max + reach};
    for (const auto& [cell, tile] : tiles) {
        const Vector2 middle = grid.Point((Vector2(cell) + 0.5f) * cellSize) + tile.offset;
        if (!near.Contains(middle)) continue;
        painter.transform.origin = Vector3(middle, 0);
        painter.DrawAtPivot(tile.sprite, Vector2(tile.flipX ? -1 : 1, 1) * (tile.scale / artPerUnit),
                            look.Under({.color = tile.color}));
    }
}
