#include "engine/device/DataFolder.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>

#include "engine/core/Frame.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view marker = ".isle-of-dew";

struct OpenDataFolder {
    fs::path root;
};

fs::path& RootOrEmpty() { return Frame::Current().Room<OpenDataFolder>().root; }

}  // namespace

fs::path DataFolder::Default() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    if (data && *data) return fs::path(data) / "isle-of-dew";
    if (home && *home) return fs::path(home) / ".local/share/isle-of-dew";
    throw std::runtime_error("There is no home folder: name one for the player's data with --data");
}

void DataFolder::Open(const fs::path& folder) {
    // A limit on the size of files is then a failed write, like a full disk, and not the end of the game.
    std::signal(SIGXFSZ, SIG_IGN);
    if (fs::create_directories(folder)) fs::permissions(folder, fs::perms::owner_all);
    RootOrEmpty() = fs::canonical(folder);
    fs::create_directory(Files());
    if (fs::is_empty(Files())) AppendToFile(Files() / marker, "");
}

bool DataFolder::IsOpen() { return !RootOrEmpty().empty(); }

const fs::path& DataFolder::Root() {
    if (!IsOpen()) throw std::logic_error("No data folder is open");
    return RootOrEmpty();
}

fs::path DataFolder::Files() { return Root() / "files"; }

void DataFolder::RemoveAllFiles(std::span<const fs::path> butThese) {
    if (!fs::exists(Files() / marker))
        throw std::runtime_error(Files().string() + " was not made by the game: nothing in it is deleted");
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(Files()))
        if (!fs::is_directory(entry.symlink_status()) && entry.path() != Files() / marker &&
            std::ranges::count(butThese, entry.path()) == 0)
            files.push_back(entry);
    for (const fs::path& file : files) fs::remove(file);
}

void DataFolder::KeepAside(std::string_view name, std::string_view bytes) {
    if (!IsOpen()) return;
    std::string fileName(name.substr(0, 100));
    std::ranges::replace_if(fileName, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    // Named by what it holds: the same damage is kept once, and another never replaces it.
    const fs::path path = Root() / "unreadable" / (fileName + '-' + ToHex(Sha256(bytes)).substr(0, 12));
    Guard([&] {
        fs::create_directory(path.parent_path());
        WriteFile(path, bytes);
        LogWarning("The save \"{}\" is kept as {}", name, path.string());
    });
}
