#pragma once

#include <set>

#include "editor/repository/LocalCopies.h"
#include "engine/core/Frame.h"
#include "engine/data/StableSort.h"
#include "framework/utils/TextOrder.h"

namespace Editor {

// What the editor's browser shows of the repository. It outlives test play, so that coming back costs no request.
struct LevelEditorAssetExplorer {
    static LevelEditorAssetExplorer& Current() { return Frame::Current().Room<LevelEditorAssetExplorer>(); }
    static bool FilesFilter(const FileInfo& file) { return file.path.ends_with(".json"); }

    bool IsCurrentBranch(std::string_view name) const { return CurrentBranch && CurrentBranch->name == name; }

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
        if (!IsCurrentBranch(branch.name)) co_return;
        StableSortBy(listed, [](const FileInfo& file) { return Orvalib::NaturalSortKey(file.name); });
        files = std::move(listed);
        FindWork();
    }

    void FindWork() {
        work.clear();
        if (files.empty()) return;
        for (const LocalCopy& copy : LocalCopies::InRepositoryOf(files.front()))
            if (copy.file.branch == files.front().branch) work.insert(copy.file.name);
    }

    void SelectFile(const std::string& fileName) {
        const auto found = std::ranges::find(files, fileName, &FileInfo::name);
        CurrentFile = found == files.end() ? std::nullopt : std::optional(*found);
    }

    std::vector<BranchInfo> branches;
    std::vector<FileInfo> files;  // of the current branch, in the order in which they are shown
    std::set<std::string> work;   // the names of those that were left with changes that are not pushed
    std::optional<BranchInfo> CurrentBranch;
    std::optional<FileInfo> CurrentFile;
    bool outdated = true;         // the branches must be loaded again
    std::string declinedVersion;  // the id of what the designer did not want in place of the open file
};

}  // namespace Editor
