#pragma once

#include "engine/content/AssetName.h"
#include "engine/core/Event.h"
#include "framework/modules/BaseComponent.h"
#include "game/data/stages/GameLevelType.h"
#include "game/views/ground/Tiles.h"

namespace Game {

class TerrainLayer;

// Draws the world's terrain and keeps in step with it: the ground, its edges and sides in a level, its coast on an
// island. The tile maps are its children, and lie over each other in that order.
class TilemapDrawer : public Orvalib::BaseComponent {
public:
    Ref<TileMap> origin;  // the ground
    OrderedMap<FeatureType, Ref<TileMap>> featureLayers;
    OrderedMap<GameLevelType, AssetName<TilemapDrawerConfig::assetType>>
        configs;  // by their names in content/ground.yaml
    FIELDS(TilemapDrawer, origin, featureLayers, configs)

    // By itself it draws the running world, in the way of its stage.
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
    void RefreshShore(Cell cell);

    Ref<TerrainLayer> terrain;
    TilemapDrawerConfig config;
    std::map<std::tuple<int, GameTileState, int>, GameTile> coloredTiles;  // by kind, state and colour
    OrderedMap<Cell, const GameTile*> ground;
    std::vector<Ref<TileMap>> shoreLayers;
    Subscriptions subscriptions;
};

}  // namespace Game
