// The files of content/texts become one table, with a column for each language.

#include "app/localization/PVLocalizationManager.h"
#include "engine/data/Text.h"
#include "tools/packer/pictures/Font.h"

using namespace Orvalib;

namespace Pack {
namespace {

struct Text {
    std::string words;
    int line = 0;
};

struct Language {
    std::string name;
    std::string file;
    OrderedMap<std::string, Text> texts;
};

// So that no line begins with such a sign: in a text editor nobody sees which space it is.
std::string WithNoBreakSpaces(std::string_view words) {
    std::string kept(words);
    for (const std::string_view sign : {"!", "?", ":", ";"})
        kept = ReplaceAll(kept, fmt::format(" {}", sign), fmt::format("\u00A0{}", sign));
    return kept;
}

Language ReadLanguage(Packer& packer, std::string_view name) {
    Language language{std::string(name), fmt::format("texts/{}.tsv", name)};
    std::string source = packer.Read(language.file);
    const std::string written = source;
    MendUtf8(source);
    if (const auto at = std::ranges::mismatch(source, written).in1; at != source.end()) {
        packer.Refuse({language.file, 1 + static_cast<int>(std::count(source.begin(), at, '\n'))},
                      "the file is not saved as UTF-8");
        return language;
    }
    int line = 0;
    for (std::string_view row : Split(source, '\n')) {
        ++line;
        if (row.ends_with('\r')) row.remove_suffix(1);
        if (Trim(row).empty() || row.starts_with('#')) continue;
        const std::vector<std::string_view> cells = Split(row, '\t');
        if (cells.size() < 2 || Trim(cells[1]).empty())
            packer.Refuse({language.file, line}, "a key, a tab and a text are expected");
        else if (language.texts.Contains(cells[0])) packer.Refuse({language.file, line}, "{} is there twice", cells[0]);
        else language.texts[cells[0]] = {WithNoBreakSpaces(cells[1]), line};
    }
    if (language.texts.IsEmpty()) packer.Refuse({language.file}, "the file has no texts");
    return language;
}

// A bit for each of {0} to {9}.
unsigned Placeholders(std::string_view words) {
    unsigned found = 0;
    for (std::size_t at = 0; (at = words.find('{', at)) != words.npos; ++at)
        if (words.size() > at + 2 && std::isdigit(words[at + 1]) && words[at + 2] == '}')
            found |= 1u << (words[at + 1] - '0');
    return found;
}

// The tags are replaced by the game's own code, which tells here what it would look up.
void RequireTagged(Packer& packer, std::string_view words, const Place& place) {
    const TagLookup require = [&](const std::string& key, std::string_view) {
        packer.Require(NameKind::text, key, place);
        return std::string();
    };
    for (const LocalizationTag tag : App::PVLocalizationManager::gameTags) tag(words, nullptr, require);
}

// <mark> ends with </>, and any other tag with its own name. Empty when all tags are closed.
std::string OpenTag(std::string_view words) {
    std::vector<std::string_view> open;
    for (std::size_t at = 0; (at = words.find('<', at)) != words.npos; ++at) {
        std::string_view tag = words.substr(at + 1, words.find_first_of("<>", at + 1) - at - 1);
        const bool closes = tag.starts_with('/');
        if (tag.empty() || (!closes && !std::isalpha(static_cast<unsigned char>(tag[0])))) continue;
        if (!words.substr(at + 1 + tag.size()).starts_with('>')) return fmt::format("<{}", tag);
        if (closes) tag.remove_prefix(1);
        if (closes && (open.empty() || (!tag.empty() && open.back() != tag))) return fmt::format("</{}>", tag);
        if (closes) open.pop_back();
        else open.push_back(tag.substr(0, tag.find('=')));
    }
    return open.empty() ? "" : fmt::format("<{}>", open.back());
}

// What was meant as @e:NAME, @c:NAME or \n, and would be shown as it stands.
std::string_view Misspelt(std::string_view words) {
    for (std::size_t at = 0; at + 1 < words.size(); ++at) {
        const std::string_view mark = words.substr(at, 3);
        const char named = words.size() > at + 3 ? words[at + 3] : ' ';  // a { stands for what the game puts in
        const bool namesNothing = !std::isalnum(static_cast<unsigned char>(named)) && named != '{';
        if (mark[0] == '\\' && mark[1] != 'n' && mark[1] != 'u') return mark.substr(0, 2);
        if (mark.starts_with("/n") && mark.size() > 2 && std::isupper(static_cast<unsigned char>(mark[2])))
            return mark.substr(0, 2);
        if (mark[0] == '@' && mark.ends_with(':') && (namesNothing || (mark != "@e:" && mark != "@c:"))) return mark;
    }
    return "";
}

// Where all translations agree on other placeholders, the slip is in the English text.
void CheckPlaceholders(Packer& packer, const std::vector<Language>& languages) {
    const Language& english = languages.front();
    for (const auto [key, original] : english.texts) {
        std::vector<Place> others;
        OrderedSet<unsigned> found;
        for (const Language& language : languages)
            if (const Text* text = language.texts.Find(key); text && &language != &english) {
                found.Add(Placeholders(text->words));
                if (Placeholders(text->words) != Placeholders(original.words))
                    others.push_back({language.file, text->line});
            }
        if (others.size() > 1 && others.size() + 1 == languages.size() && found.Count() == 1)
            packer.Refuse({english.file, original.line}, "{} has other placeholders than all translations", key);
        else
            for (const Place& place : others)
                packer.Refuse(place, "{} has other placeholders than in {}", key, english.file);
    }
}

void Check(Packer& packer, const Language& language, const Language& english) {
    for (const auto [key, text] : english.texts)
        if (!language.texts.IsEmpty() && !language.texts.Contains(key))
            packer.Refuse({language.file}, "{} is missing", key);
    for (const auto [key, text] : language.texts) {
        const Place place{language.file, text.line};
        if (!english.texts.Contains(key)) packer.Refuse(place, "{} is not in {}", key, english.file);
        if (const std::string tag = OpenTag(text.words); !tag.empty())
            packer.Refuse(place, "{}: {} has no other end", key, tag);
        if (const std::string_view sign = Misspelt(text.words); !sign.empty())
            packer.Refuse(place, "{}: {} means nothing here", key, sign);
        RequireTagged(packer, text.words, place);
        RequireGlyphs(packer, text.words, place);
    }
}

// Refuses keys that only the code names. Those that it puts together from parts are not known here.
void CheckKeysInCode(Packer& packer, const std::string& file) {
    const std::string code = packer.Read(file);
    for (const std::string_view mark : {"Loc::Str(", "LocalizationKey ", "char LOC_"})
        for (std::size_t at = 0; (at = code.find(mark, at)) != code.npos; ++at) {
            const std::string_view named = std::string_view(code).substr(at, code.find_first_of(",;", at) - at);
            const std::vector<std::string_view> pieces = Split(named, '"');
            for (std::size_t quoted = 1; quoted < pieces.size(); quoted += 2) {
                const std::string_view key = pieces[quoted];
                const bool isPart =
                    key.empty() || key.starts_with('_') || key.ends_with('_') || key.find('{') != key.npos;
                if (!isPart && !packer.IsProvided(NameKind::text, key))
                    packer.Refuse({file, 1 + static_cast<int>(std::count(code.begin(), code.begin() + at, '\n'))},
                                  "there is no text '{}'", key);
            }
        }
}

std::string Table(const std::vector<Language>& languages, bool (*holds)(std::string_view key)) {
    std::string table = "strings";
    for (const Language& language : languages) table += '\t' + language.name;
    for (const auto [key, english] : languages.front().texts) {
        if (!holds(key)) continue;
        table += '\n' + key;
        for (const Language& language : languages)
            if (const Text* text = language.texts.Find(key)) (table += '\t') += text->words;
    }
    return table;
}

bool IsOnLoadingScreen(std::string_view key) {
    return key.starts_with("loading_tooltip_") || key.starts_with("no_connect_loading_");
}

void PackTexts(Packer& packer) {
    std::vector<Language> languages;
    for (const std::string& name : LanguageNames()) languages.push_back(ReadLanguage(packer, name));

    const Language& english = languages.front();
    if (english.texts.IsEmpty()) return packer.StopAfterThisStep();
    for (const auto [key, text] : english.texts) packer.Provide(NameKind::text, key);
    for (const Language& language : languages) Check(packer, language, english);
    CheckPlaceholders(packer, languages);
    for (const char* extension : {".h", ".cpp"}) {
        const std::vector<std::string> files = packer.List("../src", extension);
        InParallel(files.size(), [&](std::size_t i) { CheckKeysInCode(packer, files[i]); });
    }

    packer.Write(App::PVLocalizationManager::baseAssetType, "loading", Table(languages, IsOnLoadingScreen));
    packer.Write(AssetType::Localization, "texts", Table(languages, [](std::string_view) { return true; }));
}

const Step step("texts", 30, PackTexts);

}  // namespace
}  // namespace Pack
