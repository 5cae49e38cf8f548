#pragma once

#include <functional>
#include <map>

#include "editor/inspector/EntityFilterEditorDialog.h"
#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/imgui/ToolWindow.h"
#include "engine/imgui/Widgets.h"
#include "game/data/EntityType.h"

namespace Game {
struct GameQuestChain;
struct GameQuestData;
}  // namespace Game

namespace Editor {

class LevelEditorController;

// The inspector's properties that know the game; plain fields are those of Widgets.h. Each is drawn in every frame,
// edits its value in place, and gives true when the user has changed it.
class EditorSettingsPanel {
public:
    explicit EditorSettingsPanel(LevelEditorController& editor);

    // Every kind of ground in every colour, with the number of cells that have it.
    bool DrawTileSelector(const std::string& label, Symbol& tile, int& colorId);
    // The catalogue, in folders by what stands before the last "_" of a type's id.
    bool DrawEntitySelector(const std::string& label, Game::EntityType& type);
    // Picking a zone sets the id. True only when a zone was renamed, for that changes the world.
    bool DrawMistSelector(const std::string& label, std::string& zoneId);
    // An id that names no part becomes the first that does.
    bool DrawEnvironmentList(const std::string& label, std::string& id);
    bool DrawSortLayerSelector(const std::string& label, int& layerId);
    bool DrawQuestChain(Game::GameQuestChain& chain);

    // Each item with a button that removes it, and below them one that adds what `makeItem` gives.
    template <class T>
    static bool DrawList(const std::string& itemName, std::vector<T>& list, const auto& drawItem, const auto& makeItem);

    // Rows of a type and a count. Of two rows with one type, ToBag takes the lower. A typed count is taken, but not
    // reported as a change.
    using EntityBagRows = std::vector<std::pair<Game::EntityType, int>>;
    static bool DrawEntityBag(EntityBagRows& rows);
    static OrderedMap<Game::EntityType, int> ToBag(const EntityBagRows& rows);

    // The callback gets the answer, or an empty text when the user cancels.
    using Callback = std::function<void(const std::string&)>;
    void RequestStringInput(Callback callback, std::string message, std::string proposal = {}, bool masked = false);
    // With the desktop's dialog where there is one, else as a typed path. A proposed name makes it a file to write, and
    // one that exists is replaced only if the user agrees. The callback is not called when the user cancels.
    void RequestFile(const std::string& title, const std::string& proposal, Callback callback);
    // Draws the pending question. Call it once a frame, outside of all windows.
    void DrawPrompt();

private:
    struct Prompt {
        Callback callback;
        std::string message, text;
        bool masked;
    };

    bool DrawEntityTiles(const Game::EntityTypeList& types, Game::EntityType& chosen);
    void DrawEntityPreview(Game::EntityType type, const Rect& rect);
    bool DrawQuest(Game::GameQuestData& quest);
    void TakeFileToWrite(const std::string& typed, Callback callback);
    void CountTiles();

    LevelEditorController& editor;
    std::optional<std::map<std::pair<int, int>, int>>
        tileCounts;                                         // by the index of the kind and the colour; none: stale
    OrderedMap<std::string, Game::EntityTypeList> folders;  // the nameless one holds the ids without "_"
    OrderedMap<Game::EntityType, Ref<SceneObject>> previews;
    EntityFilterEditorDialog entityFilterEditor;
    std::optional<Prompt> prompt;
    Subscriptions subscriptions;
};

template <class T>
bool EditorSettingsPanel::DrawList(const std::string& itemName, std::vector<T>& list, const auto& drawItem,
                                   const auto& makeItem) {
    bool changed = false;
    std::optional<std::size_t> removed;
    ImGui::PushID(itemName.c_str());
    for (std::size_t i = 0; i < list.size(); ++i) {
        ImGui::PushID(static_cast<int>(i));
        ImGui::Separator();
        const ImVec2 start = ImGui::GetCursorPos();
        ImGui::SetCursorPosX(ImGui::GetContentRegionMax().x - ImGui::GetFrameHeight());
        if (Gui::Button("×", ImGui::GetFrameHeight())) removed = i;
        Gui::NameLastItem("Remove " + itemName);
        ImGui::SetCursorPos(start);
        ImGui::AlignTextToFramePadding();
        changed |= drawItem(list[i]);
        ImGui::PopID();
    }
    if (removed) list.erase(list.begin() + *removed);
    const bool added = Gui::Button("+ " + itemName, -1);
    if (added) list.push_back(makeItem());
    ImGui::PopID();
    return changed || added || removed;
}

}  // namespace Editor
