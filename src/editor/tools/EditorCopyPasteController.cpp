#include "editor/tools/EditorCopyPasteController.h"

#include "editor/tools/ContentLayerProxy.h"
#include "engine/data/Json.h"
#include "engine/device/Files.h"
#include "framework/persistence/PersistenceIOManager.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/DataLimits.h"
#include "game/quests/InteractiveController.h"
#include "game/tools/CellsMap.h"

using namespace Game;

namespace Editor {

static bool Any(const GameEntity&) { return true; }

CopyPasteData EditorCopyPasteController::CreateCopyPasteData(Cell cell) const {
    CopyPasteData record{.cell = cell, .entity = EntityType::Null};
    if (const CellTerrainModel* ground = terrainLayer.GetCell(cell)) record.terrain = *ground;
    const GameEntity* entity = contentLayer.GetCellOnlyContent(cell, false);
    if (!entity || entity->GetCell() != cell) return record;
    record.entity = entity->Type();
    if (const auto* storehouse = entity->Get<Storehouse>())
        record.formulaOverrides = storehouse->contentFormulaOverrides;
    if (const Interactive* interactive = interactiveController.TryGetItem(entity->id))
        record.interactive = *interactive;
    return record;
}

void EditorCopyPasteController::Copy(const Cells& cells) {
    buffer.clear();
    for (const Cell cell : cells) buffer.push_back(CreateCopyPasteData(cell));
}

void EditorCopyPasteController::Paste(std::optional<Cell> position, PasteOptions options) {
    Cells cells;
    for (const CopyPasteData& record : buffer) cells.push_back(record.cell);
    const Cell shift = position ? Cell(Vector2Int(*position) - CellRect::Around(cells).min, 0) : Cell();
    // All targets are cleared first, or a later cell would take away the large thing that covers it.
    for (const CopyPasteData& record : buffer) {
        if (options.PasteEntities) contentLayer.Clear(record.cell + shift, Any);
        if (!options.PasteTerrain || !record.terrain) continue;
        CellTerrainModel ground = *record.terrain;
        ground.position = record.cell + shift;
        terrainLayer.UpdateCell(ground);
    }
    for (const CopyPasteData& record : buffer)
        if (options.PasteEntities && record.entity.value_or(EntityType())) PasteEntity(record, record.cell + shift);
}

void EditorCopyPasteController::PasteEntity(const CopyPasteData& record, Cell target) {
    contentLayer.Clear(target, Any);
    contentLayer.Create(*record.entity, target);
    GameEntity* entity = contentLayer.GetCellOnlyContent(target, false);
    if (!entity) return;
    if (auto* storehouse = entity->Get<Storehouse>(); storehouse && record.formulaOverrides)
        storehouse->contentFormulaOverrides = *record.formulaOverrides;
    if (record.interactive) interactiveController.Add(entity->id, *record.interactive);
}

bool EditorCopyPasteController::TrySaveToFile(const Cells& cells, const std::filesystem::path& file) {
    Copy(cells);
    if (buffer.empty()) return false;
    return Orvalib::PersistenceIOManager::TryWriteToFile(file, WriteJson(std::exchange(buffer, {})));
}

bool EditorCopyPasteController::TryLoadFromFile(const std::filesystem::path& file, PasteOptions options) {
    std::vector<CopyPasteData> records;
    try {
        ReadJson(records, ReadFile(file), file.string());
        for (const CopyPasteData& record : records) DataLimits::CheckCell(record.cell);
    } catch (const std::exception& error) {
        LogError("{}", error.what());
        return false;
    }
    buffer = std::move(records);
    Paste({}, options);
    Clear();
    return true;
}

}  // namespace Editor
