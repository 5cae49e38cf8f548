#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "framework/persistence/PKey.h"

namespace Orvalib {

struct SaveFileMeta {
    std::string format;
    std::uint32_t version = 0;

    FIELDS(SaveFileMeta, format, version)
};

// The base of data that names its own format and version.
class BaseData {
public:
    virtual ~BaseData() = default;

    virtual std::string FormatType() const = 0;
    virtual std::uint32_t FormatVersion() const = 0;
    SaveFileMeta GetMetaData() const { return {FormatType(), FormatVersion()}; }
};

// A copy of save slots as the preferences store holds them. Its file is the gzip stream of its JSON text.
struct PersistenceArchive {
    struct Slot {
        PKey key;
        std::string text;
        FIELDS(Slot, key, text)
    };
    struct ArchiveInfo {
        std::string version;
        std::int64_t time = 0;  // on the player's wall clock, in milliseconds since 1970
        std::string description;
        FIELDS(ArchiveInfo, Named("Version", version), Named("Time", time), Named("Description", description))
    };

    std::vector<PKey::Type> Types() const;  // those it holds

    std::vector<Slot> map;
    ArchiveInfo info;

    FIELDS(PersistenceArchive, map, info)
};

// For developers: keeps the player's progress in archive files, and puts one back at the next start. What goes wrong
// is logged and never thrown.
namespace PersistenceIOManager {

using Path = std::filesystem::path;

Path PersistenceArchivesDirectoryPath();
Path AutoloadPath();

// Archives all slots of the type Game in a file that is named by the time.
Path CreatePersistenceArchive();
std::vector<Path> GetAvailablePersistenceArchives();

// The mark that says which archive the next start restores.
std::optional<Path> TryGetAutoloadPersistenceArchivePath();
void SetAutoloadPersistenceArchive(const Path& path);
void DisableAutoloadPersistenceArchive();
// Before any slot is loaded. A mark is used once, whatever comes of it.
void LoadAutoPersistenceArchive();

// The steps of these: every slot of any run; some of them to a file; a file; some of its slots in place of the present.
PersistenceArchive PreparePersistence();
bool ArchivePersistence(PersistenceArchive archive, std::span<const PKey::Type> types, const Path& path);
std::optional<PersistenceArchive> TryParsePersistence(const Path& path);
void LoadPersistence(const PersistenceArchive& archive, std::span<const PKey::Type> types);

std::optional<std::string> TryReadFromFile(const Path& path);
bool TryWriteToFile(const Path& path, std::string_view bytes);

}  // namespace PersistenceIOManager
}  // namespace Orvalib
