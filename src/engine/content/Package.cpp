#include "engine/content/Package.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <openssl/sha.h>
#include <physfs.h>
#include <sys/mman.h>
#include <unistd.h>

#include <charconv>
#include <cstring>
#include <mutex>

#include "engine/core/ScopeExit.h"
#include "engine/data/TypeTable.h"

namespace {

std::string_view Map(const std::filesystem::path& file) {
    const int descriptor = open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) throw DataError(file.string() + ": " + std::strerror(errno));
    const std::size_t size = lseek(descriptor, 0, SEEK_END);
    void* address = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, descriptor, 0);
    close(descriptor);
    if (address == MAP_FAILED) throw DataError(file.string() + ": this is no package");
    return {static_cast<const char*>(address), size};
}

void Unmap(std::string_view bytes) { munmap(const_cast<char*>(bytes.data()), bytes.size()); }

// PhysicsFS can only copy a member out. Reading through this tells where in the mapping the member lies.
struct WatchedReader {
    std::string_view bytes;
    std::size_t* lastRead;
    std::size_t at = 0;

    static WatchedReader& Of(PHYSFS_Io* io) { return *static_cast<WatchedReader*>(io->opaque); }

    static PHYSFS_sint64 Read(PHYSFS_Io* io, void* to, PHYSFS_uint64 count) {
        WatchedReader& self = Of(io);
        *self.lastRead = self.at;
        count = self.bytes.copy(static_cast<char*>(to), count, self.at);
        self.at += count;
        return static_cast<PHYSFS_sint64>(count);
    }

    static int Seek(PHYSFS_Io* io, PHYSFS_uint64 to) {
        if (to > Of(io).bytes.size()) return false;
        Of(io).at = to;
        return true;
    }

    PHYSFS_Io* NewIo() const {
        return new PHYSFS_Io{
            .opaque = new WatchedReader{bytes, lastRead},
            .read = Read,
            .seek = Seek,
            .tell = [](PHYSFS_Io* io) -> PHYSFS_sint64 { return Of(io).at; },
            .length = [](PHYSFS_Io* io) -> PHYSFS_sint64 { return Of(io).bytes.size(); },
            .duplicate = [](PHYSFS_Io* io) { return Of(io).NewIo(); },
            .flush = [](PHYSFS_Io*) { return 1; },
            .destroy = [](PHYSFS_Io* io) { delete &Of(io), delete io; },
        };
    }
};

std::string_view LocateMember(const char* name, const WatchedReader& reader) {
    PHYSFS_File* member = PHYSFS_openRead(name);
    if (!member) throw DataError("a member cannot be opened");
    const ScopeExit close([&] { PHYSFS_close(member); });
    const std::size_t size = PHYSFS_fileLength(member);
    char head[16];
    const PHYSFS_sint64 count = PHYSFS_readBytes(member, head, sizeof head);
    const std::string_view bytes = reader.bytes.substr(*reader.lastRead, size);
    if (count <= 0 || bytes.size() != size || !bytes.starts_with(std::string_view(head, count)))
        throw DataError("a member is deflated or cut off");
    return bytes;
}

OrderedMap<std::string, std::string_view> LocateMembers(std::string_view archive) {
    static std::mutex searchPath;  // PhysicsFS has only one
    const std::lock_guard lock(searchPath);
    if (!PHYSFS_isInit()) PHYSFS_init(nullptr);

    std::size_t lastRead = 0;
    const WatchedReader reader{archive, &lastRead};
    PHYSFS_Io* io = reader.NewIo();
    if (!PHYSFS_mountIo(io, "package.zip", nullptr, false)) {
        io->destroy(io);
        throw DataError("this is no package");
    }
    char** names = PHYSFS_enumerateFiles("");
    const ScopeExit unmount([&] { PHYSFS_freeList(names), PHYSFS_unmount("package.zip"); });

    OrderedMap<std::string, std::string_view> members;
    for (char** name = names; name && *name; ++name) members[*name] = LocateMember(*name, reader);
    return members;
}

Package::Assets ListAssets(std::string_view member) {
    const std::size_t listEnd = member.find("\n\n");
    if (listEnd == member.npos) throw DataError("the list of assets is cut off");
    Package::Assets assets;
    std::size_t at = listEnd + 2;
    for (std::string_view list = member.substr(0, listEnd + 1); !list.empty();) {
        const std::string_view line = list.substr(0, list.find('\n'));
        list.remove_prefix(line.size() + 1);
        std::size_t size = 0;
        std::from_chars(line.data(), line.data() + line.size(), size);
        at += -reinterpret_cast<std::uintptr_t>(member.data() + at) % Package::alignment;
        if (at > member.size() || size > member.size() - at) throw DataError("an asset is cut off");
        assets[line.substr(line.find(' ') + 1)] = member.substr(at, size);
        at += size;
    }
    return assets;
}

}  // namespace

Package::Package(const std::filesystem::path& file) : file(file), mapped(Map(file)) {
    try {
        for (const auto [type, bytes] : LocateMembers(mapped)) members[type].bytes = bytes;
    } catch (const DataError& error) {
        Unmap(mapped);
        throw DataError(file.string() + ": " + error.what());
    }
}

Package::~Package() { Unmap(mapped); }

std::string Package::HashOf(std::string_view bytes) {
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest);
    return fmt::format("{:02x}", fmt::join(digest, digest + 16, ""));
}

std::vector<std::string> Package::Types() const {
    std::vector<std::string> types;
    for (const auto [type, member] : members) types.push_back(type);
    return types;
}

const Package::Assets& Package::OfType(std::string_view type) const {
    static const Assets none;
    const Member* member = members.Find(type);
    if (!member) return none;
    try {
        if (member->assets.IsEmpty()) member->assets = ListAssets(member->bytes);
    } catch (const DataError& error) {
        throw DataError(fmt::format("{}, {}: {}", file.string(), type, error.what()));
    }
    return member->assets;
}

void Package::Release() const { madvise(const_cast<char*>(mapped.data()), mapped.size(), MADV_DONTNEED); }
