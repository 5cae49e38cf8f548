/*
 * Cuts tab-separated tables into rows on loading and into cells only on lookup. Merge reads the
 * languages from the first row and stores, for each key, a view of its cells and a pointer to
 * those languages; Find walks both side by side. The views point into the bytes of the table, so
 * nothing is copied but the keys.
 */
#include "framework/localization/LocalizationModel.h"

#include <fmt/core.h>

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Json.h"

namespace Orvalib {
namespace {

// Takes what stands before the next mark off the text, and the mark with it.
std::string_view TakeUntil(char mark, std::string_view& text) {
    const std::string_view taken = text.substr(0, text.find(mark));
    // Without a mark the whole text is taken: for "ab", min(3, 2) keeps the prefix within the
    // text.
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

}  // namespace

std::optional<LocStringMap> LocStringMap::Parse(std::string_view json) try {
    LocStringMap map;
    ReadJson(map, json, "texts");
    return map;
} catch (const DataError& error) {
    LogWarning("{}", error.what());
    return {};
}

void LocalizationModel::Merge(std::string_view rest, std::string_view asset) {
    std::string_view head = TakeUntil('\n', rest);
    const std::string_view kind = TakeUntil('\t', head);
    if (kind != "strings" && kind != "sprites")
        throw DataError(fmt::format("{}: no table of texts or pictures", asset));
    Rows& rows = kind == "strings" ? strings : sprites;
    // Rows keep pointers to these columns; a std::list doesn't move its elements when later tables
    // are added.
    Columns& columns = columnsOfTables.emplace_back();
    while (!head.empty()) ReadText(columns.emplace_back(), TakeUntil('\t', head));

    while (!rest.empty()) {
        const std::string_view row = TakeUntil('\n', rest);
        const std::string_view key = row.substr(0, row.find('\t'));
        if (!key.empty()) rows[key] = {&columns, row.substr(key.size())};
    }
}

std::optional<std::string_view> LocalizationModel::Find(const Rows& rows, std::string_view key, Locale lang) {
    const Row* row = rows.Find(key);
    if (!row) return {};
    std::string_view rest = row->cells;
    for (const Locale column : *row->columns) {
        if (rest.empty()) break;
        // The search starts at 1 to skip the cell's own tab: "\tFree\tGratis" gives "\tFree",
        // which is returned as "Free". A row that ends early has no text for the remaining
        // languages, but an empty cell counts as found.
        const std::string_view cell = rest.substr(0, rest.find('\t', 1));
        if (column == lang) return cell.substr(1);
        rest.remove_prefix(cell.size());
    }
    return {};
}

std::optional<std::string_view> LocalizationModel::FindString(std::string_view key, Locale lang) const {
    return Find(strings, key, lang);
}

std::optional<std::string_view> LocalizationModel::FindSprite(std::string_view key, Locale lang) const {
    const auto name = Find(sprites, key, lang);
    // An empty cell counts as no picture, so that the manager goes on to the English one.
    return name == "" ? std::nullopt : name;
}

std::vector<std::string> LocalizationModel::GetKeys() const {
    std::vector<std::string> keys;
    for (const auto [key, row] : strings) keys.push_back(key);
    return keys;
}

}  // namespace Orvalib
