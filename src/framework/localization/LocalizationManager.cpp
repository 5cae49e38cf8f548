/*
 * Merges the tables of the content packages into the model and builds finished texts from them.
 * GetString finds the raw text, puts in the arguments and runs the tag functions, which call
 * GetString again for the texts they need; tagDepth counts this nesting. Init makes the object
 * reachable through Loc and raises the language event.
 */
#include "framework/localization/LocalizationManager.h"

#include "engine/core/ScopeExit.h"
#include "framework/utils/OStringUtils.h"

namespace Orvalib {
namespace {

constexpr int mostTagDepth = 8;  // a text whose tags lead back to itself must end somewhere

}  // namespace

void LocalizationManager::AddPackage(IAssetSource& package) {
    for (const Asset& table : package.ReadAll(AssetType::Localization))
        Guard([&] { model.Merge(table.bytes, table.name); });
    // Tables that come before Init raise nothing, as Init raises one event for them all.
    if (isInitialized) Loc::TriggerUpdate();
}

Routine LocalizationManager::Init() {
    Loc::inst = this;
    isInitialized = true;
    Loc::TriggerUpdate();
    co_return;
}

void LocalizationManager::OnDestroyed() {
    // Another manager may have taken the place since; it must stay.
    if (Loc::inst == this) Loc::inst = nullptr;
}

void LocalizationManager::SetCurrentLang(Locale lang) {
    currentLang = lang;
    Loc::TriggerUpdate();
}

std::string LocalizationManager::GetString(std::string_view key, std::span<const std::string> insert,
                                           const StylesMap* styles, LogType ifMissing) {
    const auto found = model.FindString(key, currentLang);
    if (!found) Log(ifMissing, fmt::format("Loc not found: {}", key));
    std::string text = OStringUtils::SubstituteAll(found.value_or(""), insert);
    // The outermost call starts at 0, so eight nested levels replace tags and the ninth returns
    // its text with the tags still in it.
    if (tagDepth == mostTagDepth) return text;

    ++tagDepth;
    const ScopeExit leave([this] { --tagDepth; });
    const TagLookup lookUp = [this](const std::string& inner, std::string_view piece) {
        // The piece becomes {0} of the inner text. Styles aren't passed on, so style tags inside
        // that text use their default variants.
        return GetString(inner, std::array{std::string(piece)}, nullptr, LogType::Warning);
    };
    for (const LocalizationTag tag : tags) text = tag(text, styles, lookUp);
    return text;
}

std::string LocalizationManager::GetSprite(std::string_view key) const {
    const auto find = [&](Locale lang) {
        const auto name = model.FindSprite(key, lang);
        if (!name) LogWarning("Sprite for loc {} not found: {}", EnumTools::NameOf(lang), key);
        return name;
    };
    if (const auto name = find(currentLang)) return std::string(*name);
    LogWarning("Using fallback lang for sprite, loc: {}", key);
    return std::string(find(Locale::en).value_or(""));
}

}  // namespace Orvalib
