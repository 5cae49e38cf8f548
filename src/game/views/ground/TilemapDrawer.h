#pragma once

#include "engine/content/AssetName.h"
#include "engine/core/Event.h"
#include "framework/modules/BaseComponent.h"
#include "game/data/GameLevelType.h"
#include "game/views/ground/Tiles.h"

namespace Game {

class TerrainLayer;

// Draws the world's terrain and keeps in step with it: the ground, and its coast or its edges and sides.
// The tile maps are its children, and lie over each other in that order.
class TilemapDrawer : public Orvalib::BaseComponent {
public:
    Ref<TileMap> origin;               // the ground
    Ref<TileMap> withered, spreading;  // over a cell that has just healed: its old ground, and the green that covers it
    OrderedMap<FeatureType, Ref<TileMap>> featureLayers;
    OrderedMap<GameLevelType, AssetName<TilemapDrawerConfig::assetType>>
        configs;  // by their names in content/ground.yaml
    FIELDS(TilemapDrawer, origin, withered, spreading, featureLayers, configs)

    // Draws this terrain. Without this call it draws the running world, with the stage's config.
    void Draw(TerrainLayer& terrain, TilemapDrawerConfig config);
    const TilemapDrawerConfig& Config() const { return config; }

    // Cells that look the same have the same tile.
    const GameTile* GetTile(Cell cell) const { return HasTile(cell) ? *ground.Find(cell) : nullptr; }
    bool HasTile(Cell cell) const { return ground.Contains(cell); }

    void Redraw();
    void UpdateTile(Cell cell);

    static Cell GetRuleByType(FeatureType type);  // the way to the neighbour that it faces

    void OnStart() override;

private:
    TilemapDrawerConfig LoadConfig() const;
    void AlignMaps();
    const GameTile& GetTileFor(const CellTerrainModel& model);
    void PutGround(Cell cell);
    void RefreshFeatures(Cell cell);
    void PutMeadowUnderScenery();
    Routine Spread(Cell cell, TileMap::Tile before, TileMap::Tile after);

    Ref<TerrainLayer> terrain;
    TilemapDrawerConfig config;
    std::map<std::tuple<int, GameTileState, int>, GameTile> coloredTiles;  // by kind, state and colour
    OrderedMap<Cell, const GameTile*> ground;
    Ref<Coast> coast;
    Subscriptions subscriptions;
};

}  // namespace Game
