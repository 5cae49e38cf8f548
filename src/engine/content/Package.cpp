/*
 * Maps a zip archive into memory and hands out views into it without copying. The constructor
 * locates the members, one for each asset type; the list of assets inside a member is read when
 * its type is first asked for. All views end with the package, whose destructor removes the
 * mapping.
 */
#include "engine/content/Package.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <openssl/sha.h>
#include <sys/mman.h>
#include <unistd.h>

#include <charconv>
#include <cstring>
#include <ranges>

#include "engine/data/TypeTable.h"

namespace {

std::string_view Map(const std::filesystem::path& file) {
    const int descriptor = open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) throw DataError(file.string() + ": " + std::strerror(errno));
    const std::size_t size = lseek(descriptor, 0, SEEK_END);
    void* address = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, descriptor, 0);
    // The mapping stays when the descriptor is closed.
    close(descriptor);
    // mmap refuses a length of 0, so an empty file ends here too.
    if (address == MAP_FAILED) throw DataError(file.string() + ": this is no package");
    return {static_cast<const char*>(address), size};
}

void Unmap(std::string_view bytes) { munmap(const_cast<char*>(bytes.data()), bytes.size()); }

std::string_view Take(std::string_view archive, std::size_t at, std::size_t size) {
    // The first test keeps the subtraction from going below zero; adding `at` and `size` instead
    // could overflow.
    if (at > archive.size() || size > archive.size() - at) throw DataError("a member is cut off");
    return archive.substr(at, size);
}

// Reads a little-endian number by taking the last byte first: the bytes 2C 01 give 1 * 256 + 44 =
// 300. Without the cast, a byte from 80 up could count as negative.
std::size_t Number(std::string_view archive, std::size_t at, std::size_t size) {
    std::size_t number = 0;
    for (const char byte : Take(archive, at, size) | std::views::reverse)
        number = number << 8 | static_cast<unsigned char>(byte);
    return number;
}

// Goes through the directory at the end of a zip archive. The numbers are the places that the format gives its fields.
OrderedMap<std::string, std::string_view> LocateMembers(std::string_view archive) {
    constexpr std::size_t headerSize = 30, entrySize = 46, endSize = 22;
    if (archive.size() < endSize) throw DataError("this is no package");
    // The end record is looked for only in the last 22 bytes, which leaves no room for an archive
    // comment.
    const std::size_t end = archive.size() - endSize;
    if (!archive.substr(end).starts_with("PK\5\6")) throw DataError("this is no package");

    OrderedMap<std::string, std::string_view> members;
    std::size_t entry = Number(archive, end + 16, 4);
    for (std::size_t left = Number(archive, end + 10, 2); left > 0; --left) {
        const std::size_t method = Number(archive, entry + 10, 2), size = Number(archive, entry + 24, 4);
        const std::size_t nameSize = Number(archive, entry + 28, 2), header = Number(archive, entry + 42, 4);
        // Views point straight into the archive, so members must be stored as they are. That also
        // makes the unpacked size read above the size in the file.
        if (method != 0) throw DataError("a member is deflated");
        // The header before the data has name and extra lengths of its own, which may differ from
        // those in the directory. A header at 0 with a name of 6 and 4 extra bytes puts the data
        // at 30 + 6 + 4 = 40.
        const std::size_t start =
            header + headerSize + Number(archive, header + 26, 2) + Number(archive, header + 28, 2);
        members[Take(archive, entry + entrySize, nameSize)] = Take(archive, start, size);
        entry += entrySize + nameSize + Number(archive, entry + 30, 2) + Number(archive, entry + 32, 2);
    }
    return members;
}

// A member begins with lines of a size, a space and a name, then an empty line, then the assets in
// the same order, each moved up to the next aligned address.
Package::Assets ListAssets(std::string_view member) {
    const std::size_t listEnd = member.find("\n\n");
    if (listEnd == member.npos) throw DataError("the list of assets is cut off");
    Package::Assets assets;
    std::size_t at = listEnd + 2;
    // Keeps the newline of the last line, so that each step can remove a line and its newline.
    for (std::string_view list = member.substr(0, listEnd + 1); !list.empty();) {
        const std::string_view line = list.substr(0, list.find('\n'));
        list.remove_prefix(line.size() + 1);
        std::size_t size = 0;
        std::from_chars(line.data(), line.data() + line.size(), size);
        // Skips the padding: with an alignment of 16, an address of 100 gives -100 % 16 = 12 and
        // moves on to 112. It may step past the end, which the next line tests first.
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
        // The destructor does not run when the constructor throws, so the mapping is removed here.
        Unmap(mapped);
        throw DataError(file.string() + ": " + error.what());
    }
}

Package::~Package() { Unmap(mapped); }

std::string Package::HashOf(std::string_view bytes) {
    unsigned char digest[SHA256_DIGEST_LENGTH];
    // Only the first 16 of the 32 bytes are used, which makes 32 hex digits.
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
        // An empty list means not yet read. When reading throws, it stays empty, and the next call
        // tries again.
        if (member->assets.IsEmpty()) member->assets = ListAssets(member->bytes);
    } catch (const DataError& error) {
        throw DataError(fmt::format("{}, {}: {}", file.string(), type, error.what()));
    }
    return member->assets;
}

// The addresses stay mapped, so views remain valid; the next access loads the pages from the file.
void Package::Release() const { madvise(const_cast<char*>(mapped.data()), mapped.size(), MADV_DONTNEED); }
