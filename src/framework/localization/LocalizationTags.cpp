#include "framework/localization/LocalizationTags.h"

#include <algorithm>
#include <cctype>

#include "engine/data/Text.h"

namespace Orvalib {
namespace {

constexpr std::string_view blanks = " \t\r\n";

// The bytes of the letter, digit or underscore with which the text begins; 0 for anything else. Beyond ASCII all counts
// as a letter but the signs of Latin-1 and the blocks of punctuation and symbols: the quotes in «@e:Rose_1» end a word.
std::size_t LetterLength(std::string_view text) {
    if (text.empty()) return 0;
    const unsigned char lead = text[0];
    if (lead < 0x80) return std::isalnum(lead) || lead == '_';
    if (lead == 0xC2 || lead == 0xE2 || lead >= 0xF0 || text.starts_with("×") || text.starts_with("÷")) return 0;
    return std::min<std::size_t>(lead >= 0xE0 ? 3 : 2, text.size());
}

// The length of the letters, and of the `others` among them, with which the text begins.
std::size_t WordsLength(std::string_view text, std::string_view others = {}) {
    std::size_t length = 0;
    while (length < text.size()) {
        const std::size_t step = others.find(text[length]) != others.npos ? 1 : LetterLength(text.substr(length));
        if (step == 0) break;
        length += step;
    }
    return length;
}

std::string ApplyStyles(std::string value, std::string_view list, const StylesMap* styles, const TagLookup& lookUp) {
    while (true) {
        const std::string_view style = list.substr(0, list.find(','));
        const std::string* variant = styles ? styles->Find(style) : nullptr;
        value = lookUp(fmt::format("style_{}_{}", style, variant ? *variant : "default"), value);
        if (style.size() == list.size()) return value;
        list.remove_prefix(std::min(list.find_first_not_of(blanks, style.size() + 1), list.size()));
    }
}

}  // namespace

std::string LocalizationTagStyle(std::string_view text, const StylesMap* styles, const TagLookup& lookUp) {
    constexpr std::string_view closing = "</>";
    std::string result;
    for (std::size_t at; (at = text.find('<')) != text.npos;) {
        result += text.substr(0, at);
        text.remove_prefix(at + 1);
        const std::string_view list = text.substr(0, WordsLength(text, ", \t\r\n"));
        const std::size_t begin = list.size() + 1;
        const std::size_t end = text.find(closing, begin + 1);
        if (list.empty() || end == text.npos || text[list.size()] != '>' || text.find('\n', begin) < end) {
            result += '<';
            continue;
        }
        result += ApplyStyles(std::string(text.substr(begin, end - begin)), list, styles, lookUp);
        text.remove_prefix(end + closing.size());
    }
    return result.append(text);
}

std::string ReplaceMarkedWords(std::string_view text, std::string_view mark, std::string_view ending,
                               const TagLookup& lookUp) {
    std::string result;
    for (std::size_t at; (at = text.find(mark)) != text.npos;) {
        result += text.substr(0, at);
        text.remove_prefix(at + mark.size());
        const std::string_view word = text.substr(0, WordsLength(text));
        result += word.empty() ? std::string(mark) : lookUp(ToLower(word).append(ending), {});
        text.remove_prefix(word.size());
    }
    return result.append(text);
}

}  // namespace Orvalib
