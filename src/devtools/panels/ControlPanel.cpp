/*
 * Builds developer panels and draws them with ImGui. A window that starts asks the manager for the
 * panels registered under its id; the manager makes each one, gives its controls their looks and
 * prepares it, and the window keeps those that succeed. From then on the window draws its panels
 * in OnGui: BuildLayout turns the declared rows and shares into rectangles, the controls draw
 * themselves there, and a touched control makes the panel check its values. Registration must come
 * before the window starts, and building before drawing.
 */
#include "devtools/panels/ControlPanel.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/data/OrderedMap.h"
#include "engine/imgui/Widgets.h"
#include "engine/scene/Template.h"

namespace App {
namespace {

using Layout = BaseControlItem::Layout;

struct TestCheatPanelView {
    CPInput input{{.layout = Layout{5, 1, 0}}};
    CPButton Button1{{.label = "ЖМИ"}};
    CPDropdown dropdown{{.layout = Layout{1, 1, 1}}};
    CPLabel label2{{.label = "Тута делать ТУЦ"}};
    CPToggle t1{{.defaultValue = true}};
    CPLabel label1{{.label = "Надпысь", .layout = Layout{1, 1, 3}}};

    // The order counts, because a control without a layout joins the row of the one before it.
    // Here label2 and t1 follow dropdown into row 1. The rows in use are 0, 1 and 3, so the panel
    // has three rows and no gap for row 2.
    PanelControls Controls() {
        return {{"input", &input},   {"Button1", &Button1}, {"dropdown", &dropdown},
                {"label2", &label2}, {"t1", &t1},           {"label1", &label1}};
    }
};

class TestPanelConfig : public ControlPanelConfig<TestCheatPanelView> {
    void Prepare() override { view->dropdown.SetOptions({"asdasd", "123123", "tertertgert"}); }

    void Check() override {
        // Reading the button uses up its press, so the lines below run once per press. A Check
        // caused by the toggle ends here.
        if (!view->Button1) return;
        LogInfo("Sending {}", view->input.currentValue);
        LogInfo("Drop {}", view->dropdown.Text());
    }
};

ImU32 GuiColor(Color color) { return ImGui::ColorConvertFloat4ToU32({color.r, color.g, color.b, color.a}); }

}  // namespace

bool CPButton::Draw(const std::string& name, Vector2 size) {
    // ImGui hides what follows "##" but counts it in the widget's id, so buttons with equal labels
    // stay apart by name.
    if (!Gui::Button(attributes.label + "##" + name, size.x, GuiColor(prefab.face))) return false;
    isPressed = true;
    return true;
}

bool CPToggle::Draw(const std::string& name, Vector2) { return Gui::Checkbox("##" + name, isChecked); }

// Returns false even after an edit, so typing raises no Check. The text is read when another
// control, such as a button, causes one.
bool CPInput::Draw(const std::string& name, Vector2 size) {
    const std::string before = shown;
    ImGui::SetNextItemWidth(size.x);
    Gui::LiveTextField("##" + name, shown);
    if (shown != before) currentValue = shown;
    return false;
}

bool CPDropdown::Draw(const std::string& name, Vector2 size) {
    ImGui::SetNextItemWidth(size.x);
    // The choice comes back as text and is turned into an index again: "123123" in the test panel
    // gives 1. Of two equal options the first is found.
    if (std::string text = Text(); Gui::Choice("##" + name, text, options))
        currentValueInt = static_cast<int>(std::ranges::find(options, text) - options.begin());
    return false;
}

bool CPLabel::Draw(const std::string&, Vector2) {
    // Lowers the text by the frame padding that the panel has pushed, so it lines up with the
    // framed controls of its row.
    ImGui::AlignTextToFramePadding();
    Gui::Text(attributes.label, GuiColor(prefab.text));
    return false;
}

// Groups the controls by row first, since the shares of a row and the number of rows must be known
// before anything can be placed. The result keeps the order of the controls, whatever their rows.
std::vector<Rect> BuildLayout(const PanelControls& controls, Vector2 size) {
    OrderedMap<int, std::vector<std::pair<std::size_t, Layout>>> rows;
    int lastRow = 0;
    for (std::size_t index = 0; index < controls.size(); ++index) {
        const Layout layout = controls[index].second->attributes.layout.value_or(Layout{.row = lastRow});
        lastRow = layout.row;
        rows[layout.row].emplace_back(index, layout);
    }

    std::vector<Rect> places(controls.size());
    for (Vector2 corner{}; const auto [number, row] : rows) {
        float shares = 0;
        for (const auto& [index, layout] : row) shares += layout.width;
        // Shares of 5 and 1 in a panel 600 wide give a unit of 100: the first control spans 0 to
        // 500, the second 500 to 600. The widths of a row must add up to more than 0.
        const Vector2 unit(size.x / shares, size.y / rows.Count());
        for (const auto& [index, layout] : row) {
            places[index] = {corner, corner + unit * Vector2(layout.width, layout.height)};
            corner.x = places[index].max.x;
        }
        // Goes down by one row whatever the heights in it, so a control of height 2 reaches into
        // the row below.
        corner = {0, corner.y + unit.y};
    }
    return places;
}

void BaseControlPanelConfig::Draw() {
    const PanelControls controls = Controls().value();
    const ImVec2 corner = ImGui::GetCursorPos();
    const Vector2 size(ImGui::GetContentRegionAvail().x, AppManager::controlPanelManager->PrefabsLibrary().panelHeight);
    const std::vector<Rect> places = BuildLayout(controls, size);
    // Copies of one panel use the same control names; the panel's address keeps their ImGui ids
    // apart.
    ImGui::PushID(this);
    for (std::size_t index = 0; const auto& [name, control] : controls) {
        const Rect place = places[index++];
        // A tenth of the shorter side, half of it on each edge. A place of 500 by 60 has a padding
        // of 6 and leaves 494 by 54.
        const float padding = 0.1f * std::min(place.Size().x, place.Size().y);
        const Vector2 room = place.Size() - Vector2(padding);
        ImGui::SetCursorPos({corner.x + place.min.x + padding / 2, corner.y + place.min.y + padding / 2});
        // ImGui makes a control as high as its text and this padding.
        ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, {8, std::max(0.f, (room.y - ImGui::GetFontSize()) / 2)});
        ImGui::PushStyleColor(ImGuiCol_FrameBg, GuiColor(control->prefab.face));
        ImGui::PushStyleColor(ImGuiCol_Text, GuiColor(control->prefab.text));
        const bool touched = control->Draw(name, room);
        ImGui::PopStyleColor(2);
        ImGui::PopStyleVar();
        // Runs before the later controls are drawn, so Check sees their values from the frame
        // before.
        if (touched) Check();
    }
    ImGui::PopID();
    // The controls were placed by hand. Going back and claiming the whole area makes the next
    // panel start below this one.
    ImGui::SetCursorPos(corner);
    ImGui::Dummy({size.x, size.y});
    ImGui::Separator();
}

void ControlPanelWindowView::AddPanel(std::unique_ptr<BaseControlPanelConfig> panel) {
    if (AppManager::controlPanelManager->Build(*panel)) panels.push_back(std::move(panel));
}

void ControlPanelWindowView::OnStart() { AppManager::controlPanelManager->RequestWindow(*this); }

void ControlPanelWindowView::OnGui() {
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    const float width = std::min(440.f, screen.x - 160);
    ImGui::SetNextWindowPos({screen.x - width - 8, 130}, ImGuiCond_FirstUseEver);
    ImGui::SetNextWindowSize({width, screen.y * 0.6f}, ImGuiCond_FirstUseEver);
    ImGui::Begin(Id().c_str(), nullptr, ImGuiWindowFlags_NoCollapse | ImGuiWindowFlags_NoBringToFrontOnFocus);
    for (const auto& panel : panels) panel->Draw();
    ImGui::End();
}

COMPONENT(ControlPanelPrefabsConfig)
APP_MODULE(ControlPanelManager, controlPanelManager)

const ControlPanelPrefabsConfig& ControlPanelManager::PrefabsLibrary() {
    if (!prefabsLibrary)
        prefabsLibrary = &Template::Get("ControlPanelPrefabsConfig").Instantiate<ControlPanelPrefabsConfig>(Object());
    return *prefabsLibrary;
}

void ControlPanelManager::Prepare() {
    // Registers the same panel three times, so the window shows three, each with its own view and
    // values.
    for (int copies = 0; copies < 3; ++copies) RegisterPanel<TestPanelConfig>("MainCheats");
}

void ControlPanelManager::RequestWindow(ControlPanelWindowView& window) {
    const std::string id = window.Id();
    // Looking up a new id adds an empty entry, which passes this test and is filled on the next
    // line.
    if (windowMap[id]) throw std::logic_error("Control panel with ID " + id + " already exist!");
    windowMap[id] = &window;
    // An id without registered panels is no error; its window stays empty.
    if (const auto* panels = TryGetPanelsById(id))
        for (const PanelMaker make : *panels) window.AddPanel(make());
}

bool ControlPanelManager::Build(BaseControlPanelConfig& panel) {
    const std::optional<PanelControls> controls = panel.Controls();
    if (!controls) {
        LogError("PanelView of {} wasn't created! Can't generate a view!", ShortClassName(typeid(panel)));
        return false;
    }
    for (const auto& [name, control] : *controls) {
        const std::string& kind = ShortClassName(typeid(*control));
        // The key is the control's actual class, so a CPButton needs a row named "CPButton".
        const ControlPrefab* prefab = PrefabsLibrary().Find(kind);
        if (!prefab) {
            LogError("Can't find prefab for {}", kind);
            return false;
        }
        // A copy, so later changes in the library do not reach panels already built.
        control->prefab = *prefab;
    }
    // Comes last, so a panel that fails above is never prepared.
    panel.Prepare();
    return true;
}

}  // namespace App
