#pragma once

#include <memory>
#include <optional>

#include "editor/tools/ContentLayerProxy.h"
#include "editor/tools/EditorCopyPasteController.h"

namespace Editor {

class EditorSettingsPanel;
class LevelEditorController;

// All that the tools share.
struct BrushContext {
    explicit BrushContext(LevelEditorController& editor);

    LevelEditorController& editor;
    Game::GameManager& world;
    Game::TerrainLayer& terrainLayer;
    ContentLayerProxy contentlayer;
    EditorCopyPasteController copyPaste;

    OrderedSet<Game::Cell> selection;
    std::string SelectedMist;  // the id of the zone's entity

    // What the current tool wants outlined or highlighted in this frame.
    struct Gizmos {
        Game::Cells brush;
        std::optional<Rect> frame;  // in the world
        bool selection = false;
    } gizmos;
};

// Whatever fills the inspector.
class EditorToolSettings {
public:
    EditorToolSettings(BrushContext& context, const char* title) : title(title), context(context) {}
    virtual ~EditorToolSettings() = default;

    // Called in every frame in which the tool's inspector is shown.
    virtual void DrawInspector(EditorSettingsPanel&) {}
    virtual void OnSelected() {}

    const char* const title;

protected:
    BrushContext& context;
};

// One way of working on the board. It lives as long as the editor, and so do its settings. Points are on the screen.
class EditorTool : public EditorToolSettings {
public:
    EditorTool(BrushContext& context, const char* title, const char* previewSpriteName)
        : EditorToolSettings(context, title), PreviewSpriteName(previewSpriteName) {}

    virtual bool LockCamera() const { return true; }
    // Called when a touch begins. Returning false ignores the rest of this touch.
    virtual bool StartWorking(Vector2) { return false; }
    virtual void Work(Vector2) {}
    virtual void StopWorking() {}
    virtual void UpdateGizmo(Vector2) {}

    const char* const PreviewSpriteName;  // of its icon
    Event<> WorldChangedEvent;            // each is one step to undo

protected:
    void NotifyWorldChange() { WorldChangedEvent.Raise(); }
};

// A tool that works on a rectangle of cells around the pointer, once for each cell that the pointer enters.
class BaseLevelEditorBrush : public EditorTool {
public:
    using EditorTool::EditorTool;

    void DrawInspector(EditorSettingsPanel& panel) override;  // the sliders of its size
    bool StartWorking(Vector2 screenPoint) final;
    void Work(Vector2 screenPoint) final;
    void StopWorking() final;
    void UpdateGizmo(Vector2 screenPoint) override;

    // With an even size, the side towards higher x or y is the longer one.
    virtual Game::Cells GetAffectedCells(Game::Cell position) const;

    int sizeX = 1, sizeY = 1;

protected:
    virtual bool OnStartDrawing(Game::Cell) { return true; }
    virtual void Apply(const Game::Cells&) {}
    virtual void OnStopDrawing() {}
    virtual bool Snaps() const { return true; }  // else it works on every move
    virtual bool WorldWasChanged() const { return true; }

    std::optional<Game::Cell> currentPosition;  // where it last worked in this stroke
    Vector3 floatPosition{};                    // the same, not rounded

private:
    void WorkAt(Game::Cell cell);
    void Trace(std::string_view message) const;
};

// Holds the current tool, gives it the touches on the board, and tells the editor of its changes. While Control is held
// the touches move the camera instead, as the mouse's other buttons always do.
class LevelEditorToolController {
public:
    explicit LevelEditorToolController(BrushContext& context);

    EditorTool* CurrentTool() const { return tool; }
    // A stroke that is running ends on the old tool.
    void SetCurrentTool(EditorTool* tool);
    bool IsDrawing() const { return drawing; }
    void Update();

private:
    bool MayDraw() const;
    void OnFingerDown(Vector2 point);
    void OnFingerUp();

    BrushContext& context;
    EditorTool* tool = nullptr;
    bool drawing = false;
    Subscription worldChanged;
    Subscriptions touches;
};

// A tab of the editor: tools to choose from, or one page of settings, or a page with a tool of its own.
struct LevelEditorTab {
    template <class... Tools>
    static LevelEditorTab Of(BrushContext& context) {
        LevelEditorTab tab;
        (tab.tools.push_back(std::make_unique<Tools>(context)), ...);
        return tab;
    }

    std::vector<std::unique_ptr<EditorTool>> tools;
    bool selectsItsTool = false;  // on opening, and it shows no buttons
    std::unique_ptr<EditorToolSettings> page;
};

// In Brushes.cpp.
LevelEditorTab GameTilesPalette(BrushContext& context);
LevelEditorTab LevelEditorEntitySpawner(BrushContext& context);
LevelEditorTab MistTab(BrushContext& context);
LevelEditorTab LevelEditorDataTransfer(BrushContext& context);
// In WorldTools.cpp.
LevelEditorTab EnvironmentTab(BrushContext& context);
LevelEditorTab LevelSettingsTab(BrushContext& context);
LevelEditorTab WorldSettingsTab(BrushContext& context);
LevelEditorTab AboutTab(BrushContext& context);

}  // namespace Editor
