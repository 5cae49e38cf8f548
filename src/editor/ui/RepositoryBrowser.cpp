/*
 * Draws the repository part of the side panel and runs what its buttons ask for as routines that
 * go on over later frames. The sections read the shared explorer and the editor anew in each
 * frame, so a routine only has to change those two for its result to appear. Creating, deleting
 * and renaming all end in SelectBranch when they succeed, which brings the list of files up to
 * date. The text in nameInput belongs to the selected file and is set again whenever ShowFile
 * picks another.
 */
#include "editor/ui/RepositoryBrowser.h"

#include <fmt/chrono.h>

#include "editor/inspector/EditorSettingsPanel.h"
#include "editor/repository/LevelEditorAssetExplorer.h"
#include "editor/stage/LevelEditorController.h"
#include "engine/device/Files.h"

namespace Editor {
namespace {

constexpr float putAsideHeight = 96;

// Cuts at the last dot, so "a.b.c" gives "a.b"; a name without a dot stays whole.
std::string WithoutExtension(const std::string& name) { return name.substr(0, name.rfind('.')); }

}  // namespace

RepositoryBrowser::RepositoryBrowser(LevelEditorController& editor, EditorSettingsPanel& panel)
    : editor(editor), panel(panel), explorer(LevelEditorAssetExplorer::Current()) {
    // The explorer may still have a file selected from before this browser was made.
    if (explorer.CurrentFile) nameInput = WithoutExtension(explorer.CurrentFile->name);
}

void RepositoryBrowser::Draw() {
    // The exchange stands last, so the flag is set only when the request really starts. From then
    // on it stops a new request in every frame while the list is still outdated.
    if (explorer.outdated && editor.IsInitialized() && !std::exchange(branchesAsked, true))
        StartRoutine(LoadBranches());
    if (Gui::Section("Branches")) DrawBranches();
    if (Gui::Section("Files")) DrawFiles();
    if (explorer.CurrentFile && Gui::Section("Selected file")) DrawSelectedFile();
    // DrawFiles has already run in this frame, so it reserves room by the values of the last one.
    showsPutAside = Gui::Section("Put aside", false);
    if (showsPutAside) DrawPutAside();
    showsPreferences = Gui::Section("Preferences", false);
    if (showsPreferences) DrawPreferences();
}

// It goes on to the files of the branch that was selected, or that of the open file, or main.
Routine RepositoryBrowser::LoadBranches() {
    explorer.outdated = true;
    co_await explorer.LoadBranches(&editor.repository);
    // Still outdated means that the request has failed; the selection then stays as it was.
    if (explorer.outdated) co_return;
    const std::string wanted = explorer.CurrentBranch  ? explorer.CurrentBranch->name
                               : editor.FileSelected() ? editor.currentFileInfo->branch
                                                       : "main";
    auto found = std::ranges::find(explorer.branches, wanted, &BranchInfo::name);
    if (found == explorer.branches.end()) found = std::ranges::find(explorer.branches, "main", &BranchInfo::name);
    // SelectBranch takes a copy, so the list may change while it waits.
    if (found != explorer.branches.end()) co_await SelectBranch(*found);
}

Routine RepositoryBrowser::SelectBranch(BranchInfo branch) {
    // The lock lives in the routine itself and holds across the wait until the routine ends.
    const LevelEditorScreenLocker::Lock lock(editor.locker, "Selecting branch", LevelEditorScreenLocker::Level::AllHUD);
    co_await explorer.SelectBranch(&editor.repository, std::move(branch));
    editor.FindWork();
    scrollsToOpenFile = true;
}

void RepositoryBrowser::DrawBranches() {
    // Room for one to four rows: no branches still take one, and nine take four and scroll.
    const float rows = std::clamp<float>(explorer.branches.size(), 1, 4);
    ImGui::BeginChild("branches", {0, rows * ImGui::GetTextLineHeightWithSpacing()});
    for (const BranchInfo& branch : explorer.branches)
        if (Gui::Selectable(branch.name, explorer.IsCurrentBranch(branch.name))) StartRoutine(SelectBranch(branch));
    ImGui::EndChild();
    if (const std::string& error = editor.repository.LastError(); !error.empty()) Gui::Text(error, Gui::Colors::bad);
}

void RepositoryBrowser::DrawFiles() {
    ImGui::BeginDisabled(!explorer.CurrentBranch);
    if (Gui::Button("+ New", 116)) {
        // The branch is copied, because the name is typed in later frames, when another may be
        // selected. Reading it is sound here, as the button is disabled without a branch.
        const auto create = [this, branch = *explorer.CurrentBranch](const std::string& name) {
            if (!name.empty()) StartRoutine(OnCreate(name, branch));
        };
        panel.RequestStringInput(create, "File name:");
    }
    ImGui::EndDisabled();
    ImGui::SameLine();
    if (Gui::Button("Refresh", -1)) StartRoutine(LoadBranches());

    // Room kept for the sections below. With a file selected and the last two sections closed it
    // is 64 + 128 = 192, so 500 points leave 308 for the list; an open "Put aside" takes 102 more.
    // The list never gets less than 120.
    const float below =
        64 + (explorer.CurrentFile ? 128 : 0) + (showsPutAside ? putAsideHeight + 6 : 0) + (showsPreferences ? 96 : 0);
    ImGui::BeginChild("files", {0, std::max(120.f, ImGui::GetContentRegionAvail().y - below)});
    for (const FileInfo& file : explorer.files) {
        // The open file, in the editor, and the selected one, in the explorer, can differ: the
        // first is marked by colour, the second by the highlighted row.
        const bool isOpen = file.IsEqual(editor.currentFileInfo);
        ImGui::PushStyleColor(ImGuiCol_Text, isOpen ? Gui::Colors::accent : Gui::Colors::text);
        if (Gui::Selectable(WithoutExtension(file.name), file.IsEqual(explorer.CurrentFile))) ShowFile(file.name);
        ImGui::PopStyleColor();
        if (isOpen && scrollsToOpenFile) ImGui::SetScrollHereY(0.2f);
        // For the open file the editor itself knows whether it is pushed; the others are looked up
        // in the explorer's work.
        if (isOpen ? !editor.FilePushed() : explorer.work.contains(file.ToString())) {
            ImGui::SameLine();
            Gui::Text("not pushed", Gui::Colors::faint);
        }
    }
    scrollsToOpenFile = false;
    ImGui::EndChild();
}

// Only selects the file; loading it takes a press on Load.
void RepositoryBrowser::ShowFile(const std::string& name) {
    explorer.SelectFile(name);
    nameInput = WithoutExtension(name);
}

void RepositoryBrowser::DrawSelectedFile() {
    // A copy, since the routines started below may clear or change the selection while they still
    // need the file.
    const FileInfo file = *explorer.CurrentFile;
    Gui::LiveTextField("##File name", nameInput);
    Gui::Text(file.branch + " ", Gui::Colors::faint);
    if (file.IsEqual(editor.currentFileInfo)) {
        ImGui::SameLine();
        Gui::Text("now editing", Gui::Colors::accent);
    }
    if (Gui::Button("Load", 74)) StartRoutine(editor.LoadWorldFromRemote(file));
    ImGui::SameLine();
    if (Gui::Button("Rename", 74) && !nameInput.empty()) StartRoutine(OnRename(file));
    ImGui::SameLine();
    if (Gui::Button("Delete", -1, Gui::Colors::danger)) StartRoutine(OnRemove(file));
}

// Each entry is a file name with a hash behind it.
void RepositoryBrowser::DrawPutAside() {
    ImGui::BeginChild("put aside", {0, putAsideHeight});
    ImGui::BeginDisabled(!editor.FileSelected());
    for (const std::filesystem::path& path : LocalCopies::ListPutAside()) {
        const std::string name = path.stem();
        const auto time = std::chrono::file_clock::to_sys(last_write_time(path));
        // "ice-cave-1f3a" is shown as "ice-cave": only the part behind the last dash is cut. ImGui
        // hides what follows "##" but counts it into the ID, so two copies with the same name and
        // minute stay apart.
        const std::string label = fmt::format("{}, {:%d %b %H:%M}##{}", name.substr(0, name.rfind('-')),
                                              fmt::localtime(std::chrono::system_clock::to_time_t(time)), name);
        if (Gui::Selectable(label, false)) editor.ShowVersion("what was put aside", ReadFile(path));
    }
    ImGui::EndDisabled();
    ImGui::EndChild();
}

// The arguments are values because the routine outlives the call. The branch is selected again
// before ShowFile, so that the list already has the new file.
Routine RepositoryBrowser::OnCreate(std::string name, BranchInfo branch) {
    co_await editor.CreateNewFile(name, branch);
    co_await SelectBranch(branch);
    if (editor.FileSelected()) ShowFile(editor.currentFileInfo->name);
}

Routine RepositoryBrowser::OnRemove(FileInfo file) {
    if (co_await editor.DeleteFile(file)) co_await SelectBranch(*explorer.CurrentBranch);
}

Routine RepositoryBrowser::OnRename(FileInfo file) {
    const bool renamed = co_await editor.RenameFile(file, nameInput + LevelEditorController::fileExtension);
    // The field goes back to the old name, whether or not the renaming worked.
    nameInput = WithoutExtension(file.name);
    if (!renamed) co_return;
    co_await SelectBranch(*explorer.CurrentBranch);
    // The old name is gone from the branch, so nothing stays selected.
    explorer.CurrentFile.reset();
}

void RepositoryBrowser::DrawPreferences() {
    std::string token = editor.repository.Token, server = editor.repository.Server;
    int project = editor.repository.Project;
    // The fields edit copies, and each result is stored first so that all three are drawn in every
    // frame. After a change Draw may ask for the branches again, if they are still outdated.
    const bool hasToken = Gui::TextField("Gitlab token", token, ImGuiInputTextFlags_Password);
    const bool hasServer = Gui::TextField("Gitlab server", server, 0, "the local one");
    const bool hasProject = Gui::IntField("Git project id", project);
    if (hasToken) editor.UpdateGitToken(token);
    if (hasServer) editor.UpdateGitServer(server);
    if (hasProject) editor.UpdateGitProjectID(project);
    if (hasToken || hasServer || hasProject) branchesAsked = false;
}

}  // namespace Editor
