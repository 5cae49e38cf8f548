// The brushes of the tabs for terrain, entities, mist and data transfer.
#include "editor/inspector/EditorSettingsPanel.h"
#include "editor/stage/LevelEditorController.h"
#include "editor/stage/LevelEditorWorldValidator.h"
#include "editor/tools/EditorTool.h"
#include "engine/core/Frame.h"
#include "engine/core/Random.h"
#include "engine/imgui/Widgets.h"
#include "game/core/GameManager.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/land/MistController.h"
#include "game/quests/InteractiveController.h"
#include "game/tools/CellsMap.h"

using namespace Game;

namespace Editor {
namespace {

using Brush = BaseLevelEditorBrush;

// What the designer places. It outlives test play.
struct Picked {
    Symbol tile;
    int colorId = 0;
    EntityType entity;
};

Picked& Pick() { return Frame::Current().Room<Picked>(); }

// ---- Terrain ----

struct TerrainEditorBrush : Brush {
    explicit TerrainEditorBrush(BrushContext& context) : Brush(context, "Draw tiles", "DrawTiles") {}

    void DrawInspector(EditorSettingsPanel& panel) override {
        Brush::DrawInspector(panel);
        if (Gui::Button("Paint all", -1)) OnAllPainted();
        panel.DrawTileSelector("tile", tile, colorId);
    }

    void Apply(const Cells& cells) override {
        for (const Cell cell : cells) {
            const CellTerrainModel* old = context.terrainLayer.GetCell(cell);
            CellTerrainModel model = old ? *old : CellTerrainModel{.position = cell};
            model.tileType = tile;
            model.colorId = colorId;
            context.terrainLayer.UpdateCell(model);
        }
    }

    void OnAllPainted() {
        for (CellTerrainModel& model : context.terrainLayer.GetState().models) {
            model.colorId = colorId;
            context.terrainLayer.UpdateCell(model);
        }
        NotifyWorldChange();
    }

    Symbol& tile = Pick().tile;
    int& colorId = Pick().colorId;
};

struct EraserEditorBrush : Brush {
    explicit EraserEditorBrush(BrushContext& context) : Brush(context, "Remove tiles", "RemoveTiles") {}
    void Apply(const Cells& cells) override {
        for (const Cell cell : cells) context.terrainLayer.ClearCell(cell);
    }
};

// Changes only the cells that are ground already.
struct GroundBrush : Brush {
    using Brush::Brush;
    virtual void Change(CellTerrainModel& model) const = 0;

    void Apply(const Cells& cells) final {
        for (const Cell cell : cells) {
            if (!context.terrainLayer.HasCell(cell)) continue;
            CellTerrainModel model = *context.terrainLayer.GetCell(cell);
            Change(model);
            context.terrainLayer.UpdateCell(model);
        }
    }
};

struct SuperDryEditorBrush : GroundBrush {
    explicit SuperDryEditorBrush(BrushContext& context) : GroundBrush(context, "Super dry", "SuperDry") {}
    void Change(CellTerrainModel& model) const override { model.superDry = true; }
};

struct DryEditorBrush : GroundBrush {
    explicit DryEditorBrush(BrushContext& context) : GroundBrush(context, "Dry ground", "Dry") {}
    void Change(CellTerrainModel& model) const override { model.healRequired = healRequired; }

    void DrawInspector(EditorSettingsPanel& panel) override {
        Brush::DrawInspector(panel);
        Gui::IntField("heal required", healRequired, 1);
    }

    int healRequired = 1;
};

struct EraseDryEditorBrush : GroundBrush {
    explicit EraseDryEditorBrush(BrushContext& context) : GroundBrush(context, "Remove dry", "RemoveDry") {}
    void Change(CellTerrainModel& model) const override {
        model.superDry = false;
        model.healRequired = 0;
    }
};

// ---- Selection ----

Cells GetSelection(const BrushContext& context) {
    Cells cells;
    for (const Cell cell : context.selection) cells.push_back(cell);
    return cells;
}

// Toggles the cells that it touches, each once in a stroke.
struct SelectionEditorBrush : Brush {
    explicit SelectionEditorBrush(BrushContext& context) : Brush(context, "Select cells", "Select") {}
    void OnSelected() override { context.copyPaste.Clear(); }
    bool WorldWasChanged() const override { return false; }

    void DrawInspector(EditorSettingsPanel& panel) override {
        Brush::DrawInspector(panel);
        if (Gui::Button("Clear selection", -1)) context.selection.Clear();
        std::int64_t heal = 0;
        for (const Cell cell : context.selection)
            if (const CellTerrainModel* ground = context.terrainLayer.GetCell(cell)) heal += ground->HealLeft();
        std::string shown = std::to_string(heal);
        Gui::TextField("Selected heal count", shown, ImGuiInputTextFlags_ReadOnly);
    }

    void UpdateGizmo(Vector2 screenPoint) override {
        Brush::UpdateGizmo(screenPoint);
        context.gizmos.selection = true;
    }

    bool OnStartDrawing(Cell) override {
        touched.Clear();
        return true;
    }

    void Apply(const Cells& cells) override {
        for (const Cell cell : cells) {
            if (touched.Contains(cell)) continue;
            touched.Add(cell);
            if (!context.selection.Remove(cell)) context.selection.Add(cell);
        }
    }

    OrderedSet<Cell> touched;
};

// Pastes the selection, as it was when it was last copied, with its middle where the finger lifts.
struct CloneEditorBrush : Brush {
    explicit CloneEditorBrush(BrushContext& context) : Brush(context, "Clone selection", "Clone") {}

    void OnSelected() override {
        if (context.copyPaste.IsBufferEmpty()) CopySelection();
    }

    void DrawInspector(EditorSettingsPanel&) override {
        if (Gui::Button("Re-copy selection", -1)) CopySelection();
        Gui::Checkbox("Paste terrain", pasteOptions.PasteTerrain);
        Gui::Checkbox("Paste entities", pasteOptions.PasteEntities);
    }

    void UpdateGizmo(Vector2 screenPoint) override {
        Brush::UpdateGizmo(screenPoint);
        context.gizmos.selection = true;
    }

    Cells GetAffectedCells(Cell position) const override {
        Cells cells = GetSelection(context);
        const Cell shift = LowerCorner(position) - Cell(CellRect::Around(cells).min, 0);
        for (Cell& cell : cells) cell += shift;
        return cells;
    }

    void OnStopDrawing() override { context.copyPaste.Paste(LowerCorner(*currentPosition), pasteOptions); }

    void CopySelection() { context.copyPaste.Copy(GetSelection(context)); }
    Cell LowerCorner(Cell pointer) const {
        return pointer - Cell((CellRect::Around(GetSelection(context)).Size() - 1) / 2, 0);
    }

    PasteOptions pasteOptions{true, true};
};

// Selects cells for a tile file, and pastes such a file onto the cells that it was made from.
struct DataTransferBrush : SelectionEditorBrush {
    using SelectionEditorBrush::SelectionEditorBrush;

    void OnSelected() override {
        SelectionEditorBrush::OnSelected();
        context.selection.Clear();
    }

    void DrawInspector(EditorSettingsPanel& panel) override {
        SelectionEditorBrush::DrawInspector(panel);
        ImGui::Separator();
        Gui::Checkbox("Paste terrain", Options.PasteTerrain);
        Gui::Checkbox("Paste content", Options.PasteEntities);
        const float half = (ImGui::GetContentRegionAvail().x - ImGui::GetStyle().ItemSpacing.x) / 2;
        ImGui::BeginDisabled(context.selection.IsEmpty());
        if (Gui::Button("Save##tiles", half))
            panel.RequestFile("Save to file", "Selection.tiles", [this](const std::string& file) { Save(file); });
        ImGui::EndDisabled();
        ImGui::SameLine();
        ImGui::BeginDisabled(!Options.PasteTerrain && !Options.PasteEntities);
        if (Gui::Button("Load##tiles", half))
            panel.RequestFile("Select file", "", [this](const std::string& file) { Load(file); });
        ImGui::EndDisabled();
    }

    void Save(const std::string& file) {
        const bool saved = context.copyPaste.TrySaveToFile(GetSelection(context), file);
        context.editor.trouble = saved ? "" : file + " cannot be written";
    }

    void Load(const std::string& file) {
        const bool loaded = context.copyPaste.TryLoadFromFile(file, Options);
        context.editor.trouble = loaded ? "" : file + " is no tile file";
        if (loaded) NotifyWorldChange();
    }

    PasteOptions Options;
};

// ---- Entities ----

bool IsNoMist(const GameEntity& entity) { return entity.Type() != TechEntities::Mist; }

struct EntitySpawnerBrush : Brush {
    explicit EntitySpawnerBrush(BrushContext& context) : Brush(context, "Create entity", "CreateEntity") {}
    void DrawInspector(EditorSettingsPanel& panel) override { panel.DrawEntitySelector("entity", entity); }

    void Apply(const Cells& cells) override {
        const EntityDescription* description = entity ? EntityFactory::Current().GetEntityDescription(entity) : nullptr;
        if (!description) return;
        for (const Cell cell : cells) {
            if (description->InLayer() && !context.terrainLayer.HasCell(cell)) continue;
            if (context.contentlayer.GetCellOnlyContent(cell, false)) context.contentlayer.Clear(cell, IsNoMist);
            context.contentlayer.Create(entity, cell);
        }
    }

    EntityType& entity = Pick().entity;
};

struct EntityEraserEditorBrush : Brush {
    explicit EntityEraserEditorBrush(BrushContext& context) : Brush(context, "Remove entity", "RemoveEntity") {}
    void Apply(const Cells& cells) override {
        for (const Cell cell : cells) context.contentlayer.Clear(cell, IsNoMist);
    }
};

// Picks an entity, and shows what a design may say about it.
struct ComponentEditorBrush : Brush {
    explicit ComponentEditorBrush(BrushContext& context) : Brush(context, "Components", "AddToOrb") {}
    bool WorldWasChanged() const override { return false; }

    bool OnStartDrawing(Cell cell) override {
        GameEntity* picked = context.contentlayer.GetCellOnlyContent(cell, false);
        if (picked) selection = picked->id;
        return picked;
    }

    void DrawInspector(EditorSettingsPanel&) override {
        const GameEntity* entity = context.world.contentLayer->GetEntity(selection);
        if (!entity) return Gui::Text("Click an entity on the ground.", Gui::Colors::faint);
        ImGui::PushID(selection.c_str());
        Gui::Bold(fmt::format("{} at {}:{}", entity->Type(), entity->GetCell().x, entity->GetCell().y));
        if (DrawStoreHouseComponent(*entity)) NotifyWorldChange();
        ImGui::Dummy({0, 10});
        if (DrawInteractiveComponent()) NotifyWorldChange();
        ImGui::PopID();
    }

    static bool DrawStoreHouseComponent(const GameEntity& entity) {
        Storehouse* storehouse = entity.Get<Storehouse>();
        if (!storehouse) return false;
        Gui::Text("Storage formula overrides");
        auto& overrides = storehouse->contentFormulaOverrides;
        bool changed = false;
        for (const auto [name, config] : entity.description.storages) {
            std::string formula = overrides.Contains(name) ? overrides[name] : "";
            const bool typed = Gui::TextField("-" + name, formula);
            if (!formula.empty() && LevelEditorWorldValidator::HasFormulaInvalidEntities(formula))
                Gui::Text("The game cannot use this formula. The entity will be dropped when the world is next opened.",
                          Gui::Colors::bad);
            if (!typed) continue;
            if (formula.empty()) overrides.Remove(name);
            else overrides[name] = formula;
            changed = true;
        }
        return changed;
    }

    bool DrawInteractiveComponent() {
        InteractiveController& interactives = *context.editor.interactives;
        bool isInteractive = interactives.HasItem(selection);
        Interactive record = isInteractive ? *interactives.TryGetItem(selection) : Interactive();
        bool changed = Gui::Checkbox("Interactive object", isInteractive);
        if (!isInteractive) {
            interactives.Remove(selection);
            return changed;
        }
        if (changed) record.id = Random::Cosmetic().Guid();
        if (std::string id = record.id; Gui::TextField("id", id) && !id.empty()) {
            record.id = id;
            changed = true;
        }
        changed |= Gui::Checkbox("visible under mist", record.visibleUnderMist);
        interactives.Add(selection, record);
        return changed;
    }

    std::string selection;  // an id, which outlasts undo
};

// A ground entity swaps places with what it is dropped on, and goes back when it is dropped off the ground.
struct DragEntityLevelEditorBrush : Brush {
    explicit DragEntityLevelEditorBrush(BrushContext& context) : Brush(context, "Move entity", "DragnDrop") {}
    void DrawInspector(EditorSettingsPanel&) override { Gui::Checkbox("flying", flying); }
    bool Snaps() const override { return !flying; }

    bool OnStartDrawing(Cell cell) override {
        entity = context.contentlayer.GetCellOnlyContent(cell, flying);
        if (!entity) return false;
        startCell = entity->GetCell();
        grip = startCell - cell;
        return true;
    }

    void Apply(const Cells&) override {
        if (!entity) return;
        Put(*entity, *currentPosition + grip);
        if (flying) entity->SetPosition(floatPosition + Vector3(grip));
    }

    void OnStopDrawing() override {
        if (!entity) return;
        const Cell target = *currentPosition + grip;
        if (!flying && !context.terrainLayer.HasCell(target)) return Put(*entity, startCell);
        context.contentlayer.SyncEntity(*entity);
        if (flying) return;
        for (GameEntity* other : context.contentlayer.GetCellContent(target, false)) {
            if (other == entity.Get()) continue;
            Put(*other, startCell);
            context.contentlayer.SyncEntity(*other);
        }
    }

    static void Put(GameEntity& moved, Cell cell) {
        moved.SetCell(cell);
        moved.layerInteraction->SetSnapTarget(cell);
    }

    bool flying = false;
    Ref<GameEntity> entity;
    Cell startCell{};
    Cell grip{};  // from the touched cell to the entity's own; a large one does not jump when it is picked up
};

// ---- Mist ----

bool GetCellIsMisted(const MistController& zones, Cell cell) {
    return zones.Find([cell](const MistGenerator& mist) {
        return std::ranges::count(mist.influence, cell - mist.entity->GetCell()) > 0;
    });
}

// Begins a zone, and selects it.
struct MistSpawnEditorBrush : Brush {
    explicit MistSpawnEditorBrush(BrushContext& context) : Brush(context, "Create mist", "MistGenerator") {}

    bool OnStartDrawing(Cell cell) override {
        if (GetCellIsMisted(*context.world.mistController, cell)) return false;
        if (const GameEntity* zone = context.world.contentLayer->Create(TechEntities::Mist, cell)) {
            context.SelectedMist = zone->id;
            NotifyWorldChange();
        }
        return false;
    }
};

// A zone is removed only at its own cell.
struct MistSpawnEraseEditorBrush : Brush {
    explicit MistSpawnEraseEditorBrush(BrushContext& context) : Brush(context, "Remove mist", "MistGeneratorErase") {}

    bool OnStartDrawing(Cell cell) override {
        if (const MistGenerator* mist = context.world.mistController->FindInCell(cell)) {
            mist->entity->Remove();
            NotifyWorldChange();
        }
        return false;
    }
};

// Adds cells that no zone has to the selected zone, or takes cells out of it. A zone without cells is removed.
struct MistEditorBrush : Brush {
    explicit MistEditorBrush(BrushContext& context) : Brush(context, "Draw mist", "DrawMist") {}
    bool WorldWasChanged() const override { return wasChanges; }

    void DrawInspector(EditorSettingsPanel& panel) override {
        Brush::DrawInspector(panel);
        Gui::Checkbox("Draw/Erase", draw);
        if (panel.DrawMistSelector("Zones", context.SelectedMist)) NotifyWorldChange();
    }

    bool OnStartDrawing(Cell) override {
        wasChanges = false;
        return Zones().GetItem(context.SelectedMist);
    }

    void Apply(const Cells& cells) override {
        MistGenerator* mist = Zones().GetItem(context.SelectedMist);
        if (!mist) return;
        const std::size_t before = mist->influence.size();
        for (const Cell cell : cells) {
            const Cell offset = cell - mist->entity->GetCell();
            if (!draw) std::erase(mist->influence, offset);
            else if (!GetCellIsMisted(Zones(), cell)) mist->influence.push_back(offset);
        }
        wasChanges |= mist->influence.size() != before;
        if (mist->influence.empty()) mist->entity->Remove();
    }

    MistController& Zones() const { return *context.world.mistController; }

    bool draw = true;
    bool wasChanges = false;
};

}  // namespace

LevelEditorTab GameTilesPalette(BrushContext& context) {
    return LevelEditorTab::Of<TerrainEditorBrush, EraserEditorBrush, SuperDryEditorBrush, DryEditorBrush,
                              EraseDryEditorBrush, SelectionEditorBrush, CloneEditorBrush>(context);
}

LevelEditorTab LevelEditorEntitySpawner(BrushContext& context) {
    return LevelEditorTab::Of<EntitySpawnerBrush, EntityEraserEditorBrush, ComponentEditorBrush,
                              DragEntityLevelEditorBrush>(context);
}

LevelEditorTab MistTab(BrushContext& context) {
    return LevelEditorTab::Of<MistSpawnEditorBrush, MistSpawnEraseEditorBrush, MistEditorBrush>(context);
}

LevelEditorTab LevelEditorDataTransfer(BrushContext& context) {
    return {LevelEditorTab::Of<DataTransferBrush>(context).tools, true};
}

}  // namespace Editor
