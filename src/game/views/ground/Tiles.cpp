/*
 * Chooses how a tile looks on a cell: its picture, mirroring and colour, and the state in which
 * the ground appears.
 */
#include "game/views/ground/Tiles.h"

#include "engine/core/Random.h"

namespace Game {

TileMap::Tile BaseTile::GetTileData(Cell cell) const {
    // The cell's hash is the seed, so a redraw repeats the picture and the flip.
    Random dice(std::hash<Cell>()(cell));
    const Sprite sprite = sprites.empty() ? Sprite() : sprites[dice.Range(0, static_cast<int>(sprites.size()))];
    return {.sprite = sprite, .color = GetColor(cell), .offset = offset, .flipX = mirrored && dice.Value() < 0.5f};
}

void GameTile::SetColor(int id) {
    if (const Color* painted = colorsPalette.Find(id)) color = *painted;
}

OrderedMap<int, Color> GameTile::GetColorVariants() const {
    OrderedMap<int, Color> variants;
    variants[0] = color;
    for (const auto [id, painted] : colorsPalette) variants[id] = painted;
    return variants;
}

GameTileState TilemapDrawerConfig::GetTileState(const CellTerrainModel& cell) const {
    // With superDryVisible off, such a cell looks normal even if dryVisible is on, as it never
    // reaches the test below.
    if (cell.superDry) return superDryVisible ? GameTileState::SuperDry : GameTileState::Normal;
    return cell.IsHealed() || !dryVisible ? GameTileState::Normal : GameTileState::Dry;
}

}  // namespace Game
