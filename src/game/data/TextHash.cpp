#include "game/data/TextHash.h"

#include <algorithm>
#include <bit>
#include <cstdint>

namespace Game {

// Over the UTF-16 form of the name: one sum takes the units at even places, the other those at odd ones.
int TextHash(std::string_view name) {
    std::uint32_t sums[] = {5381, 5381};
    int place = 0;
    const auto add = [&](std::uint32_t unit) {
        sums[place] = sums[place] * 33 ^ unit;
        place = 1 - place;
    };
    while (!name.empty() && name.front() != 0) {
        const auto head = static_cast<std::uint8_t>(name.front());
        const int ones = std::countl_one(head);
        const std::size_t length = std::clamp<std::size_t>(ones, 1, name.size());
        std::uint32_t code = head & 0x7f >> ones;
        for (const char next : name.substr(1, length - 1)) code = code << 6 | (next & 0x3f);
        name.remove_prefix(length);
        if (code > 0xffff) add(0xd7c0 + (code >> 10));
        add(code > 0xffff ? 0xdc00 | (code & 0x3ff) : code);
    }
    return static_cast<int>(sums[0] + sums[1] * 1566083941u);
}

}  // namespace Game
