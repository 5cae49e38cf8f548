#pragma once

#include <map>

#include "engine/render/Renderer.h"
#include "engine/render/text/TextLayout.h"
#include "game/data/Cell.h"

namespace Game {
struct CellTerrainModel;
}

namespace Editor {

struct BrushContext;

// The border of a set of cells as the longest straight pieces. A corner (x, y) is the lower one of the cell (x, y).
std::vector<std::pair<Vector2Int, Vector2Int>> OutlineOf(const Game::Cells& cells);

// All that the editor draws on the board beside the world: grid, camera bounds, heal numbers, mist zones, the selection
// and the tool's gizmo. It draws from the world as it is, so there is nothing to keep in step.
class EditorInfoLayers : public Renderer {
public:
    enum class Layers { SuperDry, Dry, Contents, Mist, Grid, GridCenter, HealRequired };

    explicit EditorInfoLayers(BrushContext& context) : context(context) {}

    bool IsOn(Layers layer) const { return on[static_cast<int>(layer)]; }
    // Shows or hides a layer. The Contents layer affects only the entities that exist now.
    void OnToggleSwitched(Layers layer, bool visible);
    static std::string HealLabel(const Game::CellTerrainModel& cell);

    void OnCreated() override;
    void Draw(Painter& painter) override;

private:
    friend struct GroundMarks;

    void DrawGround(Painter& painter);
    void DrawGrid(Painter& painter) const;
    void DrawGizmos(Painter& painter) const;
    void DrawLabel(Painter& painter, const std::string& text, Vector2 center, float size);
    Color ColorOfZone(const std::string& id) const;

    BrushContext& context;
    bool on[7] = {true, true, true, true, true, false, true};
    std::map<std::string, TextLayout> labels;
};

}  // namespace Editor
