#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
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

    std::size_t BytesLeft() const { return rest.size(); }

private:
    std::string_view rest;
};

// Assets may come from a server, so a reader checks every index, size and number before anything uses it.
inline void CheckAsset(bool holds, const char* problem) {
    if (!holds) throw DataError(problem);
}

// For floats and records of nothing but floats: all are finite, and too small to overflow what is made of them.
template <class... Floats>
bool AreModest(const Floats&... records) {
    const auto isModest = [](float number) { return std::abs(number) <= 100'000; };
    return (std::ranges::all_of(std::bit_cast<std::array<float, sizeof records / sizeof(float)>>(records), isModest) &&
            ...);
}

// From 0 to the last one.
template <class T>
bool IsUpTo(T value, T last) {
    return value >= T{} && value <= last;
}
