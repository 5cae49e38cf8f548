#include "tools/backend/Hosting.h"

#include <fmt/format.h>
#include <openssl/crypto.h>

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/device/Encoding.h"

namespace fs = std::filesystem;

namespace Backend {
namespace {

constexpr std::string_view projectId = "140";
constexpr const char* mainBranch = "main";
constexpr const char* shippedMessage = "The shipped worlds";
constexpr const char* shippedRef = "refs/shipped";  // the worlds that the game had at the last start
constexpr int usualPageSize = 20, largestPageSize = 100;

// ---- What the editor sends and gets ----

struct Refusal {
    int status;
    std::string message;
    FIELDS(Refusal, message)
};

struct CommitRecord {
    std::string id;
    FIELDS(CommitRecord, id)
};

struct Branch {
    std::string name;
    CommitRecord commit;
    FIELDS(Branch, name, commit)
};

struct Blob {
    int size = 0;
    std::string encoding, content, sha;
    FIELDS(Blob, size, encoding, content, sha)
};

struct File {
    std::string file_name, file_path;
    int size = 0;
    std::string encoding, content, ref, blob_id, commit_id, last_commit_id;
    FIELDS(File, file_name, file_path, size, encoding, content, ref, blob_id, commit_id, last_commit_id)
};

struct NewCommit {
    struct Action {
        std::string action, previous_path, file_path;
        std::optional<std::string> content, last_commit_id;  // the latest change of the file that its author knows
        FIELDS(Action, action, previous_path, file_path, content, last_commit_id)
    };
    std::string branch, commit_message;
    std::vector<Action> actions;
    FIELDS(NewCommit, branch, commit_message, actions)
};

// The page that the request asks for; the header "Link" leads to the next.
template <class T>
std::string Page(const std::vector<T>& all, const httplib::Request& request, httplib::Response& response) {
    const int count = static_cast<int>(all.size());
    const int size =
        std::clamp(TryParseInt(request.get_param_value("per_page")).value_or(usualPageSize), 1, largestPageSize);
    const int page = std::clamp(TryParseInt(request.get_param_value("page")).value_or(1), 1, count + 2);
    const int last = std::max(1, (count + size - 1) / size);
    const auto link = [&](int number, std::string_view relation) {
        httplib::Params query = request.params;
        query.erase("page");
        query.emplace("page", std::to_string(number));
        return fmt::format("<http://{}{}>; rel=\"{}\"", request.get_header_value("Host"),
                           httplib::append_query_params(request.path.c_str(), query), relation);
    };
    const std::string next = page < last ? link(page + 1, "next") + ", " : "";
    response.set_header("Link", next + link(1, "first") + ", " + link(last, "last"));
    response.set_header("X-Total", std::to_string(count));
    return WriteJson(
        std::vector<T>(all.begin() + std::min(count, (page - 1) * size), all.begin() + std::min(count, page * size)));
}

// ---- Commits ----

// Refuses what does not fit the files as they are.
void Apply(const NewCommit::Action& action, Tree& files, const std::string& head, const Repository& repository) {
    const bool creates = action.action == "create", moves = action.action == "move",
               deletes = action.action == "delete";
    if (!creates && !moves && !deletes && action.action != "update")
        throw Refusal{400, "action does not have a valid value"};
    if (creates || moves) repository.CheckName(action.file_path);
    const TreeEntry* before = creates ? nullptr : Find(files, moves ? action.previous_path : action.file_path);
    if (!creates && (!before || before->type != "blob")) throw Refusal{400, "A file with this name doesn't exist"};
    if ((creates || moves) && Find(files, action.file_path)) throw Refusal{400, "A file with this name already exists"};
    if (before && action.last_commit_id && *action.last_commit_id != repository.LastChangeOf(before->path, head))
        throw Refusal{400, "The file has changed since you started editing it: " + before->path};
    TreeEntry file = before ? *before : TreeEntry{.type = "blob", .mode = "100644"};
    if (before) files.erase(files.begin() + (before - files.data()));
    if (deletes) return;
    file.path = action.file_path;
    if (action.content || creates) file.id = repository.Keep(action.content.value_or(""));
    files.push_back(std::move(file));
}

std::string Commit(const NewCommit& commit, const Repository& repository) {
    const std::string head = repository.HeadOf(commit.branch);
    if (head.empty()) throw Refusal{400, "You can only create or edit files when you are on a branch"};
    if (commit.actions.empty() || commit.commit_message.empty()) throw Refusal{400, "actions or message are missing"};
    Tree files = repository.FilesOf(head);
    for (const NewCommit::Action& action : commit.actions) Apply(action, files, head, repository);
    try {
        return repository.Commit(commit.branch, head, commit.commit_message, files);
    } catch (const DataError&) {
        if (repository.HeadOf(commit.branch) == head) throw;
    }
    return Commit(commit, repository);  // on top of what somebody has pushed with git meanwhile
}

// A world that the game has in a newer version than at the last start reaches the branch "main" in a commit of its own.
// The version that somebody has made of it here then gets another name. If that follows the game's, it stays.
void TakeShippedWorlds(const fs::path& shipped, const Repository& repository) {
    const std::string offered = repository.KeepFolder(shipped);
    std::string known = repository.Git({"for-each-ref", "--format=%(objectname)", shippedRef});
    const std::string head = repository.HeadOf(mainBranch);
    if (known == offered || head.empty()) return;
    // A repository from before this mark may begin with the worlds of its time.
    if (known.empty())
        known =
            repository.Git({"rev-list", "--max-parents=0", "-1", "--grep", fmt::format("^{}$", shippedMessage), head});
    const Tree old = known.empty() ? Tree() : repository.FilesOf(known), here = repository.FilesOf(head);
    Tree files = here;
    // Earlier games had their worlds in one line, and the branch got them broken into lines.
    const auto inLines = [&](const TreeEntry& world) {
        return repository.Keep(BreakIntoLines(repository.ContentOf(world.id)));
    };
    for (const TreeEntry& world : repository.FilesOf(offered)) {
        const TreeEntry *before = Find(old, world.path), *mine = Find(here, world.path);
        if ((before && before->id == world.id) || (mine && mine->id == world.id)) continue;
        const bool isOwn = mine && !(before && (mine->id == before->id || mine->id == inLines(*before)));
        if (isOwn && repository.HasHad(world, head)) continue;
        if (mine) std::erase(files, *mine);
        files.push_back(world);
        if (!isOwn) continue;
        TreeEntry own = *mine;
        own.path = fmt::format("{} (own {}).json", fs::path(world.path).stem().string(), mine->id.substr(0, 7));
        if (!Find(here, own.path)) files.push_back(std::move(own));
    }
    if (files != here) repository.Commit(mainBranch, head, shippedMessage, files);
    repository.Git({"update-ref", shippedRef, offered});
}

}  // namespace

std::string Hosting::Answer(const httplib::Request& request, httplib::Response& response) try {
    const std::string given = request.get_header_value("PRIVATE-TOKEN");
    if (token.empty() || given.size() != token.size() || CRYPTO_memcmp(given.data(), token.data(), token.size()) != 0)
        throw Refusal{401, "401 Unauthorized"};
    if (request.matches[1].str() != projectId) throw Refusal{404, "404 Project Not Found"};
    if (!isOpen) Open();
    response.status = request.method == "POST" ? 201 : 200;
    return Route(request, response);
} catch (const Refusal& refusal) {
    response.status = refusal.status;
    return WriteJson(refusal);
} catch (const DataError& error) {
    response.status = 400;
    return WriteJson(Refusal{400, error.what()});
}

void Hosting::Open() {
    repository.Init();
    if (exists(shipped)) Guard([this] { TakeShippedWorlds(shipped, repository); });
    isOpen = true;
}

std::string Hosting::Route(const httplib::Request& request, httplib::Response& response) const {
    const std::string route = request.method + ' ' + request.matches[2].str(), name = request.matches[3].str();
    if (route == "POST commits" && name.empty()) {
        NewCommit commit;
        ReadJson(commit, request.body, "the commit");
        return WriteJson(CommitRecord{Commit(commit, repository)});
    }
    if (route == "GET branches" && name.empty()) {
        std::vector<Branch> branches;
        for (const auto& [branch, head] : repository.Heads()) branches.push_back({branch, {head}});
        // Most designers look for the main branch.
        std::ranges::sort(branches, {},
                          [](const Branch& branch) { return std::pair(branch.name != mainBranch, branch.name); });
        return Page(branches, request, response);
    }
    if (route == "GET branches") {
        const std::string head = repository.HeadOf(name);
        if (head.empty()) throw Refusal{404, "404 Branch Not Found"};
        return WriteJson(Branch{name, {head}});
    }
    if (route == "GET tree" && name.empty()) {
        const std::string head =
            repository.HeadOf(request.has_param("ref") ? request.get_param_value("ref") : mainBranch);
        if (head.empty()) throw Refusal{404, "404 Tree Not Found"};
        return Page(repository.FilesOf(head), request, response);
    }
    if (route == "GET files") {
        const std::string ref = request.get_param_value("ref"), head = repository.HeadOf(ref);
        const Tree files = head.empty() ? Tree() : repository.FilesOf(head);
        const TreeEntry* file = Find(files, name);
        if (!file || file->type != "blob") throw Refusal{404, "404 File Not Found"};
        const std::string content = repository.ContentOf(file->id);
        return WriteJson(File{name, name, static_cast<int>(content.size()), "base64", Base64::Encode(content), ref,
                              file->id, head, repository.LastChangeOf(name, head)});
    }
    const bool isId = !name.empty() && name.find_first_not_of("0123456789abcdef") == name.npos;
    if (route != "GET blobs" || !isId || repository.Git({"cat-file", "--batch-check=%(objecttype)"}, name) != "blob")
        throw Refusal{404, "404 Not Found"};
    const std::string content = repository.ContentOf(name);
    return WriteJson(Blob{static_cast<int>(content.size()), "base64", Base64::Encode(content), name});
}

}  // namespace Backend
