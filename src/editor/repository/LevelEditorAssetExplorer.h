#pragma once

#include <set>

#include "editor/repository/GitLabConnection.h"
#include "engine/core/Frame.h"
#include "engine/data/StableSort.h"
#include "framework/utils/TextOrder.h"

namespace Editor {

// What the editor's browser shows of the repository. It outlives test play, so that coming back costs no request.
struct LevelEditorAssetExplorer {
    static LevelEditorAssetExplorer& Current() { return Frame::Current().Room<LevelEditorAssetExplorer>(); }
    static bool FilesFilter(const FileInfo& file) { return file.path.ends_with(".json"); }

    bool IsCurrentBranch(std::string_view name) const { return CurrentBranch && CurrentBranch->name == name; }

    // Whether the file has vanished from the lists, or its branch has.
    bool HasLost(const FileInfo& file) const {
        if (file.branch == listedBranch) return std::ranges::count(files, file.name, &FileInfo::name) == 0;
        return !branches.empty() && std::ranges::count(branches, file.branch, &BranchInfo::name) == 0;
    }

    // A failed request leaves the lists as they are, and outdated.
    Routine LoadBranches(GitLabConnection* repository) {
        const auto loaded = co_await repository->LoadBranches();
        if (!loaded) co_return;
        branches = *loaded;
        outdated = false;
        if (!CurrentBranch || std::ranges::count(branches, CurrentBranch->name, &BranchInfo::name) > 0) co_return;
        CurrentBranch.reset();
        CurrentFile.reset();
        files.clear();
    }

    Routine SelectBranch(GitLabConnection* repository, BranchInfo branch) {
        CurrentBranch = branch;
        std::vector<FileInfo> listed = co_await repository->LoadFiles(branch, FilesFilter);
        OnFilesLoaded(branch.name, std::move(listed), repository->LastError().empty());
    }

    void OnFilesLoaded(const std::string& branchName, std::vector<FileInfo> listed, bool isWhole) {
        if (!IsCurrentBranch(branchName)) return;
        StableSortBy(listed, [](const FileInfo& file) { return Orvalib::NaturalSortKey(file.name); });
        files = std::move(listed);
        listedBranch = isWhole ? branchName : "";
    }

    void SelectFile(const std::string& fileName) {
        const auto found = std::ranges::find(files, fileName, &FileInfo::name);
        CurrentFile = found == files.end() ? std::nullopt : std::optional(*found);
    }

    std::vector<BranchInfo> branches;
    std::vector<FileInfo> files;  // of the current branch, in the order in which they are shown
    std::string listedBranch;     // that of `files`, if they are all that it has
    std::set<std::string> work;   // what was left with changes that are not pushed, as "main/level_3.json"
    std::optional<BranchInfo> CurrentBranch;
    std::optional<FileInfo> CurrentFile;
    bool outdated = true;         // the branches must be loaded again
    std::string declinedVersion;  // the id of what the designer did not want in place of the open file
};

}  // namespace Editor
