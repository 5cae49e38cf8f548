#pragma once

#include "editor/repository/GitLabConnection.h"

namespace Editor {

class EditorSettingsPanel;
class LevelEditorController;
struct LevelEditorAssetExplorer;

// The editor's view of the repository: its branches, the level files of one, what can be done with a file, and the
// login.
class RepositoryBrowser : private RoutineHolder {
public:
    RepositoryBrowser(LevelEditorController& editor, EditorSettingsPanel& panel);
    void Draw();  // into the current window

private:
    void DrawBranches();
    void DrawFiles();
    void DrawSelectedFile();
    void DrawPutAside();
    void DrawPreferences();

    Routine LoadBranches();
    Routine SelectBranch(BranchInfo branch);
    Routine OnCreate(std::string name, BranchInfo branch);
    Routine OnRemove(FileInfo file);
    Routine OnRename(FileInfo file);
    void ShowFile(const std::string& name);

    LevelEditorController& editor;
    EditorSettingsPanel& panel;
    LevelEditorAssetExplorer& explorer;
    bool branchesAsked = false;  // a request that has failed is repeated only when the user wants it
    bool scrollsToOpenFile = true;
    bool showsPutAside = false, showsPreferences = false;
    std::string nameInput;
};

}  // namespace Editor
