#include "services/ServerText.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Text.h"

namespace App {
namespace {

constexpr int mostNoticeLineBreaks = 8;

void MakePlain(std::string& text) {
    std::ranges::replace(text, '<', '[');
    std::ranges::replace(text, '>', ']');
}

bool HasOpenMarkup(std::string_view text) {
    constexpr std::string_view pairedTags[] = {"color", "size", "link", "u", "b", "i"};
    int open[std::size(pairedTags)] = {};
    for (std::size_t at; (at = text.find('<')) != text.npos;) {
        text.remove_prefix(at + 1);
        const bool closes = text.starts_with('/');
        const std::string_view name = text.substr(closes, text.find_first_of("=><") - closes);
        const auto* tag = std::ranges::find(pairedTags, name);
        if (tag == std::end(pairedTags)) continue;
        const std::size_t end = text.find_first_of("<>");
        if (end == text.npos || text[end] == '<') return true;
        int& depth = open[tag - pairedTags];
        depth = closes ? std::max(depth - 1, 0) : depth + 1;
    }
    return std::ranges::max(open) > 0;
}

}  // namespace

void MendServerText(std::string& text, std::size_t mostBytes, std::string_view source) {
    if (text.size() > mostBytes) {
        LogWarning("A text of {:.100} has {} bytes and is cut", source, text.size());
        while (mostBytes > 0 && (text[mostBytes] & 0xC0) == 0x80) --mostBytes;  // not inside a letter
        text.resize(mostBytes);
        text += "…";
    }
    if (!HasOpenMarkup(text)) return;
    LogWarning("A text of {:.100} has markup that never closes", source);
    MakePlain(text);
}

void MendNoticeText(std::string& text, std::string_view source) {
    MendServerText(text, longestNoticeText, source);
    text = ReplaceAll(text, "<br>", "\n");
    if (text.find("<size") != text.npos || text.find("<br") != text.npos) {
        LogWarning("A text of {:.100} has markup that an alert has no room for", source);
        MakePlain(text);
    }
    int lineBreaks = 0;
    for (char& letter : text)
        if (letter == '\n' && ++lineBreaks > mostNoticeLineBreaks) letter = ' ';
    if (lineBreaks > mostNoticeLineBreaks) LogWarning("A text of {:.100} has too many lines", source);
}

}  // namespace App
