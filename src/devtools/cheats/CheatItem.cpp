#include "devtools/cheats/CheatItem.h"

#include "app/AppManager.h"
#include "engine/imgui/Widgets.h"

namespace App {

void CheatItem::SubmitAction(const CheatData& cheat) { AppManager::cheatManager->ProcessCheatAction(cheat); }

int CheatItem::Buttons(const std::vector<std::string>& labels) {
    const int count = static_cast<int>(labels.size());
    const float gap = ImGui::GetStyle().ItemSpacing.x;
    const float width = (ImGui::GetContentRegionAvail().x + gap) / static_cast<float>(count) - gap;
    int pressed = -1;
    for (int place = 0; place < count; ++place) {
        if (place > 0) ImGui::SameLine();
        if (Gui::Button(labels[place], width)) pressed = place;
    }
    return pressed;
}

bool CheatItem::List(const std::string& name, const std::vector<std::string>& options, int& index, float room) {
    if (index < 0 || index >= std::ssize(options)) index = 0;
    std::string value = options.empty() ? "" : options[index];
    if (room > 0) ImGui::SetNextItemWidth(-room);
    if (!Gui::Choice("##" + name, value, options)) return false;
    index = static_cast<int>(std::ranges::find(options, value) - options.begin());
    return true;
}

bool CheatItem::ListAndButton(const std::string& name, const std::vector<std::string>& options, int& index,
                              const std::string& button) {
    List(name, options, index, 90);
    ImGui::SameLine();
    return Gui::Button(button, -1) && !options.empty();
}

void CheatItem::BeginField(const std::string& name) {
    const float start = ImGui::GetCursorPosX();
    ImGui::AlignTextToFramePadding();
    ImGui::TextDisabled("%s", name.c_str());
    ImGui::SameLine();
    ImGui::SetCursorPosX(start + 60);
    ImGui::SetNextItemWidth(80);
}

}  // namespace App
