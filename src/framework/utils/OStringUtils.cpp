/*
 * Fills numbered placeholders, and cuts text at the matches of a regular expression.
 */
#include "framework/utils/OStringUtils.h"

#include <regex>

#include "engine/data/Text.h"

namespace Orvalib::OStringUtils {

std::string SubstituteAll(std::string_view text, std::span<const std::string> inserts) {
    std::string result(text);
    // Doubled braces stand for literal ones, so index 0 looks for "{0}".
    for (std::size_t i = 0; i < inserts.size(); ++i) result = ReplaceAll(result, fmt::format("{{{}}}", i), inserts[i]);
    return result;
}

std::vector<StringPart> SplitKeepingSeparators(const std::string& expression, const std::string& text) {
    const std::regex separator(expression);
    std::vector<StringPart> parts;
    auto last = text.begin();
    for (std::sregex_iterator match(text.begin(), text.end(), separator), end; match != end; ++match) {
        // Empty text between matches is left out: "a1b22" cut at "[0-9]" gives a, 1, b, 2, 2, with
        // the digits marked as separators.
        if ((*match)[0].first != last) parts.push_back({false, {last, (*match)[0].first}});
        parts.push_back({true, match->str()});
        last = (*match)[0].second;
    }
    if (last != text.end()) parts.push_back({false, {last, text.end()}});
    return parts;
}

}  // namespace Orvalib::OStringUtils
