#pragma once

#include <fmt/format.h>

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Orvalib::OStringUtils {

// Fills "{0}", "{1}" and so on, one index after the other: what an argument brings in is filled by the later ones.
// A placeholder without an argument stays.
std::string SubstituteAll(std::string_view text, std::span<const std::string> inserts);

template <class... Inserts>
std::string Substitute(std::string_view text, const Inserts&... inserts) {
    return SubstituteAll(text, std::vector<std::string>{fmt::to_string(inserts)...});
}

struct StringPart {
    bool isSeparator;
    std::string value;

    bool operator==(const StringPart&) const = default;
};

// The matches of a regular expression and the text between them; joined, they are the whole text again.
std::vector<StringPart> SplitKeepingSeparators(const std::string& expression, const std::string& text);

}  // namespace Orvalib::OStringUtils
