// The tabs that work on no cells: scenery, quests, the world's settings, and the page about the build.
#include "editor/inspector/EditorSettingsPanel.h"
#include "editor/stage/LevelEditorController.h"
#include "editor/tools/EditorTool.h"
#include "engine/core/Version.h"
#include "engine/device/Preferences.h"
#include "engine/imgui/Widgets.h"
#include "engine/render/Layers.h"
#include "framework/GameConfig.h"
#include "game/camera/CameraController.h"
#include "game/stage/EnvironmentView.h"
#include "game/touch/InputTools.h"

using namespace Game;

namespace Editor {
namespace {

// Adds, picks, drags and sorts pieces of scenery.
class EnvironmentTool : public EditorTool {
public:
    explicit EnvironmentTool(BrushContext& context) : EditorTool(context, "Scenery parts", "Environment") {}

    void DrawInspector(EditorSettingsPanel& panel) override {
        panel.DrawEnvironmentList("Environment part", id);
        bool sortedAnew = panel.DrawSortLayerSelector("layer", layer);
        sortedAnew |= Gui::IntField("order", order);
        if (sortedAnew && selected && (selected->Layer() != layer || selected->Order() != order)) {
            selected->SetLayer(layer);
            selected->SetOrder(order);
            NotifyWorldChange();
        }
        if (Gui::Button("Add", -1, Gui::Colors::proceed) && !id.empty()) {
            selected = &View().Add(id, layer, order);
            selected->Object().SetPosition(context.editor.cameraController->GetCentralWorldPoint());
            NotifyWorldChange();
        }
        if (Gui::Button("Remove", -1) && selected) {
            View().Remove(*selected);
            NotifyWorldChange();
        }
        if (Gui::Button("Remove All", -1, Gui::Colors::danger)) {
            View().Clear();
            NotifyWorldChange();
        }
    }

    // Of parts that overlap, the one that was added first is picked.
    bool StartWorking(Vector2 screenPoint) override {
        const Vector2 point = InputTools::ScreenToWorld(screenPoint);
        const std::vector<EnvironmentPartView*> parts = View().GetParts();
        const auto hit = std::ranges::find_if(parts, [&](auto* part) { return part->GetBounds().Contains(point); });
        selected = hit == parts.end() ? nullptr : *hit;
        if (!selected) return false;
        id = selected->id;
        layer = selected->Layer();
        order = selected->Order();
        dragStart = point;
        partStart = selected->Object().Position();
        return true;
    }

    void Work(Vector2 screenPoint) override {
        if (selected)
            selected->Object().SetPosition(partStart + Vector3(InputTools::ScreenToWorld(screenPoint) - dragStart, 0));
    }

    void StopWorking() override {
        if (selected && selected->Object().Position() != partStart) NotifyWorldChange();
    }

    void UpdateGizmo(Vector2) override {
        if (selected) context.gizmos.frame = selected->GetBounds();
    }

private:
    EnvironmentView& View() const { return *context.editor.environment; }

    std::string id;
    int layer = SortingLayer::Named("EnvironmentFront").Id();
    int order = 0;
    Ref<EnvironmentPartView> selected;
    Vector2 dragStart{};
    Vector3 partStart{};
};

class LevelQuestsTool : public EditorTool {
public:
    explicit LevelQuestsTool(BrushContext& context) : EditorTool(context, "Level quests", "") {}
    bool LockCamera() const override { return false; }

    void DrawInspector(EditorSettingsPanel& panel) override {
        GameWorldConfig& world = context.editor.world;
        bool changed = panel.DrawQuestChain(world.mainQuest);
        ImGui::Dummy({0, 8});
        Gui::Bold("Quests");
        const auto drawChain = [&](GameQuestChain& chain) { return panel.DrawQuestChain(chain); };
        changed |= panel.DrawList("Chain", world.quests, drawChain, [&] { return CreateQuest(world); });
        if (changed) NotifyWorldChange();
    }

private:
    static constexpr const char* CounterKey = "LevelQuestsTool_counter";

    // The counter belongs to the device. A world that came from another may have used a number already.
    static GameQuestChain CreateQuest(const GameWorldConfig& world) {
        int counter = Preferences::Current().GetInt(CounterKey, 1);
        GameQuestChain chain;
        do chain.id = fmt::format("Quest_{}", counter++);
        while (std::ranges::count(world.quests, chain.id, &GameQuestChain::id) > 0);
        Preferences::Current().SetInt(CounterKey, counter);
        return chain;
    }
};

class WorldSettings : public EditorToolSettings {
public:
    explicit WorldSettings(BrushContext& context) : EditorToolSettings(context, "World settings") {}
    void OnSelected() override { context.editor.cameraState = context.editor.world.initialState.camera; }

    void DrawInspector(EditorSettingsPanel&) override {
        LevelEditorController& editor = context.editor;
        Vector2 corner = editor.world.bounds.min, size = editor.world.bounds.Size();
        bool changed = WholeField("World bounds width", size.x);
        changed |= WholeField("World bounds height", size.y);
        changed |= WholeField("World bounds x", corner.x);
        changed |= WholeField("World bounds y", corner.y);
        if (changed) {
            editor.world.bounds = {corner, corner + size};
            editor.OnChange();
        }

        CameraState& camera = editor.cameraState;
        Gui::FloatField("Camera Zoom", camera.zoom, 0.1f, 200);
        Gui::FloatField("Camera max Zoom", camera.maxZoom);
        Gui::FloatField("Camera Position X", camera.position.x, -1000, 1000);
        Gui::FloatField("Camera Position Y", camera.position.y, -1000, 1000);
        if (!Gui::Button("apply to camera", -1)) return;
        editor.cameraController->TrySetMaxZoom(camera.maxZoom);
        editor.cameraController->SetZoom(camera.zoom);
        editor.cameraController->MoveTo(camera.position);
        editor.OnChange();
    }

private:
    static bool WholeField(const std::string& label, float& value) {
        int whole = static_cast<int>(std::clamp<double>(value, INT_MIN, INT_MAX));
        if (!Gui::IntField(label, whole)) return false;
        value = static_cast<float>(whole);
        return true;
    }
};

struct AboutPage : EditorToolSettings {
    explicit AboutPage(BrushContext& context) : EditorToolSettings(context, "About the editor") {}

    void DrawInspector(EditorSettingsPanel&) override {
        const Orvalib::BuildInfo& build = Orvalib::GameConfig::buildInfo;
        Gui::Text(fmt::format("Version: {}.{}", applicationVersion, build.commit.substr(0, 6)));
        for (const std::string& pack : build.bundlePacks) Gui::Text(pack, Gui::Colors::faint);
        ImGui::Separator();
        Gui::Text(
            "The arrow keys move the view, and the wheel zooms. Dragging with the right mouse button moves the view "
            "too, and so does any drag while Control is held.\n\nControl Z undoes, Control Y redoes, Control S saves.",
            Gui::Colors::faint);
    }
};

}  // namespace

LevelEditorTab EnvironmentTab(BrushContext& context) { return LevelEditorTab::Of<EnvironmentTool>(context); }
LevelEditorTab LevelSettingsTab(BrushContext& context) {
    return {LevelEditorTab::Of<LevelQuestsTool>(context).tools, true};
}
LevelEditorTab WorldSettingsTab(BrushContext& context) { return {.page = std::make_unique<WorldSettings>(context)}; }
LevelEditorTab AboutTab(BrushContext& context) { return {.page = std::make_unique<AboutPage>(context)}; }

}  // namespace Editor
