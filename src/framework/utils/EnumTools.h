#pragma once

#include <algorithm>

#include "engine/data/Text.h"
#include "engine/data/Types.h"

// For enumerations that were declared with ENUM.
namespace Orvalib::EnumTools {

// The smallest first.
template <class T>
std::vector<T> GetValues() {
    std::vector<T> values;
    for (const auto& [name, number] : NamesOf<T>()) values.push_back(static_cast<T>(number));
    std::ranges::sort(values);
    return values;
}

// The member of exactly this name.
template <class T>
std::optional<T> Named(std::string_view text) {
    for (const auto& [name, number] : NamesOf<T>())
        if (name == text) return static_cast<T>(number);
    return std::nullopt;
}

// Whatever its letter case; throws DataError for a text that names no member.
template <class T>
T ParseEnum(std::string_view text) {
    for (const auto& [name, number] : NamesOf<T>())
        if (EqualsIgnoringCase(name, Trim(text))) return static_cast<T>(number);
    throw DataError("'" + std::string(text) + "' is not one of the names");
}

// The number of a value that has no name.
template <class T>
std::string NameOf(T value) {
    return WriteText(typeOf<T>, &value);
}

}  // namespace Orvalib::EnumTools
