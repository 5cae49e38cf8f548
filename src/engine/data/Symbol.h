#pragma once

#include <fmt/format.h>

#include <functional>
#include <string>
#include <string_view>

// A text that is kept once for the whole run, so that comparing and hashing it cost nothing: the name of an entity
// type, a chain, a storage, a trigger. Making one from a text is a look-up; any thread may do it.
class Symbol {
public:
    Symbol() = default;  // the empty text
    Symbol(std::string_view text);
    Symbol(const char* text) : Symbol(std::string_view(text)) {}
    Symbol(const std::string& text) : Symbol(std::string_view(text)) {}

    const std::string& Text() const;
    bool IsEmpty() const { return !entry; }
    // From 0, the empty text, in the order of first use: for arrays, never for files or for an order that shows.
    int Index() const { return entry ? entry->index : 0; }

    bool operator==(const Symbol&) const = default;

    std::string ToText() const { return Text(); }
    void FromText(std::string_view text) { *this = text; }

private:
    struct Entry {
        std::string text;
        int index;
    };
    const Entry* entry = nullptr;
};

template <>
struct fmt::formatter<Symbol> : fmt::formatter<std::string_view> {
    auto format(Symbol symbol, fmt::format_context& context) const {
        return fmt::formatter<std::string_view>::format(symbol.Text(), context);
    }
};

template <>
struct std::hash<Symbol> {
    std::size_t operator()(Symbol symbol) const { return symbol.Index(); }
};
