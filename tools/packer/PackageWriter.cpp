#include "tools/packer/PackageWriter.h"

#include <fmt/format.h>
#include <libdeflate.h>

#include "engine/content/Package.h"

namespace Pack {
namespace {

constexpr std::size_t localHeaderSize = 30;

void Put(std::string& bytes, std::size_t number, int size) {
    for (; size > 0; --size, number >>= 8) bytes += static_cast<char>(number);
}

// What a zip archive says twice of each member: before it, and in the directory at the end.
std::string Describe(std::string_view name, std::string_view member) {
    std::string facts;
    Put(facts, 10, 2);        // the version needed
    Put(facts, 0, 4);         // no flags, stored
    Put(facts, 33 << 16, 4);  // 1 January 1980
    Put(facts, libdeflate_crc32(0, member.data(), member.size()), 4);
    Put(facts, member.size(), 4);
    Put(facts, member.size(), 4);
    Put(facts, name.size(), 2);
    Put(facts, 0, 2);  // no extra fields
    return facts;
}

void AppendAssets(std::string& file, const OrderedMap<std::string, std::string>& assets) {
    for (const auto [name, bytes] : assets) file += fmt::format("{} {}\n", bytes.size(), name);
    file += '\n';
    for (const auto [name, bytes] : assets) file.append(-file.size() % Package::alignment, '\0').append(bytes);
}

std::size_t RoughSize(const PackageAssets& assets) {
    std::size_t size = 4096;
    for (const auto [type, ofType] : assets)
        for (const auto [name, bytes] : ofType) size += name.size() + bytes.size() + 2 * Package::alignment;
    return size;
}

}  // namespace

std::string WritePackage(const PackageAssets& assets) {
    std::string file, directory;
    file.reserve(RoughSize(assets));
    for (const auto [type, ofType] : assets) {
        const std::size_t header = file.size();
        file.append(localHeaderSize, '\0').append(type);
        const std::size_t start = file.size();
        AppendAssets(file, ofType);
        const std::string facts = Describe(type, std::string_view(file).substr(start));
        file.replace(header, localHeaderSize, "PK\3\4" + facts);

        directory += "PK\1\2";
        Put(directory, 10, 2);  // the version that made it
        directory += facts;
        Put(directory, 0, 10);  // no comment, disk or attributes
        Put(directory, header, 4);
        directory += type;
    }
    const std::size_t directoryStart = file.size();
    file += directory + "PK\5\6";
    Put(file, 0, 4);  // one disk
    Put(file, assets.Count(), 2);
    Put(file, assets.Count(), 2);
    Put(file, directory.size(), 4);
    Put(file, directoryStart, 4);
    Put(file, 0, 2);  // no comment
    return file;
}

}  // namespace Pack
