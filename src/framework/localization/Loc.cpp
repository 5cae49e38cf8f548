/*
 * Passes the static calls on to the manager in inst; while there is none, they give empty results
 * or Locale::none. Written line breaks are converted last, after the manager has put in arguments
 * and replaced tags, so those may contain them too.
 */
#include "framework/localization/Loc.h"

#include "engine/data/Text.h"
#include "framework/localization/LocalizationManager.h"

namespace Orvalib {

std::string Loc::Look(const LocalizationKey& key, std::span<const std::string> insert, const StylesMap* styles,
                      LogType ifMissing) {
    return inst ? FixString(inst->GetString(key.id, insert, styles, ifMissing)) : "";
}

std::vector<std::string> Loc::GetStringKeys() { return inst ? inst->model.GetKeys() : std::vector<std::string>(); }

std::string Loc::Img(const LocalizationKey& key) { return inst ? inst->GetSprite(key.id) : ""; }

Event<>& Loc::LangChangeEvent() {
    // Built on the first call and independent of inst, so components can subscribe before a
    // manager exists.
    static Event<> event;
    return event;
}

Locale Loc::CurrentLang() { return inst ? inst->CurrentLang() : Locale::none; }

std::string Loc::FixString(std::string_view text) { return ReplaceAll(ReplaceAll(text, "\\u000a", "\n"), "\\n", "\n"); }

std::string Localize(const LocalizationMap& texts) {
    const std::string* text = texts.Find(EnumTools::NameOf(Loc::CurrentLang()));
    return text ? *text : "";
}

std::string Localize(const LocalizationMessage& texts) {
    const std::string* text = texts.Find(Loc::CurrentLang());
    return text ? *text : "";
}

}  // namespace Orvalib
