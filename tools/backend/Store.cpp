#include "tools/backend/Store.h"

#include <fcntl.h>
#include <fmt/chrono.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <sstream>
#include <thread>

#include "engine/data/Json.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
#include "framework/GameConfig.h"

namespace fs = std::filesystem;
using namespace std::chrono;

namespace Backend {
namespace {

constexpr const char* usersFile = "users.txt";
constexpr const char* seenFile = "seen.txt";
constexpr std::uintmax_t mostFileBytes = 16 << 20;

std::string HashOf(std::string_view text) { return ToHex(Sha256(text)); }

std::string IdOf(std::string_view tokenHash) { return fmt::format("player-{}", tokenHash.substr(0, 16)); }

// Whether somebody else may do this in a folder: W_OK or X_OK.
bool MayOthers(unsigned right, const fs::path& folder) {
    struct stat facts{};
    if (stat(folder.c_str(), &facts) != 0) return false;
    return facts.st_mode & right || (facts.st_mode >> 3 & right && facts.st_gid != getegid());
}

// A link that a stranger has left would lead what is written into another file of this user.
void RefuseLinksOfOthers(const fs::path& folder) {
    struct stat facts{};
    const uid_t owner = stat(folder.c_str(), &facts) == 0 ? facts.st_uid : 0;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder))
        if (entry.is_symlink() && lstat(entry.path().c_str(), &facts) == 0 &&
            !std::ranges::count(std::array<uid_t, 3>{0, owner, geteuid()}, facts.st_uid))
            throw std::runtime_error(fmt::format("somebody else has made the link {0}: rm {0}", entry.path().string()));
}

// Whoever else may write there could plant links to the files of this user, or post to the players.
void OpenFolder(const fs::path& folder) {
    if (fs::create_directories(folder)) fs::permissions(folder, fs::perms::owner_all);
    if (MayOthers(W_OK, folder) && MayOthers(X_OK, fs::canonical(folder).parent_path()))
        throw std::runtime_error(fmt::format(
            "others may write into {0}. Name a new folder, or if this one is the backend's own: chmod go-w '{0}'",
            folder.string()));
    RefuseLinksOfOthers(folder);
    AppendToFile(folder / usersFile, "");
    fs::permissions(folder / usersFile, fs::perms::owner_read | fs::perms::owner_write);
}

}  // namespace

Store::Store(fs::path path) : folder(std::move(path)) {
    OpenFolder(folder);
    AppendToFile(folder / seenFile, "");
    std::istringstream users(Read(usersFile).value_or("")), hashes(ReadDamagedFile(folder / seenFile));
    for (std::string userId, hash; users >> userId >> hash;)
        for (const std::string& each : {userId, IdOf(hash)}) presentIds[each] = IdOf(hash);
    for (std::string hash; hashes >> hash;) seen.insert(hash);
}

bool Store::TryOccupy(const fs::path& folder, int tries) {
    OpenFolder(folder);
    const int file = open((folder / usersFile).c_str(), O_RDONLY | O_CLOEXEC);
    while (flock(file, LOCK_EX | LOCK_NB) != 0) {
        if (--tries <= 0) return false;
        std::this_thread::sleep_for(milliseconds(100));
    }
    return true;
}

bool Store::IsIn(const fs::path& folder) { return fs::exists(folder / usersFile); }

std::string Store::AddUser(std::string_view token) {
    const std::string hash = HashOf(token), userId = IdOf(hash);
    AppendToFile(folder / usersFile, fmt::format("{} {}\n", userId, hash));
    return presentIds[userId] = userId;
}

std::string Store::UserOf(std::string_view token) const { return PresentId(IdOf(HashOf(token))); }

std::string Store::PresentId(std::string_view userId) const {
    const std::string* found = presentIds.Find(userId);
    return found ? *found : "";
}

Orvalib::BundlesPackDescription Store::OfferedPack() const {
    Orvalib::BundlesPackDescription pack;
    if (const auto text = Read(std::string("bundles/") + pack.fileName)) ReadJson(pack, *text, pack.fileName);
    // The settings of a build may hold its signing key, and downloads are open to all.
    std::erase_if(pack.bundles, [](const auto& each) { return each.content.Contains(Orvalib::GameConfig::assetType); });
    return pack;
}

std::optional<std::string> Store::ReadBundle(std::string_view name) const {
    for (const Orvalib::BundleInfo& bundle : OfferedPack().bundles)
        if (bundle.name == name) return Read("bundles/" + bundle.name);
    return std::nullopt;
}

bool Store::HasName(std::string_view kind, std::string_view name) const {
    for (const fs::path& content : {folder, ProgramFolder()}) {
        const fs::path file = content / "bundles" / "names.json";
        if (!fs::exists(file)) continue;
        OrderedMap<std::string, OrderedSet<std::string>> names;
        ReadJson(names, ReadFile(file), file.string());
        if (const auto* ofKind = names.Find(kind); ofKind && ofKind->Contains(name)) return true;
    }
    return false;
}

std::optional<std::string> Store::Read(std::string_view name) const {
    if (!fs::exists(folder / name)) return {};
    return ReadFile(folder / name);
}

void Store::AppendLines(std::string_view name, std::string_view lines) const {
    const fs::path path = folder / name;
    if (fs::exists(path) && fs::file_size(path) > mostFileBytes) fs::rename(path, fs::path(path) += ".old");
    AppendToFile(path, std::string(lines) + '\n');
}

// If the computer goes off before the plain file is gone, the packed one ends with it already.
void Store::PackEarlierDay(std::string_view name) const {
    const fs::path path = folder / fmt::format("{}.jsonl", name);
    struct stat facts{};
    if (stat(path.c_str(), &facts) != 0) return;
    const auto day = floor<days>(system_clock::from_time_t(facts.st_mtime));
    if (day == floor<days>(system_clock::now())) return;
    const fs::path packed = folder / fmt::format("{}-{:%F}.jsonl.gz", name, day);
    const std::string lines = ReadFile(path), earlier = fs::exists(packed) ? GZip::Unzip(ReadFile(packed)) : "";
    if (!earlier.ends_with(lines)) WriteFile(packed, GZip::Zip(earlier + lines));
    fs::remove(path);
}

void Store::AppendOnce(std::string_view name, std::string_view lines, std::string_view fingerprint) {
    const std::string hash = HashOf(fingerprint);
    if (seen.contains(hash)) return;
    AppendToFile(folder / name, std::string(lines) + '\n');
    seen.insert(hash);
    AppendLines(seenFile, hash);
}

}  // namespace Backend
