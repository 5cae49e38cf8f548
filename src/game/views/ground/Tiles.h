#pragma once

#include "engine/render/TileMap.h"
#include "game/core/board/CellTerrainModel.h"
#include "game/views/ground/Coast.h"

namespace Game {

ENUM(GameTileState, Normal, Dry, SuperDry)
ENUM(FeatureType, sideLeft, sideRight, edgeLeft, edgeRight, edgeTop, edgeBottom, side)

// What is drawn on a cell of a tile map.
struct BaseTile {
    std::vector<Sprite> sprites;  // each cell takes one, the same at every visit
    bool mirrored = false;        // every second cell, at random
    Color color;
    Color chessColor1, chessColor2;  // where x + y is even, and odd
    Vector2 offset{};
    FIELDS(BaseTile, sprites, mirrored, color, chessColor1, chessColor2, offset)

    Color GetColor(Cell cell) const { return color * ((cell.x + cell.y) & 1 ? chessColor2 : chessColor1); }
    TileMap::Tile GetTileData(Cell cell) const;
};

// The rim of the ground, or the earth under it.
struct FeatureTile : BaseTile {
    bool copyColor = false;  // of the ground on its cell
    FIELDS(FeatureTile, Inherited<BaseTile>(*this), copyColor)
};

// The ground itself.
struct GameTile : BaseTile {
    bool featureWithEmpty = false;      // it has an edge where there is no neighbour
    bool featureWithDifferent = false;  // and where the neighbour is other ground
    OrderedMap<FeatureType, FeatureTile> features;
    OrderedMap<int, Color> colorsPalette;
    FIELDS(GameTile, Inherited<BaseTile>(*this), featureWithEmpty, featureWithDifferent, features, colorsPalette)

    const FeatureTile* GetFeatureView(FeatureType type) const { return features.Find(type); }
    // An id that the palette lacks changes nothing.
    void SetColor(int id);
    // Its own colour under the id 0, then those of the palette.
    OrderedMap<int, Color> GetColorVariants() const;
};

// One kind of ground in its states.
struct CellView {
    GameTile normal;
    OrderedMap<GameTileState, GameTile> states;
    FIELDS(CellView, Named("default", normal), states)

    const GameTile& GetTile(GameTileState state) const { return states.Contains(state) ? *states.Find(state) : normal; }
};

// How the ground of a kind of stage is drawn.
struct TilemapDrawerConfig {
    static constexpr char assetType[] = "TilemapDrawerConfig";

    OrderedMap<Symbol, CellView> normalTiles;  // an unknown kind looks like the first
    bool superDryVisible = true;
    bool dryVisible = true;
    // With bands, the cells lie on a meadow with a coast in place of edges, and decorative cells are part of it.
    CoastStyle coast;
    bool carriesScenery = false;  // the meadow reaches under all scenery, for a land that floats in the sky
    Color light;                  // multiplies the colours of ground and coast
    FIELDS(TilemapDrawerConfig, normalTiles, superDryVisible, dryVisible, coast, carriesScenery, light)

    bool HasCoast() const { return !coast.bands.empty(); }
    GameTileState GetTileState(const CellTerrainModel& cell) const;
};

}  // namespace Game
