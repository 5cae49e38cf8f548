#include "framework/localization/LocalizationManager.h"

#include <charconv>

#include "engine/core/ScopeExit.h"

namespace Orvalib {
namespace {

constexpr int mostTagDepth = 8;  // a text whose tags lead back to itself must end somewhere

// A place without an argument stays as it is.
std::string Substitute(std::string_view text, std::span<const std::string> insert) {
    std::string result;
    for (std::size_t at; (at = text.find('{')) != text.npos;) {
        result += text.substr(0, at);
        text.remove_prefix(at + 1);
        std::size_t place = insert.size();
        const std::size_t digits = std::from_chars(text.data(), text.data() + text.size(), place).ptr - text.data();
        const bool fits = place < insert.size() && text.substr(digits).starts_with('}');
        result += fits ? insert[place] : "{";
        if (fits) text.remove_prefix(digits + 1);
    }
    return result.append(text);
}

}  // namespace

Routine LocalizationManager::Init() {
    Loc::inst = this;
    isInitialized = true;
    Loc::LangChangeEvent().Raise();
    co_return;
}

void LocalizationManager::OnDestroyed() {
    if (Loc::inst == this) Loc::inst = nullptr;
}

void LocalizationManager::SetCurrentLang(Locale lang) {
    currentLang = lang;
    Loc::LangChangeEvent().Raise();
}

std::string LocalizationManager::GetString(std::string_view key, std::span<const std::string> insert,
                                           const StylesMap* styles) {
    const auto found = model.FindString(key, currentLang);
    if (!found) LogWarning("Loc not found: {}", key);
    std::string text = Substitute(found.value_or(""), insert);
    if (tagDepth == mostTagDepth) return text;

    ++tagDepth;
    const ScopeExit leave([this] { --tagDepth; });
    for (const LocalizationTag tag : tags) text = tag(text, styles);
    return text;
}

std::string LocalizationManager::GetSprite(std::string_view key) const {
    const auto find = [&](Locale lang) {
        const auto name = model.FindSprite(key, lang);
        if (!name) LogWarning("Sprite for loc {} not found: {}", NameOf(lang), key);
        return name;
    };
    if (const auto name = find(currentLang)) return std::string(*name);
    LogWarning("Using fallback lang for sprite, loc: {}", key);
    return std::string(find(Locale::en).value_or(""));
}

}  // namespace Orvalib
