#include "editor/tools/EditorTool.h"

#include "editor/stage/LevelEditorController.h"
#include "engine/imgui/Widgets.h"
#include "engine/input/Input.h"
#include "engine/input/TouchInput.h"
#include "framework/GameConfig.h"
#include "game/camera/CameraController.h"
#include "game/core/GameManager.h"
#include "game/touch/InputTools.h"

using namespace Game;

namespace Editor {

BrushContext::BrushContext(LevelEditorController& editor)
    : editor(editor),
      world(*editor.gameManager),
      terrainLayer(*world.terrainLayer),
      contentlayer(world),
      copyPaste(contentlayer, terrainLayer, *editor.interactives) {}

// ---- Brushes ----

void BaseLevelEditorBrush::DrawInspector(EditorSettingsPanel&) {
    Gui::Slider("brush width", sizeX, 1, 8);
    Gui::Slider("brush height", sizeY, 1, 8);
}

Cells BaseLevelEditorBrush::GetAffectedCells(Cell position) const {
    Cells cells;
    for (int y = position.y - (sizeY - 1) / 2; y <= position.y + sizeY / 2; ++y)
        for (int x = position.x - (sizeX - 1) / 2; x <= position.x + sizeX / 2; ++x) cells.emplace_back(x, y, 0);
    return cells;
}

bool BaseLevelEditorBrush::StartWorking(Vector2 screenPoint) {
    Trace("start working");
    return OnStartDrawing(CellAt(InputTools::GetWorldPoint(screenPoint)));
}

// A quick stroke reaches all cells on its way, although the pointer is seen only once a frame.
void BaseLevelEditorBrush::Work(Vector2 screenPoint) {
    const Vector3 goal = InputTools::GetWorldPoint(screenPoint);
    const Vector3 start = currentPosition && Snaps() ? floatPosition : goal;
    const int steps = std::max(1, CeilToInt(2 * glm::distance(start, goal)));
    for (int step = 1; step <= steps; ++step) {
        floatPosition = Lerp(start, goal, static_cast<float>(step) / static_cast<float>(steps));
        WorkAt(CellAt(floatPosition));
    }
}

void BaseLevelEditorBrush::WorkAt(Cell cell) {
    if (std::exchange(currentPosition, cell) == cell && Snaps()) return;
    Trace(fmt::format("work at ({}, {}, {})", cell.x, cell.y, cell.z));
    Apply(GetAffectedCells(cell));
}

void BaseLevelEditorBrush::StopWorking() {
    Trace("stop drawing");
    OnStopDrawing();
    currentPosition.reset();
    if (WorldWasChanged()) NotifyWorldChange();
}

void BaseLevelEditorBrush::UpdateGizmo(Vector2 screenPoint) {
    context.gizmos.brush = GetAffectedCells(CellAt(InputTools::GetWorldPoint(screenPoint)));
}

void BaseLevelEditorBrush::Trace(std::string_view message) const {
    if (Orvalib::GameConfig::buildConfig.console) LogInfo("[{}] brush: {}", ShortClassName(typeid(*this)), message);
}

// ---- The current tool ----

LevelEditorToolController::LevelEditorToolController(BrushContext& context) : context(context) {
    TouchInput& input = TouchInput::Current();
    touches += input.FingerDownEvent.Subscribe([this](Vector2 point) { OnFingerDown(point); });
    touches += input.DragUpdateEvent.Subscribe([this](Vector2, Vector2 point, Vector2) {
        if (drawing) tool->Work(point);
    });
    touches += input.FingerUpEvent.Subscribe([this] { OnFingerUp(); });
}

void LevelEditorToolController::SetCurrentTool(EditorTool* next) {
    OnFingerUp();
    worldChanged.End();
    tool = next;
    if (!tool) return;
    worldChanged = tool->WorldChangedEvent.Subscribe([this] { context.editor.OnChange(); });
    tool->OnSelected();
}

bool LevelEditorToolController::MayDraw() const {
    using enum LevelEditorScreenLocker::Level;
    const LevelEditorScreenLocker& locker = context.editor.locker;
    const bool movesView = Input::Current().IsHeld(Key::Control) || TouchInput::Current().LooksAround();
    return tool && !movesView && !locker.IsLocked(EditorHUD) && !locker.IsLocked(AllHUD);
}

void LevelEditorToolController::Update() {
    context.gizmos = {};
    if (tool) tool->UpdateGizmo(Input::Current().PointerPosition());
}

// The wheel still zooms: only this finger moves the view no more.
void LevelEditorToolController::OnFingerDown(Vector2 point) {
    if (MayDraw() && tool->LockCamera()) context.editor.cameraController->StopDragging();
    drawing = MayDraw() && tool->StartWorking(point);
    if (drawing) tool->Work(point);
}

void LevelEditorToolController::OnFingerUp() {
    if (std::exchange(drawing, false)) tool->StopWorking();
}

}  // namespace Editor
