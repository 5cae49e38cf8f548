#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/data/Types.h"

namespace Backend {

struct TreeEntry {
    std::string id, name, type, path, mode;
    FIELDS(TreeEntry, id, name, type, path, mode)
    bool operator==(const TreeEntry&) const = default;
};
using Tree = std::vector<TreeEntry>;

const TreeEntry* Find(const Tree& files, const std::string& path);  // none when there is no such file

// A Git repository without a folder of files beside it, which a push could leave behind: whoever works with git clones
// it. Everything throws DataError when git refuses.
class Repository {
public:
    explicit Repository(std::filesystem::path folder) : folder(std::move(folder)) {}

    // A missing one begins with an empty commit. Files that have lain beside an older one go to NAME.old,
    // or to a number behind it if something is there.
    void Init() const;

    std::map<std::string, std::string> Heads() const;     // the latest commit of each branch
    std::string HeadOf(const std::string& branch) const;  // empty when there is no such branch
    Tree FilesOf(const std::string& commit) const;        // at its root, also the folders
    std::string LastChangeOf(const std::string& path, const std::string& commit) const;  // a commit, up to this one
    bool HasHad(const TreeEntry& file, const std::string& commit) const;  // with this content, up to this commit
    std::string ContentOf(const std::string& id) const;

    void CheckName(const std::string& name) const;                     // whether a clone could hold such a file
    std::string Keep(const std::string& content) const;                // the id under which git has it
    std::string KeepFolder(const std::filesystem::path& place) const;  // the tree of its own regular files

    // Gives the branch these files, and returns the commit. Git refuses it if `parent` is no longer the latest.
    std::string Commit(const std::string& branch, const std::string& parent, const std::string& message,
                       const Tree& files) const;

    // Runs a command that prints ids or names.
    std::string Git(std::vector<std::string> arguments, std::string input = {}) const;

private:
    void RemoveLocks() const;
    std::string KeepCommit(std::vector<std::string> treeAndParent, const std::string& message) const;
    std::string Run(std::vector<std::string> arguments, std::string input = {},
                    const std::vector<std::string>& settings = {}) const;

    const std::filesystem::path folder;
};

}  // namespace Backend
