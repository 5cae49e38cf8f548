#pragma once

#include <map>

#include "engine/render/Look.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

// A picture for each of many cells, without an object for each. The cells follow the object's transform: the middle of
// cell (x, y) is at (x + 0.5, y + 0.5) times the cell size. The pictures stay upright and keep their size, however the
// grid is turned and squashed. They are drawn from the top right of the grid, so that nearer ones cover those behind.
class TileMap : public Renderer {
public:
    struct Tile {
        Sprite sprite;
        Color color;
        Vector2 offset{};  // in world units
        bool flipX = false;
        float scale = 1;
    };

    Vector2 cellSize{1};
    Look look;

    void SetTile(Vector2Int cell, const Tile& tile);
    void ClearTile(Vector2Int cell);
    void ClearAllTiles();
    const Tile* GetTile(Vector2Int cell) const;

    void Draw(Painter& painter) override;

    FIELDS(TileMap, Inherited<Sorted>(*this), cellSize, look)

private:
    struct BackToFront {
        bool operator()(Vector2Int a, Vector2Int b) const {
            return std::pair(a.x + a.y, a.x) > std::pair(b.x + b.y, b.x);
        }
    };
    std::map<Vector2Int, Tile, BackToFront> tiles;
};
