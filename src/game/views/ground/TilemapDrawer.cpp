#include "game/views/ground/TilemapDrawer.h"

#include "engine/content/Content.h"
#include "engine/core/ComponentClass.h"
#include "engine/data/Json.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/views/PVSortLayer.h"
#include "game/worlds/GameStageController.h"

namespace Game {

COMPONENT(TilemapDrawer)

static constexpr Cell itselfAndAround[] = {{0, 0, 0},  {1, 0, 0},   {1, 1, 0},  {0, 1, 0}, {-1, 1, 0},
                                           {-1, 0, 0}, {-1, -1, 0}, {0, -1, 0}, {1, -1, 0}};

void TilemapDrawer::OnStart() {
    if (!terrain && GameManager::current) Draw(*GameManager::current->terrainLayer, LoadConfig());
}

TilemapDrawerConfig TilemapDrawer::LoadConfig() const {
    const auto* name = configs.Find(GameStageController::CurrentLevelType());
    if (!name) {
        LogWarning("Tilemap config for this type of stage no set");
        name = configs.Find(GameLevelType::Garden);
    }
    if (!name) throw DataError(Object().Path() + " has no config for the garden");
    TilemapDrawerConfig loaded;
    ReadJson(loaded, Content::Current().Get(TilemapDrawerConfig::assetType, name->Text()), name->Text());
    return loaded;
}

void TilemapDrawer::Draw(TerrainLayer& drawn, TilemapDrawerConfig newConfig) {
    terrain = &drawn;
    config = std::move(newConfig);
    coloredTiles.clear();
    while (shoreLayers.size() < config.shore.size()) {
        SceneObject& object = Object().AddChild("shore");
        object.SetSiblingIndex(static_cast<int>(shoreLayers.size()));
        shoreLayers.push_back(&object.Add<TileMap>());
    }
    AlignMaps();

    subscriptions.Clear();
    subscriptions += drawn.UpdateAllEvent.Subscribe([this] { Redraw(); });
    subscriptions += drawn.UpdateCellTileEvent.Subscribe([this](Cell cell) { UpdateTile(cell); });
    subscriptions += drawn.ClearCellTileEvent.Subscribe([this](Cell cell) { UpdateTile(cell); });
    Redraw();
}

void TilemapDrawer::AlignMaps() {
    const IsometricSpaceConfig space =
        IsometricWorld::current ? IsometricWorld::current->Config() : IsometricWorld::boardSpace;
    Object().localScale = {1, space.worldSkew, 1};
    for (TileMap* map : Object().GetInTree<TileMap>()) {
        map->Object().localRotation = space.worldAngle;
        map->cellSize = space.cellSize;
        map->sortingLayer = EngineLayer(PVSortLayer::Ground);
        map->sortingOrder = map->Object().SiblingIndex();
    }
}

Cell TilemapDrawer::GetRuleByType(FeatureType type) {
    switch (type) {
    case FeatureType::edgeLeft: return {-1, 0, 0};
    case FeatureType::edgeRight: return {1, 0, 0};
    case FeatureType::edgeTop: return {0, 1, 0};
    case FeatureType::edgeBottom: return {0, -1, 0};
    default: return {};
    }
}

const GameTile& TilemapDrawer::GetTileFor(const CellTerrainModel& model) {
    const GameTileState state = config.GetTileState(model);
    const auto [place, isNew] = coloredTiles.try_emplace({model.tileType.Index(), state, model.colorId});
    if (isNew && !config.normalTiles.IsEmpty()) {
        const CellView* view = config.normalTiles.Find(model.tileType);
        place->second = (view ? *view : (*config.normalTiles.begin()).value).GetTile(state);
        place->second.SetColor(model.colorId);
    }
    return place->second;
}

void TilemapDrawer::Redraw() {
    ground.Clear();
    for (TileMap* map : Object().GetInTree<TileMap>()) map->ClearAllTiles();
    for (const auto [cell, model] : terrain->GetAllCells()) PutGround(cell);
    for (const auto [cell, model] : terrain->GetAllCells()) RefreshFeatures(cell);
}

void TilemapDrawer::UpdateTile(Cell cell) {
    PutGround(cell);
    for (const Cell step : itselfAndAround) RefreshFeatures(cell + step);
}

void TilemapDrawer::PutGround(Cell cell) {
    const CellTerrainModel* model = terrain->GetCell(cell);
    if (!model) {
        ground.Remove(cell);
        return origin->ClearTile(cell);
    }
    const GameTile* tile = ground[cell] = &GetTileFor(*model);
    origin->SetTile(cell, tile->GetTileData(cell));
}

void TilemapDrawer::RefreshFeatures(Cell cell) {
    if (!config.shore.empty()) return RefreshShore(cell);
    if (GameStageController::CurrentLevelType() == GameLevelType::Garden) return;
    const GameTile* tile = GetTile(cell);
    for (const auto [type, layer] : featureLayers) {
        if (!layer) continue;
        const GameTile* neighbour = GetTile(cell + GetRuleByType(type));
        const bool required =
            tile && (type == FeatureType::side ||
                     (neighbour ? neighbour != tile && tile->featureWithDifferent : tile->featureWithEmpty));
        const FeatureTile* feature = required ? tile->GetFeatureView(type) : nullptr;
        if (!feature) {
            layer->ClearTile(cell);
            continue;
        }
        TileMap::Tile drawn = feature->GetTileData(cell);
        if (feature->copyColor) drawn.color = tile->GetColor(cell);
        layer->SetTile(cell, drawn);
    }
}

void TilemapDrawer::RefreshShore(Cell cell) {
    const CellTerrainModel* model = terrain->GetCell(cell);
    const bool coast = model && !std::ranges::all_of(itselfAndAround, [&](Cell step) { return HasTile(cell + step); });
    for (std::size_t i = 0; i < config.shore.size(); ++i)
        if (coast)
            shoreLayers[i]->SetTile(cell, config.shore[i].GetTile(config.GetTileState(*model)).GetTileData(cell));
        else shoreLayers[i]->ClearTile(cell);
}

}  // namespace Game
