#include "editor/inspector/EditorSettingsPanel.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "editor/stage/LevelEditorController.h"
#include "engine/animation/Animator.h"
#include "engine/data/StableSort.h"
#include "engine/data/Text.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Desktop.h"
#include "engine/device/Process.h"
#include "engine/imgui/ToolWindow.h"
#include "engine/render/Painter.h"
#include "framework/utils/TextOrder.h"
#include "game/actions/GameEvent.h"
#include "game/core/GameManager.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFactory.h"
#include "game/data/EntityFilter.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/MistController.h"
#include "game/stage/EnvironmentView.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"
#include "game/views/ground/TilemapDrawer.h"

using namespace Game;
using App::AppManager;
using App::ResourcesProvider;
using Orvalib::InvariantSortKey, Orvalib::NaturalSortKey;

namespace Editor {
namespace {

constexpr const char* TILE_TYPE_FALLBACK = "grass";
constexpr const char* tilesExtension = ".tiles";
constexpr float tileGap = 6;

// The side of square tiles of which so many fill a line.
float TileSize(int columns) { return std::floor((ImGui::GetContentRegionAvail().x + tileGap) / columns - tileGap); }

std::filesystem::path AssetsFolder() { return DataFolder::Root() / "Assets"; }

// A whole path leaves that folder.
std::filesystem::path TileFile(const std::string& typed) {
    std::filesystem::path file = AssetsFolder() / typed;
    return file.has_extension() ? file : file += tilesExtension;
}

// None where the desktop has no program for it; empty when the user cancels.
std::optional<std::string> AskDesktopForFile(const std::string& title, const std::string& start, bool toWrite) {
    if (!Desktop::IsPresent()) return {};
    Process gnome{{"zenity", "--file-selection", "--title=" + title, "--filename=" + start, "--file-filter=*.tiles"}};
    if (toWrite) gnome.arguments.insert(gnome.arguments.end(), {"--save", "--confirm-overwrite"});
    const Process kde{
        {"kdialog", "--title", title, toWrite ? "--getsavefilename" : "--getopenfilename", start, "*.tiles"}};
    for (const Process& dialog : {gnome, kde}) {
        try {
            return std::string(Trim(dialog.Run().output));
        } catch (const std::system_error&) {
        }
    }
    return {};
}

bool DrawMistName(MistController& zones, const MistGenerator& mist) {
    std::string name = mist.name;
    ImGui::SetNextItemWidth(-ImGui::GetFrameHeight() - 2);
    bool named = Gui::TextField("##Mist name", name);
    ImGui::SameLine(0, 2);
    if (ImGui::BeginCombo("##names", "", ImGuiComboFlags_NoPreview | ImGuiComboFlags_PopupAlignLeft)) {
        for (const std::string& known : AppManager::fogOfWar->GetMistNames())
            if (Gui::Selectable(known, known == mist.name)) {
                name = known;
                named = true;
            }
        ImGui::EndCombo();
    }
    Gui::NameLastItem("Mist names");
    const bool renamed = named && zones.TryUpdateName(*mist.entity, name);

    const App::FogConfig* fog = AppManager::fogOfWar->TryGetTerritory(mist.name);
    if (!fog) Gui::Text("Territory not found", Gui::Colors::bad);
    else
        Gui::Text(fmt::format("Force required: {}, premium: {}", fog->ForceRequired, fog->Premium ? "True" : "False"),
                  Gui::Colors::good);
    return renamed;
}

// A quest that the game cannot follow would otherwise show only in the log of a test play.
void WarnOfFaults(const GameQuestData& quest, const std::vector<std::string_view>& actions) {
    if (std::ranges::count(actions, quest.action) == 0) Gui::Text("Choose an action.", Gui::Colors::bad);
    try {
        EntityFilter::Create(quest.filter);
    } catch (const DataError& error) {
        Gui::Text(fmt::format("The game cannot read this filter: {}", error.what()), Gui::Colors::bad);
    }
}

}  // namespace

EditorSettingsPanel::EditorSettingsPanel(LevelEditorController& editor) : editor(editor) {
    TerrainLayer& terrain = *editor.gameManager->terrainLayer;
    subscriptions += terrain.UpdateAllEvent.Subscribe([this] { tileCounts.reset(); });
    subscriptions += terrain.UpdateCellTileEvent.Subscribe([this](Cell) { tileCounts.reset(); });
    subscriptions += terrain.ClearCellTileEvent.Subscribe([this](Cell) { tileCounts.reset(); });
}

// ---- Tiles ----

void EditorSettingsPanel::CountTiles() {
    const Symbol fallback = TILE_TYPE_FALLBACK;
    tileCounts.emplace();
    for (const auto [cell, model] : editor.gameManager->terrainLayer->GetAllCells())
        ++(*tileCounts)[{(model.tileType.IsEmpty() ? fallback : model.tileType).Index(), model.colorId}];
}

bool EditorSettingsPanel::DrawTileSelector(const std::string& label, Symbol& tile, int& colorId) {
    if (!tileCounts) CountTiles();
    Gui::Text(label, Gui::Colors::faint);
    const auto& kinds = editor.Object().FirstInTree<TilemapDrawer>()->Config().normalTiles;
    const float size = TileSize(3);
    bool changed = false;
    int place = 0;
    for (const auto [kind, view] : kinds) {
        const GameTile& normal = view.GetTile(GameTileState::Normal);
        for (const auto [id, color] : normal.GetColorVariants()) {
            const bool selected = kinds.Contains(tile) ? tile == kind && colorId == id : place == 0;
            if (place++ % 3 > 0) ImGui::SameLine(0, tileGap);
            if (Gui::Tile(fmt::format("{}:{}", kind, id), Vector2(size), selected)) {
                tile = kind;
                colorId = id;
                changed = true;
            }
            const Rect rect = Gui::LastItemRect();
            if (!normal.sprites.empty())
                Gui::Picture(normal.sprites[0], {rect.min + 6.f, rect.max - Vector2(6, 24)},
                             color.WithAlpha(selected ? 1 : 0.8f));
            const int count = (*tileCounts)[{kind.Index(), id}];
            const std::string uses = count > 0 ? std::to_string(count) : "-";
            Gui::NameLastItem(fmt::format("{}:{} cells", kind, id), uses);
            ImDrawList& list = *ImGui::GetWindowDrawList();
            list.AddText({rect.min.x + 6, rect.max.y - 23}, ImGui::GetColorU32(ImGuiCol_TextDisabled),
                         kind.Text().c_str());
            list.AddText({rect.max.x - 6 - ImGui::CalcTextSize(uses.c_str()).x, rect.max.y - 23},
                         ImGui::GetColorU32(ImGuiCol_Text), uses.c_str());
        }
    }
    return changed;
}

// ---- Entities ----

bool EditorSettingsPanel::DrawEntitySelector(const std::string& label, EntityType& type) {
    if (folders.IsEmpty()) {
        EntityTypeList sorted = EntityFactory::Current().GetTypes();
        StableSortBy(sorted, [](EntityType each) { return InvariantSortKey(each.ToString()); });
        for (const EntityType each : sorted) {
            const std::size_t bar = each.ToString().rfind('_');
            folders[each.ToString().substr(0, bar == std::string::npos ? 0 : bar)].push_back(each);
        }
        for (auto [name, types] : folders)
            if (!name.empty()) StableSortBy(types, [](EntityType each) { return NaturalSortKey(each.ToString()); });
    }
    Gui::Text(type ? fmt::format("{}: {}", label, type) : label, Gui::Colors::faint);
    bool changed = false;
    ImGui::BeginChild("folders");
    for (const auto [name, types] : folders)
        if (!name.empty() && Gui::Folder(name)) changed |= DrawEntityTiles(types, type);
    if (const EntityTypeList* loose = folders.Find("")) changed |= DrawEntityTiles(*loose, type);
    ImGui::EndChild();
    return changed;
}

bool EditorSettingsPanel::DrawEntityTiles(const EntityTypeList& types, EntityType& chosen) {
    const float size = TileSize(4);
    bool changed = false;
    for (int place = 0; const EntityType type : types) {
        if (place++ % 4 > 0) ImGui::SameLine(0, tileGap);
        if (Gui::Tile(type.ToString(), Vector2(size), type == chosen)) {
            chosen = type;
            changed = true;
        }
        Gui::Tooltip(type.ToString());
        const Rect rect = Gui::LastItemRect();
        if (ImGui::IsItemVisible()) DrawEntityPreview(type, {rect.min + 4.f, rect.max - 4.f});
    }
    return changed;
}

// The entity's own view, standing still. It is made when it is first seen.
void EditorSettingsPanel::DrawEntityPreview(EntityType type, const Rect& rect) {
    if (EntityFactory::Current().GetEntityDescription(type)->view.empty()) return;
    Ref<SceneObject>& stand = previews[type];
    if (!stand) {
        stand = &editor.Object().AddChild("preview");
        stand->Add<SortingGroup>().embedded = true;
        GameEntityView& view = ResourcesProvider::EntityViewFactory->CreateView(type, *stand);
        view.StopInnerAnimations();
        view.StopInnerParticles();
        if (auto* animator = view.Object().Get<Animator>()) animator->SetEnabled(false);
    }
    Gui::Paint(rect, [stand](Painter& painter, const Rect& place) {
        const Rect frame = Transformed(place, painter.transform), bounds = stand->FirstInTree<GameEntityView>()->bounds;
        const Vector2 room = frame.Size() / glm::max(bounds.Size(), 0.001f);
        const float scale = std::min(room.x, room.y);
        stand->localScale = Vector3(scale);
        stand->localPosition = {frame.Center() - bounds.Center() * scale, 0};
        painter.DrawEmbedded(*stand->Get<SortingGroup>());
    });
}

bool EditorSettingsPanel::DrawEntityBag(EntityBagRows& rows) {
    const EntityTypeList types = EntityFactory::Current().GetTypes();
    std::vector<std::string> names;
    for (const EntityType type : types) names.push_back(type.GUIName());
    const auto drawRow = [&](std::pair<EntityType, int>& row) {
        auto& [type, count] = row;
        if (!EntityFactory::Current().ValidateType(type)) type = types.at(0);
        std::string name = type.GUIName();
        ImGui::SetNextItemWidth(-ImGui::GetFrameHeight() - tileGap);
        bool changed = Gui::Choice("##Entity", name, names);
        if (changed) type = types[std::ranges::find(names, name) - names.begin()];
        for (const int step : {-1, 1}) {
            if (Gui::Button(fmt::format("{:+}", step))) {
                count = std::max(1, count + step);
                changed = true;
            }
            ImGui::SameLine();
        }
        Gui::IntField("##Amount", count, 0, INT_MAX - 1);
        return changed;
    };
    return DrawList("Entity", rows, drawRow, [&] { return std::pair(types.at(0), 1); });
}

OrderedMap<EntityType, int> EditorSettingsPanel::ToBag(const EntityBagRows& rows) {
    OrderedMap<EntityType, int> bag;
    for (const auto& [type, count] : rows) bag[type] = count;
    return bag;
}

// ---- Mist and scenery ----

bool EditorSettingsPanel::DrawMistSelector(const std::string& label, std::string& zoneId) {
    MistController& zones = *editor.gameManager->mistController;
    Gui::Text(label, Gui::Colors::faint);
    if (!zones.GetItem(zoneId))
        Gui::Text(zones.NumItems() > 0 ? "Pick the zone to draw into." : "Create a mist first.", Gui::Colors::bad);
    bool renamed = false;
    for (const MistGenerator* mist : zones.GetItems()) {
        const std::string& id = mist->entity->id;
        ImGui::PushID(id.c_str());
        ImGui::Separator();
        if (Gui::Selectable("Mist: " + id, id == zoneId)) zoneId = id;
        renamed |= DrawMistName(zones, *mist);
        ImGui::PopID();
    }
    return renamed;
}

bool EditorSettingsPanel::DrawEnvironmentList(const std::string& label, std::string& id) {
    const std::vector<std::string> ids = ResourcesProvider::EnvironmentPartViewFactory->Names();
    if (!ids.empty() && std::ranges::count(ids, id) == 0) id = ids.front();
    Gui::Text(label, Gui::Colors::faint);
    return Gui::Choice("##Part", id, ids);
}

bool EditorSettingsPanel::DrawSortLayerSelector(const std::string& label, int& layerId) {
    std::vector<std::string> names;
    for (const SortingLayer layer : SortingLayer::All()) names.emplace_back(layer.Name());
    std::string name(SortingLayer::WithId(layerId).Name());
    if (!Gui::Choice(label, name, names)) return false;
    layerId = SortingLayer::Named(name).Id();
    return true;
}

// ---- Quests ----

bool EditorSettingsPanel::DrawQuestChain(GameQuestChain& chain) {
    Gui::Bold(chain.id);
    ImGui::Indent();
    const bool changed = DrawList(
        "Quest", chain.quests, [this](GameQuestData& quest) { return DrawQuest(quest); },
        [] { return GameQuestData(); });
    ImGui::Unindent();
    if (!changed) return false;
    // Saves and other quests name a quest by its chain and its place there.
    for (int index = 0; GameQuestData & quest : chain.quests) {
        quest.chain = chain.id;
        quest.index = index++;
    }
    return true;
}

bool EditorSettingsPanel::DrawQuest(GameQuestData& quest) {
    const std::vector<std::string_view> actions = GameEvent::GetActions();
    Gui::Text(fmt::format("{})", quest.index + 1));
    bool changed = Gui::Choice("Action", quest.action, {actions.begin(), actions.end()});
    changed |= Gui::IntField("Count", quest.count, 1, 1000);
    if (Gui::Button("Filter...", 88)) entityFilterEditor.Show(quest.filter);
    ImGui::SameLine();
    changed |= Gui::TextField("##Filter", quest.filter, 0, "anything");
    changed |= entityFilterEditor.Draw(quest.filter);
    changed |= Gui::TextField("Desc", quest.desc_override, 0, "the key of a text");
    WarnOfFaults(quest, actions);
    return changed;
}

// ---- Prompts ----

void EditorSettingsPanel::RequestStringInput(Callback callback, std::string message, std::string proposal,
                                             bool masked) {
    prompt = {std::move(callback), std::move(message), std::move(proposal), masked};
}

void EditorSettingsPanel::RequestFile(const std::string& title, const std::string& proposal, Callback callback) {
    create_directories(AssetsFolder());
    const bool toWrite = !proposal.empty();
    const auto take = [=, this](const std::string& typed) {
        if (toWrite) TakeFileToWrite(typed, callback);
        else if (!typed.empty()) callback(TileFile(typed));
    };
    const auto chosen = AskDesktopForFile(title, AssetsFolder() / proposal, toWrite);
    if (!chosen)
        RequestStringInput(take, fmt::format("{}, in {} or by its whole path:", title, AssetsFolder().string()),
                           proposal);
    else if (chosen->ends_with(tilesExtension)) callback(*chosen);  // the desktop has asked whether to replace it
    else take(*chosen);
}

// A name that is given twice agrees to replace the file.
void EditorSettingsPanel::TakeFileToWrite(const std::string& typed, Callback callback) {
    if (typed.empty()) return;
    const std::filesystem::path file = TileFile(typed);
    if (!exists(file)) return callback(file);
    const auto takeAgain = [=, this](const std::string& again) {
        if (again == typed) callback(file);
        else TakeFileToWrite(again, callback);
    };
    RequestStringInput(takeAgain, file.string() + " exists already. OK replaces it:", typed);
}

void EditorSettingsPanel::DrawPrompt() {
    if (!prompt) return;
    if (!ImGui::IsPopupOpen("prompt")) ImGui::OpenPopup("prompt");
    ImGui::SetNextWindowPos(ImGui::GetMainViewport()->GetCenter(), ImGuiCond_Always, {0.5f, 0.5f});
    ImGui::SetNextWindowSize({440, 0});
    if (!ImGui::BeginPopupModal("prompt", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove)) return;
    Gui::Bold(prompt->message);
    if (ImGui::IsWindowAppearing()) ImGui::SetKeyboardFocusHere();
    bool confirmed = Gui::LiveTextField("##Answer", prompt->text, prompt->masked ? ImGuiInputTextFlags_Password : 0);
    ImGui::SetCursorPosX(ImGui::GetContentRegionMax().x - 188);
    const bool cancelled = Gui::Button("Cancel", 90) || ImGui::IsKeyPressed(ImGui::GetKeyIndex(ImGuiKey_Escape));
    ImGui::SameLine();
    confirmed |= Gui::Button("OK", 90, Gui::Colors::proceed);
    if (confirmed || cancelled) ImGui::CloseCurrentPopup();
    ImGui::EndPopup();
    if (!confirmed && !cancelled) return;
    const Prompt answered = *std::exchange(prompt, {});
    answered.callback(confirmed ? answered.text : "");
}

}  // namespace Editor
