#pragma once

#include <filesystem>
#include <optional>

#include "game/core/GameWorldState.h"

namespace Game {
class InteractiveController;
class TerrainLayer;
}  // namespace Game

namespace Editor {

class ContentLayerProxy;

struct PasteOptions {
    bool PasteEntities = false, PasteTerrain = false;
};

// One copied cell. A tile file is a JSON array of these.
struct CopyPasteData {
    Game::Cell cell{};
    std::optional<Game::EntityType> entity;  // of the ground; one of several cells is noted only at its own cell
    std::optional<Game::CellTerrainModel> terrain;
    std::optional<OrderedMap<std::string, std::string>> formulaOverrides;
    std::optional<Game::Interactive> interactive;
    FIELDS(CopyPasteData, cell, entity, terrain, formulaOverrides, interactive)
};

// Copies cells with what stands on them to another place, or through a tile file into another world.
class EditorCopyPasteController {
public:
    EditorCopyPasteController(ContentLayerProxy& contentLayer, Game::TerrainLayer& terrainLayer,
                              Game::InteractiveController& interactiveController)
        : contentLayer(contentLayer), terrainLayer(terrainLayer), interactiveController(interactiveController) {}

    void Copy(const Game::Cells& cells);
    // The lower corner of the copied block lands on the position; without one, every cell lands where it came from.
    void Paste(std::optional<Game::Cell> position, PasteOptions options);
    void Clear() { buffer.clear(); }
    bool IsBufferEmpty() const { return buffer.empty(); }

    // These do not use the copy buffer and leave it empty. A failure is logged and changes nothing.
    bool TrySaveToFile(const Game::Cells& cells, const std::filesystem::path& file);
    bool TryLoadFromFile(const std::filesystem::path& file, PasteOptions options);

private:
    CopyPasteData CreateCopyPasteData(Game::Cell cell) const;
    void PasteEntity(const CopyPasteData& record, Game::Cell target);

    ContentLayerProxy& contentLayer;
    Game::TerrainLayer& terrainLayer;
    Game::InteractiveController& interactiveController;
    std::vector<CopyPasteData> buffer;
};

}  // namespace Editor
