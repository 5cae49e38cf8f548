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

// A Git repository, and the folder that shows its files. Everything throws DataError when git refuses.
class Repository {
public:
    explicit Repository(std::filesystem::path folder) : folder(std::move(folder)) {}

    // A folder that is no repository yet becomes one, with the files that lie in it as its first commit.
    void Init() const;

    std::map<std::string, std::string> Heads() const;     // the latest commit of each branch
    std::string HeadOf(const std::string& branch) const;  // empty when there is no such branch
    Tree FilesOf(const std::string& commit) const;        // also those in folders
    Tree ReadRoot(const std::string& commit) const;
    std::string ContentOf(const std::string& id) const;

    std::string Keep(const std::string& content) const;                // the id under which git has it
    std::string KeepFolder(const std::filesystem::path& place) const;  // the tree of its own regular files

    // Gives the branch these files, and returns the commit. The folder follows if it shows this branch.
    std::string Commit(const std::string& branch, const std::string& message, const Tree& files) const;

    // Runs a command that prints ids or names.
    std::string Git(std::vector<std::string> arguments, std::string input = {}) const;

private:
    // Of a file, by the ids of its contents; without one there is no file.
    struct Change {
        std::string path, before, after;
    };

    static std::vector<Change> Compare(const Tree& before, const Tree& after);
    std::string MakeTree(const std::string& parent, const std::vector<Change>& changes) const;
    void ShowInFolder(const Change& change) const;
    std::string Run(std::vector<std::string> arguments, std::string input = {}, const char* index = "index") const;

    const std::filesystem::path folder;
};

}  // namespace Backend
