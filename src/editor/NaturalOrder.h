#pragma once

#include <algorithm>
#include <string>

#include "engine/data/Text.h"

namespace Editor {

// Sorts names as a person would: "_" before digits before letters, and letter case only where all else is equal.
inline std::string InvariantKey(std::string_view name) {
    std::string key = ReplaceAll(ToLower(name), "_", "\x01") + '\0';
    for (const char letter : name) key += letter >= 'A' && letter <= 'Z' ? '1' : '0';
    return key;
}

// The same with every run of digits padded to four, so that level_9 comes before level_10.
inline std::string NaturalKey(std::string_view name) {
    std::string padded;
    while (!name.empty()) {
        const std::size_t digits = std::min(name.find_first_not_of("0123456789"), name.size());
        if (digits > 0 && digits < 4) padded.append(4 - digits, '0');
        padded += name.substr(0, digits + 1);
        name.remove_prefix(std::min(digits + 1, name.size()));
    }
    return InvariantKey(padded);
}

}  // namespace Editor
