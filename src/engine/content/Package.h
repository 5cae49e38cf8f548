#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "engine/data/OrderedMap.h"

// One file of packed content: assets by type and name. It is mapped into memory, so opening it reads next to nothing
// and the bytes of an asset are never copied; they live as long as the package.
//
// The file is a zip archive, not deflated, with one member for each asset type. A member begins with a line
// "SIZE NAME" for each asset and an empty line; then come the assets, each on a multiple of `alignment` in the file.
class Package {
public:
    using Assets = OrderedMap<std::string, std::string_view>;  // in the order in which they were packed
    static constexpr std::size_t alignment = 16;

    // Throws DataError for a file that is missing or no package.
    explicit Package(const std::filesystem::path& file);
    Package(const Package&) = delete;
    ~Package();

    // The first 128 bits of the SHA-256 of a package's file, as 32 hexadecimal digits.
    static std::string HashOf(std::string_view bytes);

    std::vector<std::string> Types() const;
    const Assets& OfType(std::string_view type) const;

    // Gives the memory back to the system. Whatever is read later comes from the file again.
    void Release() const;

    const std::filesystem::path file;

private:
    struct Member {
        std::string_view bytes;
        mutable Assets assets;  // listed at the first use
    };

    std::string_view mapped;
    OrderedMap<std::string, Member> members;
};
