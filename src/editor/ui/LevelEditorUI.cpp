// The editor's windows around the board: the header, the tabs with their tools and the inspector, and the side panel.
#include "app/AppManager.h"
#include "editor/inspector/EditorSettingsPanel.h"
#include "editor/stage/LevelEditorController.h"
#include "editor/tools/EditorInfoLayers.h"
#include "editor/tools/EditorTool.h"
#include "editor/ui/EditorIcons.h"
#include "editor/ui/RepositoryBrowser.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "game/camera/CameraController.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;

namespace Editor {
namespace {

using Layers = EditorInfoLayers::Layers;
using enum LevelEditorScreenLocker::Level;

// All in points. The board gets what these leave: on a 1280 point wide screen that is x from 72 +
// 300 = 372 to 1280 - 264 = 1016, below the top 44.
constexpr float headerHeight = 44, tabsWidth = 72, inspectorWidth = 300, sideWidth = 264;

// The place in this table is also the place in Workshop::tabs and the number kept in
// EditorView::tab, so all three follow one order. The name doubles as the button's ImGui ID and as
// the name of its icon.
constexpr struct {
    const char* name;
    LevelEditorTab (*make)(BrushContext& context);
} tabKinds[] = {{"Terrain", GameTilesPalette},
                {"Entities", LevelEditorEntitySpawner},
                {"Mist", MistTab},
                {"Scenery", EnvironmentTab},
                {"Quests", LevelSettingsTab},
                {"Transfer", LevelEditorDataTransfer},
                {"World", WorldSettingsTab},
                {"About", AboutTab}};

// A place in this list is cast straight to a Layers value, so the order must match that enum.
constexpr const char* layerNames[] = {"SuperDry", "Dry", "Contents", "Mist", "Grid", "GridCenter", "HealRequired"};

// Place and size are set before each Begin, so the docks follow a screen that changes its size.
// Each call needs its EndDock, which closes the disabled block before the window; ImGui wants End
// whatever Begin returned.
void BeginDock(const char* name, Vector2 corner, Vector2 size, bool disabled, ImGuiWindowFlags flags = 0) {
    ImGui::SetNextWindowPos({corner.x, corner.y});
    ImGui::SetNextWindowSize({size.x, size.y});
    ImGui::Begin(name, nullptr,
                 flags | ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove |
                     ImGuiWindowFlags_NoBringToFrontOnFocus);
    ImGui::BeginDisabled(disabled);
}

void EndDock() {
    ImGui::EndDisabled();
    ImGui::End();
}

// One that cannot be used tells why.
bool HeaderButton(const char* label, bool available, const char* whyNot, ImU32 color = Gui::Colors::plain) {
    // The tooltip comes after EndDisabled but still belongs to the button, the last item drawn.
    // The width fits the label with 28 points to spare, but is at least 64: a label of 30 gives 58
    // and so 64. The closing SameLine lets the next item go on in the row.
    ImGui::BeginDisabled(!available);
    const bool pressed =
        Gui::Button(label, std::max(64.f, ImGui::CalcTextSize(label).x + 28), available ? color : Gui::Colors::plain);
    ImGui::EndDisabled();
    if (!available) Gui::Tooltip(whyNot);
    ImGui::SameLine();
    return pressed;
}

// Where the designer was. It outlives test play.
struct EditorView {
    static EditorView& Current() { return Frame::Current().Room<EditorView>(); }

    int tab = 0;
    std::string tool;                 // its title; empty for none
    // Position and zoom below mean something only together with this file. OnWorldImport uses them
    // when the same file comes up again.
    std::optional<FileInfo> onBoard;  // the camera shows this file
    Vector3 position{};
    float zoom = 0;
};

}  // namespace

// OnCreated subscribes to the stage's events, OnStart builds the Workshop, and from then on OnGui
// draws everything anew in each frame. What must survive this object is kept in EditorView, not
// here.
class LevelEditorUI : public ToolWindow {
public:
    void OnCreated() override;
    void OnStart() override;
    void OnGui() override;
    void OnDestroyed() override { work.reset(); }

private:
    // All that needs the stage's world.
    struct Workshop {
        // The order of the members matters. The context comes first, as the tabs and the tool
        // controller are built on it, and the panel comes before the browser that refers to it.
        // Destruction runs backwards, so the controller, which points to a current tool, goes
        // before the tabs that own the tools.
        explicit Workshop(LevelEditorController& editor)
            : context(editor), tools(context), panel(editor), browser(editor, panel) {}
        BrushContext context;
        std::vector<LevelEditorTab> tabs;
        LevelEditorToolController tools;
        EditorSettingsPanel panel;
        RepositoryBrowser browser;
    };

    // Two degrees of lock: this one disables the header and the side panel too, while
    // AreToolsLocked also heeds EditorHUD and stops only the tabs and the inspector. So a file can
    // still be picked when the lack of one has locked the tools.
    bool IsBusy() const { return editor->locker.IsLocked(AllHUD) || !editor->IsInitialized(); }
    bool AreToolsLocked() const { return IsBusy() || editor->locker.IsLocked(EditorHUD); }

    void OnWorldImport();
    void ShowWholeBoard();
    void ShowTab(int place);
    void ReturnToView();
    void RememberView();
    bool TakesShortcuts() const;
    void FollowShortcuts();

    void DrawHeader(Vector2 screen);
    void DrawTabs(Vector2 screen);
    void DrawInspector(Vector2 screen);
    void DrawSidePanel(Vector2 screen);
    void DrawOverBoard(Vector2 screen);

    LevelEditorController* editor = nullptr;
    std::optional<Workshop> work;
    Ref<EditorInfoLayers> layers;
    EditorView& view = EditorView::Current();
    // Holds a request until OnGui can hand it to the panel, which exists only after OnStart.
    EditorSettingsPanel::Callback wantsToken;
};

COMPONENT(LevelEditorUI)

// The stage may ask for the token before this has started.
void LevelEditorUI::OnCreated() {
    editor = Object().GetInParents<LevelEditorController>();
    untilDestroyed += editor->RequestTokenEvent.Subscribe([this](auto callback) { wantsToken = callback; });
    untilDestroyed += editor->WorldImportEvent.Subscribe([this] { OnWorldImport(); });
}

// The tabs must be filled before ReturnToView, which indexes them by the remembered tab.
void LevelEditorUI::OnStart() {
    work.emplace(*editor);
    for (const auto& kind : tabKinds) work->tabs.push_back(kind.make(work->context));
    ReturnToView();
    layers = &Object().AddChild("Info layers").Add<EditorInfoLayers>(work->context);
    // Saves from within a text field. EndTyping comes before the question whether anything is
    // dirty, because the end of the typing may itself bring the first change.
    untilDestroyed += Input::Current().TypingKeyEvent.Subscribe([this](Key key, bool withControl) {
        if (key != Key::S || !withControl || !TakesShortcuts()) return;
        Gui::EndTyping();
        if (editor->IsDirty()) editor->Save();
    });
}

// Selected and copied things do not carry over into another world. The camera goes back to its old
// place only if this is the file it last showed, as after a test play or a reload; any other file
// is shown whole.
void LevelEditorUI::OnWorldImport() {
    work->context.selection.Clear();
    work->context.copyPaste.Clear();
    if (!editor->FileSelected() || !editor->currentFileInfo->IsEqual(view.onBoard)) return ShowWholeBoard();
    editor->cameraController->TrySetMaxZoom(0);
    editor->cameraController->SetZoom(view.zoom);
    editor->cameraController->SetPosition(view.position);
}

// Fits the camera to a box around all cells. The box starts as 8 by 8 around the origin, so an
// empty board has a size too, and each cell adds 3 by 3 around its centre.
void LevelEditorUI::ShowWholeBoard() {
    Rect board = Rect::Around({}, {8, 8});
    for (const auto [cell, model] : work->context.terrainLayer.GetAllCells())
        board = Union(board, Rect::Around(IsometricWorld::current->GridToGlobal(Vector3(cell)), {3, 3}));
    const Vector2 screen = Screen::Current().Size() / Screen::Current().pixelsPerPoint;
    // The part of the screen free of docks, with y counted upwards as in the world: the header
    // takes from the top, so the lower edge is 0. On 1280 by 720 points it spans 372 to 1016 and 0
    // to 676.
    const Rect room{{tabsWidth + inspectorWidth, 0}, screen - Vector2(sideWidth, headerHeight)};
    // The floor of 100 points keeps a tiny window from dividing by zero or by a negative size.
    const Vector2 needed = board.Size() / glm::max(room.Size(), 100.f);
    // The tighter direction decides. A board of 20 by 10 units in a room of 644 by 676 points
    // needs 0.0311 units per point across and 0.0148 upwards, so 0.0311 is taken.
    const float unitsPerPoint = std::max(needed.x, needed.y);
    editor->cameraController->TrySetMaxZoom(0);
    // The zoom is half the height of the view in units: 0.0311 * 720 / 2 is about 11.2.
    editor->cameraController->SetZoom(unitsPerPoint * screen.y / 2);
    // The camera looks at the middle of the screen, not of the room. With the middles at (640,
    // 360) and (694, 338) it moves by (-54, 22) points, about (-1.7, 0.7) units, which puts the
    // board into the middle of the room.
    editor->cameraController->SetPosition({board.Center() + (screen / 2.f - room.Center()) * unitsPerPoint, 0});
}

// Drops the tool of the tab before. A tab that selects its own tool must have at least one, since
// the first is taken unasked.
void LevelEditorUI::ShowTab(int place) {
    const LevelEditorTab& tab = work->tabs[view.tab = place];
    work->tools.SetCurrentTool(tab.selectsItsTool ? tab.tools.front().get() : nullptr);
    if (tab.page) tab.page->OnSelected();
}

// The tools are made anew with each Workshop, so the remembered one is found by its title. If none
// matches, the choice of ShowTab stands.
void LevelEditorUI::ReturnToView() {
    const std::string tool = view.tool;
    ShowTab(view.tab);
    for (const auto& each : work->tabs[view.tab].tools)
        if (each->title == tool) work->tools.SetCurrentTool(each.get());
}

// Without a loaded world the camera and the file stay as last remembered, so they are still there
// when the file comes back.
void LevelEditorUI::RememberView() {
    view.tool = work->tools.CurrentTool() ? work->tools.CurrentTool()->title : "";
    if (!editor->IsWorldLoaded()) return;
    view.onBoard = editor->currentFileInfo;
    view.position = editor->cameraController->Position();
    view.zoom = editor->cameraController->Zoom();
}

// Undo or save in the middle of a stroke would work on a half drawn change, and an open dialog or
// popup has the keys for itself.
bool LevelEditorUI::TakesShortcuts() const {
    return !IsBusy() && !work->tools.IsDrawing() && !App::AppManager::dialogManager->Top() &&
           !ImGui::IsPopupOpen("", ImGuiPopupFlags_AnyPopup);
}

void LevelEditorUI::FollowShortcuts() {
    const Input& input = Input::Current();
    // In a slow frame Control may have been released already.
    const bool withControl = input.IsHeld(Key::Control) || input.WentDown(Key::Control);
    if (!withControl || !TakesShortcuts()) return;
    if (input.WentDown(Key::Z)) editor->Undo();
    if (input.WentDown(Key::Y)) editor->Redo();
    if (input.WentDown(Key::S) && editor->IsDirty()) editor->Save();
}

// The order within a frame counts. Shortcuts and tools act before the windows are drawn, so these
// show the result. The brush preview is cleared after the tools' update, which may have set it,
// when the mouse is over a window. RememberView comes last, to catch a tab or tool picked in this
// frame.
void LevelEditorUI::OnGui() {
    if (!work || !GameStageController::IsWorldActive()) return;
    // The exchange empties the request, so the prompt is opened once and not in every frame.
    if (wantsToken) work->panel.RequestStringInput(std::exchange(wantsToken, {}), "Token required", "", true);
    FollowShortcuts();
    work->tools.Update();
    if (ImGui::GetIO().WantCaptureMouse) work->context.gizmos.brush.clear();

    const Vector2 screen(ImGui::GetIO().DisplaySize.x, ImGui::GetIO().DisplaySize.y);
    DrawHeader(screen);
    DrawSidePanel(screen);
    DrawTabs(screen);
    DrawInspector(screen);
    DrawOverBoard(screen);
    work->panel.DrawPrompt();
    RememberView();
}

void LevelEditorUI::DrawHeader(Vector2 screen) {
    BeginDock("header", {}, {screen.x, headerHeight}, IsBusy(),
              ImGuiWindowFlags_NoScrollbar | ImGuiWindowFlags_NoScrollWithMouse);
    constexpr const char* allPushed = "The repository has all changes";
    if (HeaderButton("Undo", editor->history.CanUndo(), "There is nothing to undo")) editor->Undo();
    if (HeaderButton("Redo", editor->history.CanRedo(), "There is nothing to redo")) editor->Redo();
    ImGui::SameLine(0, 24);
    // A press on a button ends the typing in a field, which may be the first change.
    const bool isTyping = ImGui::GetIO().WantTextInput;
    if (HeaderButton("Save", editor->IsDirty() || isTyping, "All is saved", Gui::Colors::proceed)) editor->Save();
    if (HeaderButton("Push", !editor->FilePushed() || isTyping, allPushed)) StartRoutine(editor->Push());
    if (HeaderButton("Reset", !editor->FilePushed(), allPushed)) StartRoutine(editor->Reset());
    // SameLine adds no item, so this tooltip still belongs to Reset. When all is pushed,
    // HeaderButton has already given its own.
    if (!editor->FilePushed()) Gui::Tooltip("Drops all changes that are not pushed");

    const std::string file = editor->FileSelected() ? fmt::format("{} ({} cells )", editor->currentFileInfo->ToString(),
                                                                  work->context.terrainLayer.CellsCount())
                                                    : "no file selected";
    // The name is centred over the board, not over the screen: at 1280 points the middle is (372 +
    // 1016) / 2 = 694, so a text 200 wide starts at 594. In a narrow window it starts behind the
    // buttons instead of over them.
    const float boardMiddle = (tabsWidth + inspectorWidth + screen.x - sideWidth) / 2;
    ImGui::SetCursorPosX(std::max(ImGui::GetCursorPosX(), boardMiddle - ImGui::CalcTextSize(file.c_str()).x / 2));
    Gui::Bold(file);
    ImGui::SameLine(screen.x - 104);
    const bool testable = editor->FileSelected() && !editor->IsDirty();
    if (HeaderButton("Test level", testable, editor->FileSelected() ? "Save first" : "Load a file first",
                     Gui::Colors::proceed))
        editor->TestLevel();
    EndDock();
}

void LevelEditorUI::DrawTabs(Vector2 screen) {
    // A window takes its background and padding in Begin, so both are popped right after it and do
    // not reach what is drawn inside.
    ImGui::PushStyleColor(ImGuiCol_WindowBg, Gui::Colors::ground);
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {0, 0});
    BeginDock("tabs", {0, headerHeight}, {tabsWidth, screen.y - headerHeight}, AreToolsLocked(),
              ImGuiWindowFlags_NoScrollbar);
    ImGui::PopStyleVar();
    ImGui::PopStyleColor();
    ImDrawList& list = *ImGui::GetWindowDrawList();
    for (int place = 0; place < std::ssize(tabKinds); ++place) {
        const char* name = tabKinds[place].name;
        // The button only gives the click, the hover and the rectangle; the looks are painted over
        // it. ShowTab changes view.tab at once, so the new tab is already drawn as open in this
        // frame.
        if (ImGui::InvisibleButton(name, {tabsWidth, 62})) ShowTab(place);
        Gui::NameLastItem(fmt::format("{} tab", name));
        const Rect rect = Gui::LastItemRect();
        const bool open = place == view.tab;
        const ImVec2 top(rect.min.x, rect.min.y);
        if (open || ImGui::IsItemHovered()) list.AddRectFilled(top, {rect.max.x, rect.max.y}, Gui::Colors::panel);
        if (open) list.AddRectFilled(top, {rect.min.x + 3, rect.max.y}, ImGui::GetColorU32(Gui::Colors::accent));
        // In a button 62 high the icon's centre is at 31 - 9 = 22, so it fills 10 to 34 and the
        // name starts below it at 38.
        DrawIcon(name, Rect::Around(rect.Center() - Vector2(0, 9), Vector2(24)), open);
        list.AddText({std::floor(rect.Center().x - ImGui::CalcTextSize(name).x / 2), rect.max.y - 24},
                     ImGui::GetColorU32(open ? ImGuiCol_Text : ImGuiCol_TextDisabled), name);
    }
    EndDock();
}

// A second click on a tool leaves the editor without one.
void LevelEditorUI::DrawInspector(Vector2 screen) {
    BeginDock("inspector", {tabsWidth, headerHeight}, {inspectorWidth, screen.y - headerHeight}, AreToolsLocked());
    const LevelEditorTab& tab = work->tabs[view.tab];
    // A tab that selects its own tool shows no tiles, so that tool cannot be switched off here.
    for (std::size_t i = 0; i < tab.tools.size() && !tab.selectsItsTool; ++i) {
        EditorTool& tool = *tab.tools[i];
        const bool selected = &tool == work->tools.CurrentTool();
        if (i > 0) ImGui::SameLine(0, 4);
        if (Gui::Tile(tool.title, Vector2(36), selected)) work->tools.SetCurrentTool(selected ? nullptr : &tool);
        Gui::Tooltip(tool.title);
        DrawIcon(tool.PreviewSpriteName, Rect::Around(Gui::LastItemRect().Center(), Vector2(28)), selected);
    }
    // A tab's page goes before the current tool, whose settings are then not shown.
    EditorToolSettings* shown = tab.page ? tab.page.get() : work->tools.CurrentTool();
    if (!shown) Gui::Text("Pick a tool. Without one, dragging moves the view.", Gui::Colors::faint);
    // The address as an ID keeps equally named fields of different tools apart; otherwise ImGui
    // would carry the state of one over to the other.
    ImGui::PushID(shown);
    if (shown && Gui::Section(shown->title)) shown->DrawInspector(work->panel);
    ImGui::PopID();
    EndDock();
}

void LevelEditorUI::DrawSidePanel(Vector2 screen) {
    BeginDock("side", {screen.x - sideWidth, headerHeight}, {sideWidth, screen.y - headerHeight}, IsBusy());
    if (Gui::Section("Layers"))
        for (int place = 0; place < std::ssize(layerNames); ++place) {
            const auto layer = static_cast<Layers>(place);
            // Odd places go into the second column, at 264 / 2 + 4 = 136 points.
            if (place % 2 == 1) ImGui::SameLine(sideWidth / 2 + 4);
            if (bool on = layers->IsOn(layer); Gui::Checkbox(layerNames[place], on))
                layers->OnToggleSwitched(layer, on);
        }
    work->browser.Draw();
    EndDock();
}

// A lock covers the board, and says what the editor waits for.
void LevelEditorUI::DrawOverBoard(Vector2 screen) {
    const Rect board{{tabsWidth + inspectorWidth, headerHeight}, {screen.x - sideWidth, screen.y}};
    // The full lock goes first, as its reason tells of work under way. The window lies over the
    // whole board and so takes the mouse from it.
    if (const bool busy = editor->locker.IsLocked(AllHUD); busy || editor->locker.IsLocked(EditorHUD)) {
        const std::string reason = busy ? fmt::format("{}...", editor->locker.Reason(AllHUD))
                                        : "No target file: load a file on the right, or make a new one";
        ImGui::SetNextWindowBgAlpha(busy ? 0.4f : 0.8f);
        BeginDock("lock", board.min, board.Size(), false);
        ImGui::SetCursorPos({(board.Size().x - ImGui::CalcTextSize(reason.c_str()).x) / 2, board.Size().y / 2});
        Gui::Text(reason);
    } else {
        BeginDock("centre", board.max - Vector2(112, 52), {112, 52}, false, ImGuiWindowFlags_NoBackground);
        // Goes to the origin of the world, which need not be the middle of the cells.
        if (Gui::Button("Centre", -1)) editor->cameraController->MoveTo({});
    }
    EndDock();

    // A reference, so that Dismiss clears the very text that is shown. Trouble hides a note until
    // it is dismissed.
    std::string& told = editor->trouble.empty() ? editor->note : editor->trouble;
    if (told.empty()) return;
    ImGui::PushStyleColor(ImGuiCol_WindowBg, Gui::Colors::danger);
    ImGui::SetNextWindowPos({board.min.x, board.min.y});
    // A height of 0 lets ImGui fit the window to its text.
    ImGui::SetNextWindowSize({board.Size().x, 0});
    ImGui::Begin("trouble", nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoFocusOnAppearing);
    ImGui::PopStyleColor();
    const bool dismissed = Gui::Button("Dismiss");
    ImGui::SameLine();
    // Compares addresses, not texts: only the note speaks of undo, and only while there is
    // something to undo.
    const bool goesWithUndo = &told == &editor->note && editor->history.CanUndo();
    Gui::Text(told + (goesWithUndo ? " Undo brings back what you had." : ""));
    if (dismissed) told.clear();
    ImGui::End();
}

}  // namespace Editor
