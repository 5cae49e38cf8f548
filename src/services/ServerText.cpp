#include "services/ServerText.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace App {
namespace {

bool HasOpenMarkup(std::string_view text) {
    constexpr std::string_view pairedTags[] = {"color", "size", "link", "u", "b", "i"};
    int open = 0;
    for (std::size_t at; (at = text.find('<')) != text.npos;) {
        text.remove_prefix(at + 1);
        const bool closes = text.starts_with('/');
        const std::string_view name = text.substr(closes, text.find_first_of("=><") - closes);
        if (!std::ranges::count(pairedTags, name)) continue;
        const std::size_t end = text.find_first_of("<>");
        if (end == text.npos || text[end] == '<') return true;
        open += closes ? -1 : 1;
    }
    return open > 0;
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
    std::ranges::replace(text, '<', '[');
    std::ranges::replace(text, '>', ']');
}

}  // namespace App
