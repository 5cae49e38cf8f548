#include "tools/backend/Repository.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "engine/device/Process.h"

namespace fs = std::filesystem;

namespace Backend {
namespace {

// As `git ls-tree -z` writes them: "MODE TYPE ID\tPATH".
Tree ReadTree(const std::string& listing) {
    Tree entries;
    for (const std::string_view line : Split(listing, '\0')) {
        if (line.empty()) continue;
        const std::size_t tab = line.find('\t');
        const std::vector<std::string_view> words = Split(line.substr(0, tab), ' ');
        const std::string path(line.substr(tab + 1));
        entries.push_back({std::string(words.at(2)), path, std::string(words[1]), path, std::string(words[0])});
    }
    return entries;
}

}  // namespace

const TreeEntry* Find(const Tree& files, const std::string& path) {
    const auto found = std::ranges::find(files, path, &TreeEntry::path);
    return found == files.end() ? nullptr : &*found;
}

void Repository::Init() const {
    fs::create_directories(folder);
    if (!exists(folder / ".git/HEAD")) Git({"init", "-q", "-b", "main", "--template="});
    if (!Git({"for-each-ref"}).empty()) return;
    Git({"update-ref", "refs/heads/main", Git({"commit-tree", KeepFolder(folder)}, "The files of this folder")});
    Git({"read-tree", "main"});
}

// ---- Reading ----

std::map<std::string, std::string> Repository::Heads() const {
    std::map<std::string, std::string> heads;
    const std::string listing = Git({"for-each-ref", "--format=%(refname:strip=2) %(objectname)", "refs/heads"});
    for (const std::string_view line : Split(listing, '\n'))
        if (const auto words = Split(line, ' '); words.size() == 2) heads.emplace(words[0], words[1]);
    return heads;
}

std::string Repository::HeadOf(const std::string& branch) const {
    const auto heads = Heads();
    const auto head = heads.find(branch);
    return head == heads.end() ? "" : head->second;
}

Tree Repository::FilesOf(const std::string& commit) const { return ReadTree(Run({"ls-tree", "-z", "-r", commit})); }
Tree Repository::ReadRoot(const std::string& commit) const { return ReadTree(Run({"ls-tree", "-z", commit})); }
std::string Repository::ContentOf(const std::string& id) const { return Run({"cat-file", "blob", id}); }

// ---- Writing ----

std::string Repository::Keep(const std::string& content) const {
    return Git({"hash-object", "-w", "--stdin"}, content);
}

std::string Repository::KeepFolder(const fs::path& place) const {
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
    return Git({"mktree"}, listing);
}

std::string Repository::Commit(const std::string& branch, const std::string& message, const Tree& files) const {
    const std::string parent = HeadOf(branch), reference = "refs/heads/" + branch;
    const std::vector<Change> changes = Compare(FilesOf(parent), files);
    const std::string commit = Git({"commit-tree", MakeTree(parent, changes), "-p", parent}, message);
    Git({"update-ref", reference, commit, parent});
    Guard([&] {
        if (Git({"rev-parse", "--symbolic-full-name", "HEAD"}) != reference) return;
        Git({"read-tree", "-i", "-m", parent, commit});
        for (const Change& change : changes) ShowInFolder(change);
    });
    return commit;
}

std::vector<Repository::Change> Repository::Compare(const Tree& before, const Tree& after) {
    std::vector<Change> changes;
    for (const TreeEntry& file : before)
        if (!Find(after, file.path)) changes.push_back({file.path, file.id, ""});
    for (const TreeEntry& file : after) {
        const TreeEntry* old = Find(before, file.path);
        if (!old || old->id != file.id) changes.push_back({file.path, old ? old->id : "", file.id});
    }
    return changes;
}

// In an index of its own, so whatever somebody does in the folder meanwhile stays out of it. Git refuses a path that
// leaves the repository or enters .git.
std::string Repository::MakeTree(const std::string& parent, const std::vector<Change>& changes) const {
    constexpr const char* index = "api-index";
    std::vector<std::string> update{"update-index", "--add"}, removal{"--force-remove", "--"};
    for (const auto& [path, before, after] : changes)
        if (after.empty()) removal.push_back(path);
        else update.insert(update.end(), {"--cacheinfo", fmt::format("100644,{},{}", after, path)});
    std::ranges::move(removal, std::back_inserter(update));
    Run({"read-tree", parent}, {}, index);
    Run(std::move(update), {}, index);
    return std::string(Trim(Run({"write-tree"}, {}, index)));
}

// Git itself would run the filters that the repository's own settings name. Nothing that somebody has changed in the
// folder is overwritten, and no link leads out of it.
void Repository::ShowInFolder(const Change& change) const {
    const fs::path file = folder / change.path, home = fs::canonical(folder);
    const fs::path place = fs::weakly_canonical(file.parent_path());
    if (std::ranges::mismatch(home, place).in1 != home.end()) return;
    const fs::file_status status = fs::symlink_status(file);
    if (fs::exists(status) && !fs::is_regular_file(status)) return;
    if ((fs::exists(status) ? Keep(ReadFile(file)) : "") != change.before) return;
    if (change.after.empty()) {
        fs::remove(file);
    } else {
        fs::create_directories(place);
        WriteFile(file, ContentOf(change.after));
    }
}

// ---- Git ----

std::string Repository::Git(std::vector<std::string> arguments, std::string input) const {
    return std::string(Trim(Run(std::move(arguments), std::move(input))));
}

// Whoever made the folder may have put settings and hooks into its repository that start programs. So git runs without
// hooks and connections, and only with commands that apply no filters.
std::string Repository::Run(std::vector<std::string> arguments, std::string input, const char* index) const {
    const std::string command = arguments.front();
    arguments.insert(arguments.begin(), {"git", "-c", "core.hooksPath=/dev/null", "-c", "core.fsmonitor=false", "-c",
                                         "user.name=Level editor", "-c", "user.email=editor@localhost"});
    const fs::path git = absolute(folder) / ".git";
    const std::vector<std::string> environment{"GIT_DIR=" + git.string(), "GIT_INDEX_FILE=" + (git / index).string(),
                                               "GIT_CONFIG_NOSYSTEM=1", "GIT_CONFIG_GLOBAL=/dev/null",
                                               "GIT_ALLOW_PROTOCOL=none"};
    Process::Result result = Process{std::move(arguments), folder, std::move(input), environment, true}.Run();
    if (result.exitCode != 0) throw DataError(fmt::format("git {} has refused", command));
    return std::move(result.output);
}

}  // namespace Backend
