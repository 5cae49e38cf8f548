/*
 * Gathers names from tables into one list and hands out a random one in the current language. The
 * constructor in the header registers AddTable for the name tables; each row becomes one message
 * with nine languages. Rows of further tables are appended, and repeated names stay in the list.
 */
#include "game/data/NamesManager.h"

#include "app/AppManager.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/RandomUtility.h"

using namespace Orvalib;

namespace App {
namespace {

struct EntitiesNamesCsvParser {
    LocalizationMessage Name() const {
        using enum Locale;
        LocalizationMessage name;
        // The first pair is spelled out because it fixes the element type for the braced pairs
        // after it. A new language needs a pair here, a member and an entry in FIELDS.
        for (const auto& [locale, text] : {std::pair(en, lang_en),
                                           {ru, lang_ru},
                                           {es, lang_es},
                                           {mx, lang_mx},
                                           {de, lang_de},
                                           {fr, lang_fr},
                                           {pt, lang_pt},
                                           {it, lang_it},
                                           {tr, lang_tr}})
            name[locale] = text;
        return name;
    }

    std::string lang_en, lang_ru, lang_es, lang_mx, lang_de, lang_fr, lang_pt, lang_it, lang_tr;

    FIELDS(EntitiesNamesCsvParser, lang_en, lang_ru, lang_es, lang_mx, lang_de, lang_fr, lang_pt, lang_it, lang_tr)
};

}  // namespace

APP_MODULE(NamesManager, namesManager)

std::string NamesManager::GetNewName() const {
    // The upper end of the range is exclusive, so the size itself is never drawn as an index. An
    // empty list has no index to draw and gives an empty name.
    return names.empty() ? "" : Localize(names[RandomUtility::Range(0, static_cast<int>(names.size()))]);
}

void NamesManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<EntitiesNamesCsvParser>(csv, asset)) names.push_back(row.Name());
}

}  // namespace App
