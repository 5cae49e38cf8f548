/*
 * Splits a marked-up text into plain characters and one manner for each. Read walks through the
 * bytes and offers every closed pair of angle brackets to ReadTag, which passes it on to Open or
 * Close. These change the current manner, which Add copies to the characters that follow. A tag
 * they refuse stays in the text as ordinary characters.
 */
#include "engine/render/text/RichText.h"

#include <bit>
#include <charconv>
#include <utility>

#include "engine/data/Text.h"

namespace {

// Takes at least one byte from a text that must not be empty, so Read comes to an end. The bytes
// E2 80 94 announce two followers: 2 from the first, then 0x80, then 0x2014, the long dash.
char32_t TakeCharacter(std::string_view& text) {
    const unsigned char first = text.front();
    text.remove_prefix(1);
    if (first < 0x80) return first;
    const int following = std::countl_one(first) - 1;
    if (following < 1 || following > 3) return '?';
    char32_t character = first & 0x3F >> following;
    for (int i = 0; i < following; ++i) {
        // The byte that breaks the sequence stays in the text and is read as a character of its
        // own.
        if (text.empty() || (text.front() & 0xC0) != 0x80) return '?';
        character = character << 6 | (text.front() & 0x3F);
        text.remove_prefix(1);
    }
    return character;
}

std::optional<Color> ReadColor(std::string_view text) {
    static constexpr std::pair<std::string_view, std::string_view> names[] = {
        {"white", "#FFFFFF"}, {"black", "#000000"},  {"red", "#E0384A"},    {"green", "#3F9A32"}, {"blue", "#2A60CC"},
        {"cyan", "#1CB8CC"},  {"yellow", "#FFD24A"}, {"orange", "#F09428"}, {"purple", "#7A52CB"}};
    for (const auto& [name, hex] : names)
        if (name == text) text = hex;
    const bool isHex = (text.size() == 7 || text.size() == 9) && text.front() == '#' &&
                       text.find_first_not_of("0123456789abcdefABCDEF", 1) == text.npos;
    if (!isHex) return {};
    Color color;
    color.FromText(text);
    return color;
}

// "40", "+4", "-4" or "80%".
std::optional<float> ReadScale(std::string_view text, float size) {
    const bool relative = text.starts_with('+') || text.starts_with('-');
    // from_chars accepts a minus but no plus.
    if (text.starts_with('+')) text.remove_prefix(1);
    float number = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc()) return {};
    // At a text size of 20, "40" gives 2, "+4" gives 1.2, "-4" gives 0.8 and "80%" gives 0.8.
    const float scale = text.ends_with('%') ? number / 100 : number / size + relative;
    // Also refuses the "nan" and "inf" that from_chars can read, and what a size of zero leads to.
    return scale > 0 && scale < 100 ? std::optional(scale) : std::nullopt;
}

Sprite FindSprite(std::string_view name) {
    if (Sprite::Exists(name)) return Symbol(name);
    return Symbol("ui-icon-" + ToLower(name));
}

template <class T>
void Restore(T& value, std::vector<T>& before) {
    // A closing tag without an open one changes nothing.
    if (before.empty()) return;
    value = before.back();
    before.pop_back();
}

}  // namespace

void RichText::Read(std::string_view text, bool withTags, float textSize) {
    characters.clear();
    manners.clear();
    links.clear();
    colorsBefore.clear();
    scalesBefore.clear();
    manner = {};
    size = textSize;
    while (!text.empty()) {
        const std::size_t tagEnd = withTags && text.front() == '<' ? text.find('>') : text.npos;
        // After a refused tag just the "<" is taken, so a real tag further on is still found.
        // Dropping "\r" turns a Windows line end into one break.
        if (tagEnd != text.npos && ReadTag(text.substr(1, tagEnd - 1))) text.remove_prefix(tagEnd + 1);
        else if (const char32_t character = TakeCharacter(text); character != '\r') Add(character);
    }
}

void RichText::Add(char32_t character) {
    characters += character == '\t' ? ' ' : character;
    manners.push_back(manner);
}

bool RichText::ReadTag(std::string_view tag) {
    if (tag.starts_with('/')) return Close(tag.substr(1));
    const std::size_t sign = tag.find('=');
    std::string_view value = sign == tag.npos ? "" : tag.substr(sign + 1);
    // Without a closing quote, find gives npos and the rest of the value is taken.
    if (value.starts_with('"')) value = value.substr(1, value.find('"', 1) - 1);
    return Open(tag.substr(0, sign), value);
}

bool RichText::Open(std::string_view name, std::string_view value) {
    if (name == "color") {
        const std::optional<Color> color = ReadColor(value);
        if (color) colorsBefore.push_back(std::exchange(manner.color, color));
        return color.has_value();
    }
    if (name == "size") {
        const std::optional<float> scale = ReadScale(value, size);
        if (scale) scalesBefore.push_back(std::exchange(manner.scale, *scale));
        return scale.has_value();
    }
    if (name == "link") {
        manner.link = static_cast<int>(links.size());
        links.emplace_back(value);
    } else if (name == "sprite name" || name == "sprite") {
        // The picture needs a character to stand on. This one is no blank to the line breaking, so
        // the picture counts towards the width of its line. The sprite goes to this character
        // alone, not to the current manner.
        Add(U'\u00A0');
        manners.back().sprite = FindSprite(value);
    } else if (name == "u") {
        manner.underlined = true;
    } else if (name == "br") {
        Add('\n');
    } else {
        // Tags for bold and italics are swallowed without effect.
        return name == "b" || name == "i";
    }
    return true;
}

bool RichText::Close(std::string_view name) {
    if (name == "color") Restore(manner.color, colorsBefore);
    else if (name == "size") Restore(manner.scale, scalesBefore);
    else if (name == "link") manner.link = -1;
    else if (name == "u") manner.underlined = false;
    else return name == "b" || name == "i";
    return true;
}
