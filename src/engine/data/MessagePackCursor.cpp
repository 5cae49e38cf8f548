#include "engine/data/MessagePackCursor.h"

#include <bit>

#include "engine/data/TypeTable.h"

using enum MessagePackCursor::Sort;

void MessagePackCursor::Skip() {
    for (std::int64_t left = 1; left > 0; --left)
        if (const Token token = Next(); token.sort == Array || token.sort == Map) left += token.integer;
}

MessagePackCursor::Token MessagePackCursor::Next() {
    const int head = static_cast<std::uint8_t>(Take(1)[0]);
    if (head < 0x80) return {Integer, head};
    if (head < 0x90) return {Map, 2 * (head & 0x0f)};
    if (head < 0xa0) return {Array, head & 0x0f};
    if (head < 0xc0) return {Text, 0, 0, Take(head & 0x1f)};
    if (head >= 0xe0) return {Integer, head - 0x100};

    switch (head) {
    case 0xc0: return {Nil};
    case 0xc2:
    case 0xc3: return {Bool, head == 0xc3};
    case 0xc4:
    case 0xc5:
    case 0xc6: return {Text, 0, 0, Take(TakeNumber(1 << (head - 0xc4)))};
    case 0xca: return {Number, 0, std::bit_cast<float>(static_cast<std::uint32_t>(TakeNumber(4)))};
    case 0xcb: return {Number, 0, std::bit_cast<double>(TakeNumber(8))};
    case 0xcc:
    case 0xcd:
    case 0xce: return {Integer, static_cast<std::int64_t>(TakeNumber(1 << (head - 0xcc)))};
    case 0xcf: {
        const std::uint64_t number = TakeNumber(8);
        if (number >> 63) throw DataError("the number is out of range");
        return {Integer, static_cast<std::int64_t>(number)};
    }
    case 0xd0: return {Integer, static_cast<std::int8_t>(TakeNumber(1))};
    case 0xd1: return {Integer, static_cast<std::int16_t>(TakeNumber(2))};
    case 0xd2: return {Integer, static_cast<std::int32_t>(TakeNumber(4))};
    case 0xd3: return {Integer, static_cast<std::int64_t>(TakeNumber(8))};
    case 0xd9:
    case 0xda:
    case 0xdb: return {Text, 0, 0, Take(TakeNumber(1 << (head - 0xd9)))};
    case 0xdc:
    case 0xdd: return {Array, static_cast<std::int64_t>(TakeNumber(2 << (head - 0xdc)))};
    case 0xde:
    case 0xdf: return {Map, 2 * static_cast<std::int64_t>(TakeNumber(2 << (head - 0xde)))};
    default: throw DataError("this is no table");
    }
}

std::uint64_t MessagePackCursor::TakeNumber(int size) {
    std::uint64_t number = 0;
    for (const char byte : Take(size)) number = number << 8 | static_cast<std::uint8_t>(byte);
    return number;
}

std::string_view MessagePackCursor::Take(std::uint64_t count) {
    if (count > bytes.size()) throw DataError("the data is cut off");
    const std::string_view taken = bytes.substr(0, count);
    bytes.remove_prefix(count);
    return taken;
}
