#pragma once

#include "framework/utils/EnumTools.h"

namespace Orvalib {

// The languages of the game. Tables know them by these names, saves by their numbers, so a new one comes last.
ENUM(Locale, none, en, ru, it, de, es, mx, fr, pt, tr)

// All but `none`, English first.
inline std::vector<Locale> Languages() {
    std::vector<Locale> languages = EnumTools::GetValues<Locale>();
    std::erase(languages, Locale::none);
    return languages;
}

inline std::vector<std::string> LanguageNames() {
    std::vector<std::string> names;
    for (const Locale language : Languages()) names.push_back(EnumTools::NameOf(language));
    return names;
}

}  // namespace Orvalib
