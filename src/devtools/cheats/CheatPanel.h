#pragma once

#include <filesystem>
#include <optional>

#include "engine/imgui/ToolWindow.h"
#include "game/data/EntityType.h"

namespace App {

// The strip at the left edge of the screen. It opens the cheat menu, acts on the selected entity and lists the save
// archives. While the cheat buttons are hidden it is the one small button that brings them back.
class CheatPanel : public ToolWindow {
public:
    void OnGui() override;

private:
    void DrawButtons();
    void DrawCreateEntity();
    void DrawArchives(Vector2 corner);
    void ReadArchives();
    void Upgrade();
    Routine CreateDuplicate(Game::EntityType type, Vector3 cell);

    bool cheatPanelIsActive = false;  // the archives are shown
    std::vector<std::filesystem::path> archives;
    std::optional<std::filesystem::path> marked;  // the next start restores it
    std::vector<std::string> entityNames;
};

}  // namespace App
