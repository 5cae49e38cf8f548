#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <type_traits>

#include "engine/data/TypeTable.h"

// Pictures, glyphs and models are packed as arrays of plain records, one after the other, and used where they lie.
// Each array begins with its length in bytes, on a multiple of 8.

template <class Range>
void AppendBlock(std::string& bytes, const Range& records) {
    const auto block = std::as_bytes(std::span(records));
    const std::uint64_t size = block.size();
    bytes.append(reinterpret_cast<const char*>(&size), sizeof size);
    bytes.append(reinterpret_cast<const char*>(block.data()), size);
    bytes.append(-size % 8, '\0');
}

class BlockReader {
public:
    explicit BlockReader(std::string_view bytes) : rest(bytes) {}

    template <class T>
    std::span<const T> Next() {
        static_assert(std::is_trivially_copyable_v<T>);
        std::uint64_t size = 0;
        if (rest.size() >= sizeof size) std::memcpy(&size, rest.data(), sizeof size);
        if (rest.size() < sizeof size || size > rest.size() - sizeof size) throw DataError("an asset is cut short");
        const std::span block(reinterpret_cast<const T*>(rest.data() + sizeof size), size / sizeof(T));
        rest.remove_prefix(std::min<std::size_t>(rest.size(), sizeof size + size + -size % 8));
        return block;
    }

    template <class T>
    const T& One() {
        const std::span<const T> block = Next<T>();
        if (block.size() != 1) throw DataError("an asset is of another version");
        return block.front();
    }

private:
    std::string_view rest;
};
