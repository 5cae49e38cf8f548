#pragma once

#include <string>
#include <string_view>

namespace App {

inline constexpr std::size_t longestNoticeText = 600;  // bytes; an alert does not scroll

// Makes a text from the server safe to show: one that is longer than `mostBytes` is cut, and markup that never closes
// is shown as plain text. Either leaves a warning that names `source`.
void MendServerText(std::string& text, std::size_t mostBytes, std::string_view source);

// The same for an alert, which grows with its text and must keep its button on the screen: line breaks beyond the
// first few become spaces, and a text that sets its own size is shown as plain text.
void MendNoticeText(std::string& text, std::string_view source);

// MendServerText for a text in several languages.
void MendServerTexts(auto& texts, std::size_t mostBytes, std::string_view source) {
    for (auto [language, text] : texts) MendServerText(text, mostBytes, source);
}

}  // namespace App
