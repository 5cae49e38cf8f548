#pragma once

#include <fmt/core.h>

#include <span>

#include "engine/core/Event.h"
#include "framework/localization/Locale.h"
#include "framework/localization/LocalizationKey.h"

namespace Orvalib {

class LocalizationManager;

// Which variant of a style a label wants: with "mark" to "dark", <mark>x</> goes through style_mark_dark.
using StylesMap = OrderedMap<std::string, std::string>;

// The texts of the game in the player's language. A text that the tables lack is a logged error and is empty; no
// other language stands in.
//
//     label.SetText(Loc::Str("hud_game_entity_level", level));
class Loc {
public:
    static inline LocalizationManager* inst = nullptr;
    static bool IsReady() { return inst; }

    // The arguments take the places of {0}, {1} and so on; then tags are replaced.
    template <class... Args>
    static std::string Str(const LocalizationKey& key, const Args&... insert) {
        const std::vector<std::string> texts{fmt::format("{}", insert)...};
        return Look(key, texts, nullptr, LogType::Error);
    }
    static std::string Str(const LocalizationKey& key, const StylesMap& styles) {
        return Look(key, {}, &styles, LogType::Error);
    }
    // For a text that may be missing, because the caller has something else to show. That is worth only a warning.
    static std::string Optional(const LocalizationKey& key, const StylesMap& styles = {}) {
        return Look(key, {}, &styles, LogType::Warning);
    }

    static std::vector<std::string> GetStringKeys();  // of all texts

    // The name of the picture for this language, else of the English one.
    static std::string Img(const LocalizationKey& key);

    // Raised whenever the language is set, and when texts have arrived.
    static Event<>& LangChangeEvent();
    static void TriggerUpdate() { LangChangeEvent().Raise(); }
    static Locale CurrentLang();

    // Turns the written forms \n and \u000a into line breaks.
    static std::string FixString(std::string_view text);

private:
    static std::string Look(const LocalizationKey& key, std::span<const std::string> insert, const StylesMap* styles,
                            LogType ifMissing);
};

// A text that comes with data, a letter for one, by the names of its languages.
using LocalizationMap = OrderedMap<std::string, std::string>;
std::string Localize(const LocalizationMap& texts);

// A text that the server sends with a gift or a ban.
using LocalizationMessage = OrderedMap<Locale, std::string>;
std::string Localize(const LocalizationMessage& texts);

}  // namespace Orvalib
