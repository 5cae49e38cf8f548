#include "tools/backend/Hosting.h"

#include <fmt/format.h>
#include <openssl/crypto.h>

#include <algorithm>
#include <map>

#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
#include "engine/device/Process.h"

namespace fs = std::filesystem;

namespace Backend {
namespace {

constexpr std::string_view projectId = "140";
constexpr const char* shippedMessage = "The shipped worlds";
constexpr const char* shippedRef = "refs/shipped";  // the worlds that the game had at the last start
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

}  // namespace

struct Hosting::NewCommit {
    struct Action {
        std::string action, previous_path, file_path;
        std::optional<std::string> content;
        FIELDS(Action, action, previous_path, file_path, content)
    };
    std::string branch, commit_message;
    std::vector<Action> actions;
    FIELDS(NewCommit, branch, commit_message, actions)
};

namespace {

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

using Tree = std::vector<TreeEntry>;

const TreeEntry* Find(const Tree& files, const std::string& path) {
    const auto found = std::ranges::find(files, path, &TreeEntry::path);
    return found == files.end() ? nullptr : &*found;
}

// Refuses what GitLab would. `keep` stores a content, and returns its id.
void Apply(const auto& action, Tree& files, const auto& keep) {
    const bool creates = action.action == "create", moves = action.action == "move",
               deletes = action.action == "delete";
    if (!creates && !moves && !deletes && action.action != "update")
        throw Refusal{400, "action does not have a valid value"};
    const TreeEntry* before = creates ? nullptr : Find(files, moves ? action.previous_path : action.file_path);
    if (!creates && !before) throw Refusal{400, "A file with this name doesn't exist"};
    if ((creates || moves) && Find(files, action.file_path)) throw Refusal{400, "A file with this name already exists"};
    const std::string id = deletes ? "" : !action.content && before ? before->id : keep(action.content.value_or(""));
    if (before) files.erase(files.begin() + (before - files.data()));
    if (!deletes) files.push_back({id, action.file_path, "blob", action.file_path, "100644"});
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
    if (route == "POST commits" && name.empty()) {
        NewCommit commit;
        ReadJson(commit, request.body, "the commit");
        return WriteJson(CommitRecord{Commit(commit)});
    }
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

std::string Hosting::Commit(const NewCommit& commit) {
    const std::string parent = HeadOf(commit.branch), branch = "refs/heads/" + commit.branch;
    if (parent.empty()) throw Refusal{400, "You can only create or edit files when you are on a branch"};
    if (commit.actions.empty() || commit.commit_message.empty()) throw Refusal{400, "actions or message are missing"};
    const Tree before = ReadTree(Git({"ls-tree", "-z", "-r", parent}));
    Tree after = before;
    std::map<std::string, std::string> contents;  // by their ids
    for (const NewCommit::Action& action : commit.actions)
        Apply(action, after, [&](const std::string& content) {
            const std::string id = Keep(content);
            contents[id] = content;
            return id;
        });

    // In an index of its own, so whatever somebody does in the folder meanwhile stays out of the commit. Git refuses a
    // path that leaves the repository or enters .git.
    std::vector<std::string> change{"update-index", "--add"};
    for (const TreeEntry& file : after)
        if (const TreeEntry* old = Find(before, file.path); !old || old->id != file.id)
            change.insert(change.end(), {"--cacheinfo", fmt::format("{},{},{}", file.mode, file.id, file.path)});
    change.insert(change.end(), {"--force-remove", "--"});
    for (const TreeEntry& file : before)
        if (!Find(after, file.path)) change.push_back(file.path);
    Git({"read-tree", parent}, {}, true);
    Git(std::move(change), {}, true);
    const std::string tree = Trimmed(Git({"write-tree"}, {}, true));
    const std::string id = Trimmed(Git({"commit-tree", tree, "-p", parent}, commit.commit_message));
    Git({"update-ref", branch, id, parent});

    Guard([&] {
        if (Trimmed(Git({"rev-parse", "--symbolic-full-name", "HEAD"})) != branch) return;
        Git({"read-tree", "-i", "-m", parent, id});
        for (const TreeEntry& file : before)
            if (!Find(after, file.path)) ShowInFolder(file.path, file.id, {});
        for (const TreeEntry& file : after) {
            const TreeEntry* old = Find(before, file.path);
            if (old && old->id == file.id) continue;
            const bool isNew = contents.contains(file.id);
            ShowInFolder(file.path, old ? old->id : "", isNew ? contents[file.id] : Git({"cat-file", "blob", file.id}));
        }
    });
    return id;
}

// Git itself would run the filters that the repository's own settings name. Nothing that somebody has changed in the
// folder is overwritten, and no link leads out of it.
void Hosting::ShowInFolder(const std::string& path, const std::string& oldId,
                           const std::optional<std::string>& content) const {
    const fs::path file = folder / path, home = fs::canonical(folder);
    const fs::path place = fs::weakly_canonical(file.parent_path());
    if (std::ranges::mismatch(home, place).in1 != home.end()) return;
    const bool exists = fs::exists(fs::symlink_status(file));
    if (exists ? !fs::is_regular_file(fs::symlink_status(file)) || Keep(ReadFile(file)) != oldId : !oldId.empty())
        return;
    if (content) {
        fs::create_directories(place);
        WriteFile(file, *content);
    } else {
        fs::remove(file);
    }
}

std::string Hosting::HeadOf(const std::string& branch) const {
    const std::string listing = Git({"for-each-ref", "--format=%(refname) %(objectname)", "refs/heads"});
    for (const std::string_view line : Split(listing, '\n'))
        if (const auto words = Split(line, ' '); words[0] == "refs/heads/" + branch) return std::string(words[1]);
    return {};
}

void Hosting::InitRepository() {
    if (isReady) return;
    fs::create_directories(folder);
    if (!exists(folder / ".git/HEAD")) Git({"init", "-q", "-b", "main", "--template="});
    if (Git({"for-each-ref"}).empty()) {
        const std::string tree = Trimmed(Git({"mktree"}, ListingOf(folder)));
        Git({"update-ref", "refs/heads/main", Trimmed(Git({"commit-tree", tree}, "The files of this folder"))});
        Git({"read-tree", "main"});
    }
    if (exists(shipped)) Guard([this] { TakeShippedWorlds(); });
    isReady = true;
}

// Each regular file as a line for `git mktree`. The contents are stored.
std::string Hosting::ListingOf(const fs::path& place) const {
    std::vector<std::string> names;
    for (const fs::directory_entry& entry : fs::directory_iterator(place))
        if (fs::is_regular_file(entry.symlink_status())) names.push_back(entry.path().filename());
    std::ranges::sort(names);
    std::string paths;
    for (const std::string& name : names) paths += fs::absolute(place / name).string() + '\n';
    const std::string stored = Git({"hash-object", "-w", "--no-filters", "--stdin-paths"}, paths);
    const std::vector<std::string_view> ids = Split(stored, '\n');
    std::string listing;
    for (std::size_t i = 0; i < names.size(); ++i) listing += fmt::format("100644 blob {}\t{}\n", ids.at(i), names[i]);
    return listing;
}

// A world that the game has in a newer version than at the last start reaches the branch "main" in a commit of its own.
// The version that somebody has made of it here then gets another name.
void Hosting::TakeShippedWorlds() {
    const std::string offered = Trimmed(Git({"mktree"}, ListingOf(shipped)));
    std::string known = Trimmed(Git({"for-each-ref", "--format=%(objectname)", shippedRef}));
    if (known == offered || HeadOf("main").empty()) return;
    // A repository from before this mark may begin with the worlds of its time.
    if (known.empty())
        known =
            Trimmed(Git({"rev-list", "--max-parents=0", "-1", "--grep", fmt::format("^{}$", shippedMessage), "main"}));
    const Tree old = known.empty() ? Tree() : ReadTree(Git({"ls-tree", "-z", known}));
    const Tree here = ReadTree(Git({"ls-tree", "-z", "main"}));
    NewCommit commit{"main", shippedMessage};
    for (const TreeEntry& world : ReadTree(Git({"ls-tree", "-z", offered}))) {
        const TreeEntry *before = Find(old, world.path), *mine = Find(here, world.path);
        if (before && before->id == world.id) continue;
        if (mine && IsShippedAs(mine->id, world.id)) continue;
        if (mine && !(before && IsShippedAs(mine->id, before->id))) {
            const std::string name = fs::path(world.path).stem();
            const std::string own = fmt::format("{} (own {}).json", name, mine->id.substr(0, 7));
            if (!Find(here, own)) commit.actions.push_back({"move", world.path, own});
            mine = nullptr;
        }
        commit.actions.push_back(
            {mine ? "update" : "create", "", world.path, BreakIntoLines(ReadFile(shipped / world.path))});
    }
    if (!commit.actions.empty()) Commit(commit);
    Git({"update-ref", shippedRef, offered});
}

// Whether a file of the branch holds the same as a world of the game. The branch has those broken into lines.
bool Hosting::IsShippedAs(const std::string& id, const std::string& shippedId) const {
    return id == shippedId || id == Keep(BreakIntoLines(Git({"cat-file", "blob", shippedId})));
}

std::string Hosting::Keep(const std::string& content) const {
    return Trimmed(Git({"hash-object", "-w", "--stdin"}, content));
}

// Whoever made the folder may have put settings and hooks into its repository that start programs. So git runs without
// hooks and connections, and only with commands that apply no filters.
std::string Hosting::Git(std::vector<std::string> arguments, std::string input, bool ownIndex) const {
    const std::string command = arguments.front();
    arguments.insert(arguments.begin(), {"git", "-c", "core.hooksPath=/dev/null", "-c", "core.fsmonitor=false", "-c",
                                         "user.name=Level editor", "-c", "user.email=editor@localhost"});
    const fs::path git = absolute(folder) / ".git";
    const std::vector<std::string> environment{
        "GIT_DIR=" + git.string(), "GIT_INDEX_FILE=" + (git / (ownIndex ? "api-index" : "index")).string(),
        "GIT_CONFIG_NOSYSTEM=1", "GIT_CONFIG_GLOBAL=/dev/null", "GIT_ALLOW_PROTOCOL=none"};
    Process::Result result = Process{std::move(arguments), folder, std::move(input), environment, true}.Run();
    if (result.exitCode != 0) throw DataError(fmt::format("git {} has refused", command));
    return std::move(result.output);
}

}  // namespace Backend
