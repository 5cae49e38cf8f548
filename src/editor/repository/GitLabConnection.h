#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/data/Types.h"

namespace Editor {

struct BranchInfo {
    struct Commit {
        std::string id;
        FIELDS(Commit, id)
    };
    const std::string& LastCommit() const { return commit.id; }

    std::string name;
    Commit commit;
    FIELDS(BranchInfo, name, commit)
};

// An entry of the repository, and what the editor knows about its local copy.
struct FileInfo {
    bool IsEqual(const std::optional<FileInfo>& other) const {
        return other && other->name == name && other->branch == branch && other->origin == origin;
    }
    std::string ToString() const { return branch + '/' + name; }

    std::string id;  // of its content at the time of the listing
    std::string name, type, path, mode;
    std::string origin;  // the repository, as GitLabConnection::Origin names it
    std::string branch;
    std::string commitId;  // the branch's commit that the local copy is based on
    bool changed = false;  // the local copy has edits that are not pushed
    std::string sent;      // the id of the content that was last on its way to the branch
    FIELDS(FileInfo, id, name, type, path, mode, origin, branch, commitId, changed, UnlessDefault(sent))
};

struct FileVersion {
    FileInfo file;
    std::string text;
};

// The project on a GitLab server that holds the level files, through its REST API, version 4. A request that fails is
// logged and gives none, or false; an answer that cannot be read throws DataError. The token goes to the server's own
// host only, and into no log.
class GitLabConnection {
public:
    std::string Server;  // with its scheme, without a slash at the end
    int Project = 140;
    std::string Token;

    // Names the server and the project. The local backend has another address at each start, but always the same name.
    std::string Origin() const;

    RoutineOf<std::optional<std::vector<BranchInfo>>> LoadBranches();  // all of them, or none
    RoutineOf<std::optional<BranchInfo>> LoadBranch(std::string name);
    // The entries at the branch's root. A page that fails ends the listing, and the earlier ones are the result.
    RoutineOf<std::vector<FileInfo>> LoadFiles(BranchInfo branch, std::function<bool(const FileInfo&)> filter = {});
    RoutineOf<std::optional<std::string>> PullFileData(FileInfo file);
    // The file as its branch has it now. Its commitId is the last commit that changed it.
    RoutineOf<std::optional<FileVersion>> LoadFile(FileInfo file);

    // Each of these makes one commit. The first two return the file's new record.
    // The server refuses a push if `commitId` is no longer the last commit that changed the file.
    RoutineOf<std::optional<FileInfo>> PushFile(FileInfo file, std::string content);
    RoutineOf<std::optional<FileInfo>> CreateFile(std::string fileName, BranchInfo branch, std::string content);
    RoutineOf<bool> DeleteFile(FileInfo file);
    RoutineOf<bool> RenameFile(FileInfo file, std::string newName);

    // Why the last request has failed. Whoever tells it takes it away, so that it shows in one place.
    const std::string& LastError() const { return lastError; }
    std::string TakeError() { return std::exchange(lastError, {}); }

private:
    struct FileAction;
    struct Response {
        std::string body, link;
    };

    template <class T>
    T Parse(const std::string& body);
    std::string Address(std::string_view path) const;
    RoutineOf<std::optional<Response>> Send(std::string address, std::optional<std::string> body = {});
    RoutineOf<std::optional<std::string>> Commit(std::string branch, std::string message, FileAction action);

    std::string lastError;
};

}  // namespace Editor
