#pragma once

#include <cstdint>
#include <string_view>

// Goes through MessagePack one value at a time. Bytes that are cut off, or no MessagePack, throw DataError.
class MessagePackCursor {
public:
    enum class Sort { Nil, Bool, Integer, Number, Text, Array, Map };
    struct Token {
        Sort sort;
        std::int64_t integer = 0;  // or the number of values that follow in an array or map
        double number = 0;
        std::string_view text = {};
    };

    explicit MessagePackCursor(std::string_view bytes) : bytes(bytes) {}

    Token Next();
    void Skip();  // a value with all that is in it

private:
    std::uint64_t TakeNumber(int size);
    std::string_view Take(std::uint64_t count);

    std::string_view bytes;  // what is left of them
};
