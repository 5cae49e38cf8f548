#include "editor/repository/GitLabConnection.h"

#include "app/EditorLaunch.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/device/Encoding.h"
#include "engine/device/Http.h"
#include "engine/device/Url.h"

namespace Editor {

struct GitLabConnection::FileAction {
    std::string action;
    std::optional<std::string> previous_path, file_path, content;
    std::string last_commit_id;  // GitLab refuses the action if the file's latest commit is another
    FIELDS(FileAction, action, previous_path, file_path, content, UnlessDefault(last_commit_id))
};

namespace {

struct GetFileResponse {
    int size = 0;
    std::string sha, encoding, content;
    FIELDS(GetFileResponse, size, sha, encoding, content)
};

struct FileResponse {
    std::string blob_id, last_commit_id, content;
    FIELDS(FileResponse, blob_id, last_commit_id, content)
};

template <class Action>
struct CommitBody {
    std::string branch, commit_message;
    std::vector<Action> actions;
    FIELDS(CommitBody, branch, commit_message, actions)
};

struct Refusal {
    std::string message;
    FIELDS(Refusal, message)
};

// What the server says about a request that it refuses; empty when it says nothing, or no plain sentence.
std::string ReasonIn(const std::string& body) {
    Refusal refusal;
    try {
        ReadJson(refusal, body, "a refusal");
    } catch (const DataError&) {
    }
    return refusal.message;
}

// The host of an address with its port: "git.example:8080".
std::string HostOf(std::string_view address) {
    if (const std::size_t scheme = address.find("://"); scheme != address.npos) address.remove_prefix(scheme + 3);
    return ToLower(address.substr(0, address.find_first_of("/?#")));
}

// The address of the next page. The header looks like  <first>; rel="prev", <second>; rel="next"
std::string NextPage(std::string_view link) {
    const std::size_t end = link.find(">; rel=\"next\"");
    if (end == link.npos) return {};
    const std::size_t begin = link.rfind('<', end) + 1;
    return std::string(link.substr(begin, end - begin));
}

}  // namespace

template <class T>
T GitLabConnection::Parse(const std::string& body) try {
    T value{};
    ReadJson(value, body, "the repository's answer");
    return value;
} catch (const DataError& error) {
    lastError = error.what();
    throw;
}

std::string GitLabConnection::Origin() const {
    const bool isLocal = Server == App::EditorLaunch::Current().server;
    return fmt::format("{} {}", isLocal ? "" : Server, Project);
}

std::string GitLabConnection::Address(std::string_view path) const {
    return fmt::format("{}/api/v4/projects/{}/repository/{}", Server, Project, path);
}

RoutineOf<std::optional<GitLabConnection::Response>> GitLabConnection::Send(std::string address,
                                                                            std::optional<std::string> body) {
    Http::Headers headers;
    if (HostOf(address) == HostOf(Server)) {
        headers.emplace_back("PRIVATE-TOKEN", Token);
        // A server behind a proxy may link to itself by http; the token must not travel in the clear for that.
        if (Server.starts_with("https://") && address.starts_with("http://")) address.insert(4, "s");
    }
    if (body) {
        headers.emplace_back("Content-Type", "application/json");
        LogInfo("GIT JSON DATA: {}", *body);
        LogInfo("GIT SEND:{}", address);
    }
    const Http::Request request = body ? Http::Post(address, headers, std::move(*body)) : Http::Get(address, headers);
    co_await Until([&] { return request.IsDone(); });
    if (request.Failed() || request.Status() >= 300) {
        lastError = ReasonIn(request.Body());
        if (lastError.empty())
            lastError = request.Failed() ? request.Error() : fmt::format("HTTP {}", request.Status());
        LogError("GIT ERROR: {}", lastError);
        co_return std::nullopt;
    }
    lastError.clear();
    LogInfo("GIT RESPONSE: {}", request.Body());
    co_return Response{request.Body(), request.Header("Link")};
}

RoutineOf<std::optional<std::vector<BranchInfo>>> GitLabConnection::LoadBranches() {
    std::vector<BranchInfo> branches;
    for (std::string page = Address("branches"); !page.empty();) {
        const auto response = co_await Send(page);
        if (!response) co_return std::nullopt;
        std::ranges::move(Parse<std::vector<BranchInfo>>(response->body), std::back_inserter(branches));
        page = NextPage(response->link);
    }
    co_return branches;
}

RoutineOf<std::optional<BranchInfo>> GitLabConnection::LoadBranch(std::string name) {
    const auto response = co_await Send(Address("branches/" + EscapeForUrl(name)));
    if (!response) co_return std::nullopt;
    co_return Parse<BranchInfo>(response->body);
}

RoutineOf<std::vector<FileInfo>> GitLabConnection::LoadFiles(BranchInfo branch,
                                                             std::function<bool(const FileInfo&)> filter) {
    std::vector<FileInfo> files;
    for (std::string page = Address("tree/?ref=" + EscapeForUrl(branch.name, "/")); !page.empty();) {
        const auto response = co_await Send(page);
        if (!response) break;
        for (FileInfo& file : Parse<std::vector<FileInfo>>(response->body)) {
            if (filter && !filter(file)) continue;
            file.origin = Origin();
            file.branch = branch.name;
            file.commitId = branch.LastCommit();
            files.push_back(std::move(file));
        }
        page = NextPage(response->link);
    }
    co_return files;
}

RoutineOf<std::optional<std::string>> GitLabConnection::PullFileData(FileInfo file) {
    const auto response = co_await Send(Address("blobs/" + EscapeForUrl(file.id)));
    if (!response) co_return std::nullopt;
    co_return Base64::Decode(Parse<GetFileResponse>(response->body).content);
}

RoutineOf<std::optional<FileVersion>> GitLabConnection::LoadFile(FileInfo file) {
    const auto response =
        co_await Send(Address(fmt::format("files/{}?ref={}", EscapeForUrl(file.name), EscapeForUrl(file.branch))));
    if (!response) co_return std::nullopt;
    const auto answer = Parse<FileResponse>(response->body);
    file.id = answer.blob_id;
    file.commitId = answer.last_commit_id;
    co_return FileVersion{std::move(file), Base64::Decode(answer.content)};
}

// Gives the id of the new commit. Asking the branch for it afterwards could name somebody else's.
RoutineOf<std::optional<std::string>> GitLabConnection::Commit(std::string branch, std::string message,
                                                               FileAction action) {
    const CommitBody<FileAction> body{std::move(branch), std::move(message), {std::move(action)}};
    const auto response = co_await Send(Address("commits"), WriteJson(body));
    if (!response) co_return std::nullopt;
    co_return Parse<BranchInfo::Commit>(response->body).id;
}

RoutineOf<std::optional<FileInfo>> GitLabConnection::PushFile(FileInfo file, std::string content) {
    const auto commit = co_await Commit(file.branch, "update " + file.name,
                                        {"update", {}, file.name, std::move(content), file.commitId});
    if (!commit) co_return std::nullopt;
    file.origin = Origin();
    file.commitId = *commit;
    co_return file;
}

RoutineOf<std::optional<FileInfo>> GitLabConnection::CreateFile(std::string fileName, BranchInfo branch,
                                                                std::string content) {
    const auto commit =
        co_await Commit(branch.name, "create " + fileName, {"create", {}, fileName, std::move(content)});
    if (!commit) co_return std::nullopt;
    co_return FileInfo{
        .name = fileName, .path = fileName, .origin = Origin(), .branch = branch.name, .commitId = *commit};
}

RoutineOf<bool> GitLabConnection::DeleteFile(FileInfo file) {
    co_return (co_await Commit(file.branch, "delete " + file.name, {"delete", {}, file.path, {}, file.commitId}))
        .has_value();
}

RoutineOf<bool> GitLabConnection::RenameFile(FileInfo file, std::string newName) {
    const std::string message = fmt::format("rename {} to {}", file.name, newName);
    co_return (co_await Commit(file.branch, message, {"move", file.name, newName})).has_value();
}

}  // namespace Editor
