#include "tools/backend/Hosting.h"

#include <fmt/format.h>
#include <openssl/crypto.h>

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/device/Encoding.h"
#include "engine/device/Process.h"

namespace Backend {
namespace {

constexpr std::string_view projectId = "140";
constexpr int usualPageSize = 20, largestPageSize = 100;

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

struct TreeEntry {
    std::string id, name, type, path, mode;
    FIELDS(TreeEntry, id, name, type, path, mode)
};

struct Blob {
    int size = 0;
    std::string encoding, content, sha;
    FIELDS(Blob, size, encoding, content, sha)
};

struct NewCommit {
    struct Action {
        std::string action, previous_path, file_path;
        std::optional<std::string> content;
        FIELDS(Action, action, previous_path, file_path, content)
    };
    std::string branch, commit_message;
    std::vector<Action> actions;
    FIELDS(NewCommit, branch, commit_message, actions)
};

std::string Trimmed(const std::string& text) { return std::string(Trim(text)); }

// As `git ls-tree -z` writes them: "MODE TYPE ID\tPATH".
std::vector<TreeEntry> ReadTree(const std::string& listing) {
    std::vector<TreeEntry> entries;
    for (const std::string_view line : Split(listing, '\0')) {
        if (line.empty()) continue;
        const std::size_t tab = line.find('\t');
        const std::vector<std::string_view> words = Split(line.substr(0, tab), ' ');
        const std::string path(line.substr(tab + 1));
        entries.push_back({std::string(words.at(2)), path, std::string(words[1]), path, std::string(words[0])});
    }
    return entries;
}

// The file that an action changes, moves or deletes; none for one that creates a file. Refuses what GitLab would.
const TreeEntry* FileBefore(const NewCommit::Action& action, const std::vector<TreeEntry>& files) {
    const auto find = [&files](const std::string& path) {
        const auto found = std::ranges::find(files, path, &TreeEntry::path);
        return found == files.end() ? nullptr : &*found;
    };
    const bool creates = action.action == "create", moves = action.action == "move";
    if (!creates && !moves && action.action != "update" && action.action != "delete")
        throw Refusal{400, "action does not have a valid value"};
    const TreeEntry* before = creates ? nullptr : find(moves ? action.previous_path : action.file_path);
    if (!creates && !before) throw Refusal{400, "A file with this name doesn't exist"};
    if ((creates || moves) && find(action.file_path)) throw Refusal{400, "A file with this name already exists"};
    return before;
}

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

}  // namespace

std::string Hosting::Answer(const httplib::Request& request, httplib::Response& response) try {
    const std::string given = request.get_header_value("PRIVATE-TOKEN");
    if (token.empty() || given.size() != token.size() || CRYPTO_memcmp(given.data(), token.data(), token.size()) != 0)
        throw Refusal{401, "401 Unauthorized"};
    if (request.matches[1].str() != projectId) throw Refusal{404, "404 Project Not Found"};
    InitRepository();
    response.status = request.method == "POST" ? 201 : 200;
    return Route(request, response);
} catch (const Refusal& refusal) {
    response.status = refusal.status;
    return WriteJson(refusal);
} catch (const DataError& error) {
    response.status = 400;
    return WriteJson(Refusal{400, error.what()});
}

std::string Hosting::Route(const httplib::Request& request, httplib::Response& response) {
    const std::string route = request.method + ' ' + request.matches[2].str(), name = request.matches[3].str();
    if (route == "POST commits" && name.empty()) return Commit(request.body);
    if (route == "GET branches" && name.empty()) {
        std::vector<Branch> branches;
        const std::string listing = Git({"for-each-ref", "--format=%(refname:strip=2) %(objectname)", "refs/heads"});
        for (const std::string_view line : Split(listing, '\n'))
            if (const auto words = Split(line, ' '); words.size() == 2)
                branches.push_back({std::string(words[0]), {std::string(words[1])}});
        return Page(branches, request, response);
    }
    if (route == "GET branches") {
        const std::string head = HeadOf(name);
        if (head.empty()) throw Refusal{404, "404 Branch Not Found"};
        return WriteJson(Branch{name, {head}});
    }
    if (route == "GET tree" && name.empty()) {
        const std::string head = HeadOf(request.has_param("ref") ? request.get_param_value("ref") : "main");
        if (head.empty()) throw Refusal{404, "404 Tree Not Found"};
        return Page(ReadTree(Git({"ls-tree", "-z", head})), request, response);
    }
    const bool isId = !name.empty() && name.find_first_not_of("0123456789abcdef") == name.npos;
    if (route != "GET blobs" || !isId || Git({"cat-file", "--batch-check=%(objecttype)"}, name + '\n') != "blob\n")
        throw Refusal{404, "404 Not Found"};
    const std::string content = Git({"cat-file", "blob", name});
    return WriteJson(Blob{static_cast<int>(content.size()), "base64", Base64::Encode(content), name});
}

// The commit is put together in an index of its own, so whatever somebody does in the folder meanwhile stays out of it.
std::string Hosting::Commit(const std::string& body) {
    NewCommit commit;
    ReadJson(commit, body, "the commit");
    const std::string parent = HeadOf(commit.branch), branch = "refs/heads/" + commit.branch;
    if (parent.empty()) throw Refusal{400, "You can only create or edit files when you are on a branch"};
    if (commit.actions.empty() || commit.commit_message.empty()) throw Refusal{400, "actions or message are missing"};

    Git({"read-tree", parent}, {}, true);
    std::string tree = Trimmed(Git({"write-tree"}, {}, true));
    for (const NewCommit::Action& action : commit.actions) {
        const std::vector<TreeEntry> files = ReadTree(Git({"ls-tree", "-z", "-r", tree}));
        const TreeEntry* old = FileBefore(action, files);
        if (action.action == "delete" || action.action == "move")
            Git({"update-index", "--force-remove", "--", old->path}, {}, true);
        if (action.action != "delete") {
            const std::string blob = !action.content && old
                                         ? old->id
                                         : Trimmed(Git({"hash-object", "-w", "--stdin"}, action.content.value_or("")));
            // Git itself refuses a path that leaves the repository or enters .git.
            Git({"update-index", "--add", "--cacheinfo", "100644," + blob + ',' + action.file_path}, {}, true);
        }
        tree = Trimmed(Git({"write-tree"}, {}, true));
    }
    const std::string id = Trimmed(Git({"commit-tree", tree, "-p", parent}, commit.commit_message));
    Git({"update-ref", branch, id, parent});
    // The folder shows the new files, unless that would overwrite what somebody has changed there.
    Guard([&] {
        if (Trimmed(Git({"rev-parse", "--symbolic-full-name", "HEAD"})) != branch) return;
        Git({"update-index", "-q", "--refresh"});
        Git({"read-tree", "-m", "-u", parent, id});
    });
    return WriteJson(CommitRecord{id});
}

std::string Hosting::HeadOf(const std::string& branch) const {
    const std::string listing = Git({"for-each-ref", "--format=%(refname) %(objectname)", "refs/heads"});
    for (const std::string_view line : Split(listing, '\n'))
        if (const auto words = Split(line, ' '); words[0] == "refs/heads/" + branch) return std::string(words[1]);
    return {};
}

void Hosting::InitRepository() const {
    if (exists(folder / ".git/index")) return;
    create_directories(folder);
    Git({"init", "-q", "-b", "main"});
    Git({"add", "-A"});
    Git({"commit", "-q", "--allow-empty", "--no-gpg-sign", "--no-verify", "-m", "The shipped worlds"});
}

std::string Hosting::Git(std::vector<std::string> arguments, std::string input, bool ownIndex) const {
    const std::string command = arguments.front();
    arguments.insert(arguments.begin(), {"git", "-c", "user.name=Level editor", "-c", "user.email=editor@localhost"});
    const std::filesystem::path git = absolute(folder) / ".git";
    const std::vector<std::string> environment{"GIT_DIR=" + git.string(),
                                               "GIT_INDEX_FILE=" + (git / (ownIndex ? "api-index" : "index")).string()};
    Process::Result result = Process{std::move(arguments), folder, std::move(input), environment, true}.Run();
    if (result.exitCode != 0) throw DataError(fmt::format("git {} has refused", command));
    return std::move(result.output);
}

}  // namespace Backend
