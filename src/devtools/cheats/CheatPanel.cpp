#include "devtools/cheats/CheatPanel.h"

#include "app/AppManager.h"
#include "app/Restart.h"
#include "devtools/cheats/CheatManager.h"
#include "devtools/panels/DebugWindows.h"
#include "devtools/playtests/PlayTestLevelController.h"
#include "editor/stage/StageTestController.h"
#include "engine/imgui/Widgets.h"
#include "engine/render/Screen.h"
#include "framework/persistence/PersistenceIOManager.h"
#include "framework/utils/TextOrder.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/land/HealPowerController.h"
#include "game/touch/SelectionController.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

constexpr float buttonWidth = 120, archivesWidth = 220;
constexpr ImGuiWindowFlags fixedWindow = ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoMove |
                                         ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoFocusOnAppearing;

GameEntity* Selected() { return GameManager::current->selectionController->CurrentTarget(); }

void DrawStageButtons() {
    if (auto* playTest = dynamic_cast<PlayTestLevelController*>(GameStageController::current))
        if (Gui::Button("Reset test", buttonWidth, Gui::Colors::danger))
            return LoadPlayTestLevel(playTest->currentConfigProvider, true);
    if (Gui::Button("Copy world", buttonWidth)) Editor::StageTestController::SaveStateToClipboard();
    if (GameStageController::CurrentLevelType() != GameLevelType::EditorTestLevel) return;
    if (Gui::Button("Paste world", buttonWidth)) Editor::StageTestController::ResetWithClipboardState();
}

}  // namespace

void CheatPanel::OnGui() {
    const GameLevelType stage = GameStageController::CurrentLevelType();
    const bool shown = GameStageController::IsWorldActive() && stage != GameLevelType::Editor;
    zoom = shown && Screen::Current().Aspect() < 1 ? 2 : 1;  // for fingers
    if (!shown) return;

    ImGui::SetNextWindowPos({8, ImGui::GetIO().DisplaySize.y * 0.48f}, ImGuiCond_Always, {0, 0.5f});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {6, 6});
    ImGui::Begin("Cheat buttons", nullptr, fixedWindow);
    ImGui::PopStyleVar();
    if (CheatManager::CanShowUI()) DrawButtons();
    else if (Gui::Button("Dev")) AppManager::cheatManager->ShowUI();
    const Vector2 corner(ImGui::GetWindowPos().x + ImGui::GetWindowWidth() + 8, ImGui::GetWindowPos().y);
    ImGui::End();
    if (cheatPanelIsActive && CheatManager::CanShowUI()) DrawArchives(corner);
}

void CheatPanel::DrawButtons() {
    if (Gui::Button("Cheats", buttonWidth, Gui::Colors::proceed)) AppManager::cheatManager->ShowCheatDialog();
    if (Gui::Button("Duplicate", buttonWidth) && Selected())
        StartRoutine(CreateDuplicate(Selected()->Type(), Vector3(Selected()->GetCell())));
    if (Gui::Button("Upgrade", buttonWidth) && Selected()) Upgrade();
    if (Gui::Button("Heal cells", buttonWidth)) GameManager::current->healPowerController->ForceHealAllCells();
    if (Gui::Button("Remove", buttonWidth) && Selected()) Selected()->Remove();
    if (Gui::Button("Saves", buttonWidth)) {
        cheatPanelIsActive = !cheatPanelIsActive;
        ReadArchives();
    }
    if (LogConsole::instance && Gui::Button("Log", buttonWidth)) LogConsole::instance->Toggle();
    DrawCreateEntity();
    DrawStageButtons();
}

// The list rests on its first entry, which creates nothing.
void CheatPanel::DrawCreateEntity() {
    if (entityNames.empty()) {
        for (const EntityType type : EntityFactory::Current().GetTypes()) entityNames.push_back(type.GUIName());
        std::ranges::sort(entityNames, {}, InvariantSortKey);
        entityNames.insert(entityNames.begin(), "Create...");
    }
    std::string name = entityNames.front();
    ImGui::SetNextItemWidth(buttonWidth);
    if (!Gui::Choice("##Create", name, entityNames) || name == entityNames.front()) return;
    std::ranges::replace(name, '/', '_');
    GameManager::current->contentLayer->Create(EntityType(name), Cell{});
}

// At the top of its chain an entity stays as it is.
void CheatPanel::Upgrade() {
    GameEntity& entity = *Selected();
    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(entity.Type());
    if (!chain) return;
    const auto next = std::ranges::find(chain->entities, entity.description.level + 1, &EntityDescription::level);
    if (next == chain->entities.end()) return;
    const Cell cell = entity.GetCell();
    entity.Remove();
    StartRoutine(CreateDuplicate((*next)->entityType, Vector3(cell)));
}

Routine CheatPanel::CreateDuplicate(EntityType type, Vector3 cell) {
    const Entities made = EntityCreator{.position = cell, .useOrbForLefts = true}.SpawnSingle(type).result;
    const Ref<GameEntity> first = made.empty() ? nullptr : made.front();
    co_await NextFrame();
    if (first && GameStageController::IsWorldActive())
        GameManager::current->selectionController->TrySelect(*first, SelectionType::tap);
}

void CheatPanel::ReadArchives() {
    archives = PersistenceIOManager::GetAvailablePersistenceArchives();
    std::ranges::sort(archives, {}, [](const std::filesystem::path& path) { return last_write_time(path); });
    marked = PersistenceIOManager::TryGetAutoloadPersistenceArchivePath();
}

// A click marks an archive and moves it to the top; a click on it there takes the mark away.
void CheatPanel::DrawArchives(Vector2 corner) {
    ImGui::SetNextWindowPos({corner.x, corner.y});
    ImGui::SetNextWindowSizeConstraints({}, {FLT_MAX, 320});
    ImGui::Begin("Save archives", nullptr, fixedWindow);
    bool changed = false;
    if (Gui::Button("Keep an archive", archivesWidth, Gui::Colors::proceed)) {
        StageUtils::SaveWorld();
        GameStageController::current->persistence->DoSave(true);
        PersistenceIOManager::CreatePersistenceArchive();
        changed = true;
    }
    if (marked) {
        Gui::Text("The next start restores:", Gui::Colors::faint);
        if (Gui::Button(marked->stem().string() + "##marked", archivesWidth, Gui::Colors::chosen)) {
            PersistenceIOManager::DisableAutoloadPersistenceArchive();
            changed = true;
        }
        if (Gui::Button("Restart now", archivesWidth, Gui::Colors::danger)) Restart::Current().wanted = true;
    }
    ImGui::Separator();
    for (const std::filesystem::path& archive : archives)
        if (archive != marked && Gui::Button(archive.stem().string(), archivesWidth)) {
            PersistenceIOManager::SetAutoloadPersistenceArchive(archive);
            changed = true;
        }
    ImGui::End();
    if (changed) ReadArchives();
}

}  // namespace App
