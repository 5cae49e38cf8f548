#include "tools/backend/Store.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>

#include <sstream>
#include <thread>

#include "engine/data/Json.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
#include "framework/GameConfig.h"

namespace fs = std::filesystem;

namespace Backend {
namespace {

constexpr const char* usersFile = "users.txt";
constexpr const char* seenFile = "seen.txt";
constexpr std::uintmax_t mostFileBytes = 16 << 20;

std::string HashOf(std::string_view text) { return ToHex(Sha256(text)); }

}  // namespace

Store::Store(fs::path path) : folder(std::move(path)) {
    fs::create_directories(folder);
    AppendToFile(folder / usersFile, "");
    std::istringstream users(Read(usersFile).value_or("")), hashes(Read(seenFile).value_or(""));
    for (std::string userId, hash; users >> userId >> hash;) usersByTokenHash[hash] = userId;
    for (std::string hash; hashes >> hash;) seen.insert(hash);
}

// One that was told to end may still answer its last request.
void Store::Occupy(const fs::path& folder) {
    fs::create_directories(folder);
    const int file = open((folder / usersFile).c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0644);
    for (int tries = 0; flock(file, LOCK_EX | LOCK_NB) != 0; ++tries) {
        if (tries == 20) throw std::runtime_error("another backend runs in " + folder.string());
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}

bool Store::IsIn(const fs::path& folder) { return fs::exists(folder / usersFile); }

std::string Store::AddUser(std::string_view token) {
    const std::string userId = fmt::format("player-{}", usersByTokenHash.Count() + 1);
    AppendToFile(folder / usersFile, fmt::format("{} {}\n", userId, HashOf(token)));
    return usersByTokenHash[HashOf(token)] = userId;
}

std::string Store::UserOf(std::string_view token) const {
    const std::string* userId = usersByTokenHash.Find(HashOf(token));
    return userId ? *userId : "";
}

bool Store::HasUser(std::string_view userId) const {
    for (const auto [hash, each] : usersByTokenHash)
        if (each == userId) return true;
    return false;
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

void Store::AppendOnce(std::string_view name, std::string_view lines, std::string_view fingerprint) {
    const std::string hash = HashOf(fingerprint);
    if (seen.contains(hash)) return;
    AppendLines(name, lines);
    seen.insert(hash);
    AppendLines(seenFile, hash);
}

}  // namespace Backend
