#include "devtools/cheats/CheatDialog.h"

#include "devtools/cheats/CheatItem.h"
#include "engine/imgui/ToolWindow.h"
#include "engine/imgui/Widgets.h"

namespace App {
namespace {

constexpr int columnCount = 3;
const ImVec2 wideSize{1160, 640};
constexpr float margin = 8, oneColumnWidth = 460;

class CheatMenu : public ToolWindow {
public:
    explicit CheatMenu(CheatDialog& dialog) : dialog(dialog) {}

    void OnGui() override {
        aboveDialogs = dialog.IsOnForeground();
        if (!aboveDialogs) return;
        const ImVec2 screen = ImGui::GetIO().DisplaySize;
        const bool wide = screen.x >= wideSize.x + 2 * margin;
        const float width = wide ? wideSize.x : std::min(oneColumnWidth, screen.x - 2 * margin);
        ImGui::SetNextWindowPos({screen.x / 2, screen.y / 2}, ImGuiCond_Always, {0.5f, 0.5f});
        ImGui::SetNextWindowSize({width, std::min(wideSize.y, screen.y - 2 * margin)});
        ImGui::Begin("Cheat menu", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove);
        DrawHeader();
        ImGui::BeginChild("Groups");
        ImGui::Columns(wide ? columnCount : 1, nullptr, false);
        for (int column = 0; column < columnCount; ++column) {
            DrawColumn(column);
            ImGui::NextColumn();
        }
        ImGui::Columns();
        ImGui::EndChild();
        ImGui::End();
    }

    void Close() {
        for (const CheatMenuRow& row : rows) row.item->OnClosing();
        Destroy();
    }

private:
    void DrawHeader() {
        ImGui::AlignTextToFramePadding();
        Gui::Bold("Cheat menu");
        ImGui::SameLine(ImGui::GetContentRegionMax().x - 228);
        if (Gui::Button("Hide cheat buttons", 160)) dialog.HideCheatsUI();
        ImGui::SameLine();
        if (Gui::Button("Close", 60)) dialog.Hide();
    }

    void DrawColumn(int column) {
        std::string_view group;
        bool open = false;
        for (const CheatMenuRow& row : rows) {
            if (row.column != column) continue;
            if (std::exchange(group, row.group) != row.group) {
                ImGui::Spacing();
                open = Gui::Section(row.group);
            }
            ImGui::PushID(static_cast<int>(&row - rows.data()));
            if (open) row.item->Draw();
            ImGui::PopID();
        }
    }

    CheatDialog& dialog;
    const std::vector<CheatMenuRow> rows = MakeCheatMenu();
};

}  // namespace

DIALOG(CheatDialog)

void CheatDialog::Prepare() { Object().Add<CheatMenu>(*this); }

void CheatDialog::OnHiding() {
    if (auto* menu = Object().Get<CheatMenu>()) menu->Close();
}

void CheatDialog::HideCheatsUI() {
    Hide();
    AppManager::cheatManager->HideUI();
}

}  // namespace App
