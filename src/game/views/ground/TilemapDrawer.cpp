/*
 * Turns a terrain into pictures: each cell gets a tile chosen by kind, state and colour, and a
 * coast or edge features go with it. Draw takes the terrain and a config, aligns the maps,
 * subscribes to the terrain's events and redraws everything; from then on an event for one cell
 * leads to UpdateTile. Ground is laid before features, since these compare the tiles of
 * neighbours. The pointers in ground lead into coloredTiles, so the two have to be renewed
 * together.
 */
#include "game/views/ground/TilemapDrawer.h"

#include "engine/animation/Tween.h"
#include "engine/content/AssetCheck.h"
#include "engine/content/Content.h"
#include "engine/core/ComponentClass.h"
#include "engine/data/Json.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/PVSortLayer.h"
#include "game/data/StageUtils.h"
#include "game/stage/EnvironmentView.h"
#include "game/stage/GameStageController.h"

namespace Game {

COMPONENT(TilemapDrawer)

static constexpr Cell itselfAndAround[] = {{0, 0, 0},  {1, 0, 0},   {1, 1, 0},  {0, 1, 0}, {-1, 1, 0},
                                           {-1, 0, 0}, {-1, -1, 0}, {0, -1, 0}, {1, -1, 0}};

static const AssetCheck check(TilemapDrawerConfig::assetType, AssetCheck::IsJsonOf<TilemapDrawerConfig>);

void TilemapDrawer::OnStart() {
    // A terrain handed to Draw before the start stays in place.
    if (!terrain && GameManager::current) Draw(*GameManager::current->terrainLayer, LoadConfig());
}

TilemapDrawerConfig TilemapDrawer::LoadConfig() const {
    const auto* name = configs.Find(GameStageController::CurrentLevelType());
    // A stage type without a config borrows the garden's; if that is missing too, the throw below
    // ends the load.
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
    // These tiles were made from the former config. Until Redraw empties ground, its pointers into
    // this map are stale, so nothing in between may read them.
    coloredTiles.clear();
    if (!coast) {
        coast = &Object().AddChild("coast").Add<Coast>();
        // The coast goes first among the children, so tile maps beside it get sorting orders from
        // 1 up. AlignMaps reads those indices, so this has to come before it.
        coast->Object().SetSiblingIndex(0);
    }
    coast->style = config.coast;
    coast->light = config.light;
    AlignMaps();

    // After a second Draw, events of the former terrain must no longer reach this drawer.
    subscriptions.Clear();
    subscriptions += drawn.UpdateAllEvent.Subscribe([this] { Redraw(); });
    subscriptions += drawn.UpdateCellTileEvent.Subscribe([this](Cell cell) { UpdateTile(cell); });
    subscriptions += drawn.ClearCellTileEvent.Subscribe([this](Cell cell) { UpdateTile(cell); });
    Redraw();
}

void TilemapDrawer::AlignMaps() {
    const IsometricSpaceConfig space =
        IsometricWorld::current ? IsometricWorld::current->Config() : IsometricWorld::boardSpace;
    // The children turn by the world's angle, and this parent then scales the height of the turned
    // result. On the maps themselves the skew would act before the turn and give another shape.
    Object().localScale = {1, space.worldSkew, 1};
    coast->Object().localRotation = space.worldAngle;
    coast->Object().localScale = {space.cellSize, 1};
    coast->sortingLayer = EngineLayer(PVSortLayer::Ground);
    for (TileMap* map : Object().GetInTree<TileMap>()) {
        map->Object().localRotation = space.worldAngle;
        map->cellSize = space.cellSize;
        map->look.color = config.light;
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
    // Cells alike in kind, state and colour share one entry. A std::map leaves its entries in
    // place as it grows, so ground can keep plain pointers to them.
    const auto [place, isNew] = coloredTiles.try_emplace({model.tileType.Index(), state, model.colorId});
    if (isNew && !config.normalTiles.IsEmpty()) {
        const CellView* view = config.normalTiles.Find(model.tileType);
        // This is a copy, because SetColor paints it while the config's tile must keep its colour
        // for other ids.
        place->second = (view ? *view : (*config.normalTiles.begin()).value).GetTile(state);
        place->second.SetColor(model.colorId);
    }
    return place->second;
}

void TilemapDrawer::Redraw() {
    ground.Clear();
    coast->Clear();
    for (TileMap* map : Object().GetInTree<TileMap>()) map->ClearAllTiles();
    for (const auto [cell, model] : terrain->GetAllCells()) PutGround(cell);
    // A second pass, because an edge depends on neighbours that the first pass may not have laid
    // yet.
    for (const auto [cell, model] : terrain->GetAllCells()) RefreshFeatures(cell);
    // This comes last, as it fills only cells that have no ground.
    if (config.carriesScenery) PutMeadowUnderScenery();
}

void TilemapDrawer::UpdateTile(Cell cell) {
    const GameTile* before = GetTile(cell);
    PutGround(cell);
    const TileMap::Tile* after = origin->GetTile(cell);
    // Comparing pointers is enough to see a changed look, as equal looks share a tile. A cell that
    // was empty, or that the origin map leaves blank, changes at once. The routine gets copies,
    // since it runs on over later frames.
    if (before && after && before != GetTile(cell)) StartRoutine(Spread(cell, before->GetTileData(cell), *after));
    // The edges of the cells around depend on this one too, so they are refreshed along with it.
    for (const Cell step : itselfAndAround) RefreshFeatures(cell + step);
}

void TilemapDrawer::PutGround(Cell cell) {
    const CellTerrainModel* model = terrain->GetCell(cell);
    if (!model) {
        ground.Remove(cell);
        coast->RemoveLand(cell);
        return origin->ClearTile(cell);
    }
    const GameTile* tile = ground[cell] = &GetTileFor(*model);
    if (config.HasCoast()) coast->SetLand(cell, model->isDecorative ? Coast::Land::Meadow : Coast::Land::Playable);
    // A decorative cell is drawn by the coast alone, yet it stays in ground, so HasTile still
    // counts it.
    if (config.HasCoast() && model->isDecorative) origin->ClearTile(cell);
    else origin->SetTile(cell, tile->GetTileData(cell));
}

void TilemapDrawer::RefreshFeatures(Cell cell) {
    if (config.HasCoast() || StageUtils::IsGarden()) return;
    const GameTile* tile = GetTile(cell);
    for (const auto [type, layer] : featureLayers) {
        if (!layer) continue;
        const GameTile* neighbour = GetTile(cell + GetRuleByType(type));
        // For edgeRight at (2, 3) the neighbour is (3, 3). The same tile there means no edge,
        // another kind, state or colour asks featureWithDifferent, and an empty cell asks
        // featureWithEmpty. A side needs no such test.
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

// Puts land under each piece of scenery, in a circle that grows with the piece's width.
void TilemapDrawer::PutMeadowUnderScenery() {
    const GameStageController* stage = GameStageController::current;
    if (!stage || !stage->environment) return;
    for (const EnvironmentPartView* part : stage->environment->GetParts()) {
        const Vector2 foot = IsometricWorld::current->GlobalToGrid(part->Object().Position());
        // A piece of width 2 gives a radius of 1. With its foot at (3.4, 5), the cells (3, 5) and
        // (4, 5) are 0.4 and 0.6 away and get meadow; (3, 4) is about 1.08 away and does not.
        const float radius = 0.2f + 0.4f * part->GetBounds().Size().x;
        for (int y = CeilToInt(foot.y - radius); y <= foot.y + radius; ++y)
            for (int x = CeilToInt(foot.x - radius); x <= foot.x + radius; ++x)
                if (glm::distance(Vector2(x, y), foot) <= radius && !HasTile({x, y, 0}))
                    coast->SetLand({x, y}, Coast::Land::Meadow);
    }
}

Routine TilemapDrawer::Spread(Cell cell, TileMap::Tile before, TileMap::Tile after) {
    constexpr float seconds = 0.45f;
    // The origin map already holds the new tile at full size. The old one covers it while the new
    // one grows from nothing on top, quickly at first: about 0.71 of its size at half time.
    // Clearing both maps at the end uncovers the origin.
    withered->SetTile(cell, before);
    for (float time = 0; time < seconds; time += static_cast<float>(clocks.engineDelta)) {
        after.scale = Eased(Ease::OutSine, time / seconds);
        spreading->SetTile(cell, after);
        co_await NextFrame();
    }
    withered->ClearTile(cell);
    spreading->ClearTile(cell);
}

}  // namespace Game
