#include "tools/backend/Repository.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/data/Text.h"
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

// What a folder is a link to, also when that is missing. To rename files, one has to stay on their disk.
fs::path TargetOf(fs::path folder) {
    for (int links = 0; links < 40 && fs::is_symlink(folder); ++links)
        folder = folder.parent_path() / fs::read_symlink(folder);
    return folder;
}

}  // namespace

const TreeEntry* Find(const Tree& files, const std::string& path) {
    const auto found = std::ranges::find(files, path, &TreeEntry::path);
    return found == files.end() ? nullptr : &*found;
}

void Repository::Init() const {
    // An older one lies inside the folder of its files. Either step may be the last before a power cut.
    const fs::path place = TargetOf(folder);
    fs::path old = fs::path(place) += ".old";
    for (int number = 2; exists(old) && (exists(place) || !exists(old / ".git")); ++number)
        old = fmt::format("{}.old{}", place.string(), number);
    if (exists(place / "HEAD") && exists(place / ".git")) {
        // An older backend has worked in this one meanwhile, with a repository of its own.
        fs::create_directories(old);
        fs::rename(place / ".git", old / "repository");
    } else if (exists(place / ".git")) {
        fs::rename(place, old);
    }
    if (exists(old / ".git")) fs::rename(old / ".git", place);
    fs::create_directories(place);
    RemoveLocks();
    Git({"init", "-q", "--bare", "--template="});
    Git({"symbolic-ref", "HEAD", "refs/heads/main"});  // what a clone begins with
    if (Git({"for-each-ref"}).empty())
        Git({"update-ref", "refs/heads/main", KeepCommit({Git({"mktree"})}, "The beginning")});
}

// The locks of commands that a power cut has ended would stop all later ones.
void Repository::RemoveLocks() const {
    for (fs::recursive_directory_iterator file(folder), end; file != end; ++file)
        if (file->path().filename() == "objects") file.disable_recursion_pending();
        else if (file->path().extension() == ".lock") fs::remove(file->path());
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

Tree Repository::FilesOf(const std::string& commit) const { return ReadTree(Run({"ls-tree", "-z", commit})); }
std::string Repository::ContentOf(const std::string& id) const { return Run({"cat-file", "blob", id}); }

std::string Repository::LastChangeOf(const std::string& path, const std::string& commit) const {
    return Git({"rev-list", "-1", commit, "--", ":(literal)" + path});
}

bool Repository::HasHad(const TreeEntry& file, const std::string& commit) const {
    const std::string had = Git({"rev-list", "--objects", commit, "--", ":(literal)" + file.path});
    return had.find(file.id) != had.npos;
}

// ---- Writing ----

// A tree can have names that nobody can check out, such as ".git" in any spelling, so git is asked as for an index.
void Repository::CheckName(const std::string& name) const try {
    const auto isWrong = [](unsigned char letter) { return letter < ' ' || letter == '/'; };
    if (std::ranges::any_of(name, isWrong)) throw DataError(name);
    Git({"update-index", "--add", "--cacheinfo", fmt::format("100644,{:1>40},{}", "", name)});
    fs::remove(folder / "index");
} catch (const DataError&) {
    throw DataError(fmt::format("no file can have the name '{}'", name));
}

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

std::string Repository::Commit(const std::string& branch, const std::string& parent, const std::string& message,
                               const Tree& files) const {
    std::string listing;
    for (const auto& [id, name, type, path, mode] : files)
        listing += fmt::format("{} {} {}\t{}", mode, type, id, path) + '\0';
    const std::string commit = KeepCommit({Git({"mktree", "-z"}, listing), "-p", parent}, message);
    Git({"update-ref", "refs/heads/" + branch, commit, parent});
    return commit;
}

// It bears the name that git has for whoever uses this computer.
std::string Repository::KeepCommit(std::vector<std::string> treeAndParent, const std::string& message) const {
    const auto own = [this](const std::string& setting, const char* otherwise) {
        return fmt::format("{}={}", setting, Git({"config", "--get", "--default", otherwise, setting}));
    };
    treeAndParent.insert(treeAndParent.begin(), "commit-tree");
    const std::string id = Run(std::move(treeAndParent), message,
                               {own("user.name", "Level editor"), own("user.email", "editor@localhost")});
    return std::string(Trim(id));
}

// ---- Git ----

std::string Repository::Git(std::vector<std::string> arguments, std::string input) const {
    return std::string(Trim(Run(std::move(arguments), std::move(input))));
}

// Whoever made the folder may have put settings and hooks into its repository that start programs. So git runs without
// hooks and connections, and only with commands that apply no filters. What it has stored is safe from a power cut
// before a branch leads to it.
std::string Repository::Run(std::vector<std::string> arguments, std::string input,
                            const std::vector<std::string>& settings) const {
    const std::string command = arguments.front();
    std::vector<std::string> words{"git",
                                   "-c",
                                   "core.hooksPath=/dev/null",
                                   "-c",
                                   "core.fsmonitor=false",
                                   "-c",
                                   "core.fsync=committed",
                                   "-c",
                                   "core.protectNTFS=true",
                                   "-c",
                                   "core.protectHFS=true"};
    for (const std::string& setting : settings) words.insert(words.end(), {"-c", setting});
    std::ranges::move(arguments, std::back_inserter(words));
    const std::vector<std::string> environment{"GIT_DIR=" + absolute(folder).string(), "GIT_ALLOW_PROTOCOL=none"};
    Process::Result result = Process{std::move(words), folder, std::move(input), environment, true}.Run();
    if (result.exitCode != 0) throw DataError(fmt::format("git {} has refused", command));
    return std::move(result.output);
}

}  // namespace Backend
