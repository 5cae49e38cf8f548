#pragma once

#include <list>
#include <optional>
#include <string>
#include <vector>

#include "framework/localization/Locale.h"

namespace Orvalib {

// A table of texts in its JSON form: {"loc": {"price_free": {"en": "Free", "de": "Gratis"}}}
struct LocStringMap {
    // None, and a warning in the log, for a text that is no such table.
    static std::optional<LocStringMap> Parse(std::string_view json);

    OrderedMap<std::string, OrderedMap<std::string, std::string>> loc;

    FIELDS(LocStringMap, loc)
};

// All texts and pictures that differ by language. They come as tables with tabs between the cells: the first row says
// what the table holds and names its languages, every other row begins with its key.
//
//     strings      en      de
//     price_free   Free    Gratis
//
// A table that begins with "sprites" holds names of pictures. Rows stay as they came and are cut only when asked for.
class LocalizationModel {
public:
    // A row replaces all that earlier tables had under its key. Throws DataError, and takes nothing, for a table with a
    // wrong first row. The table must outlive the model.
    void Merge(std::string_view table, std::string_view asset);

    std::optional<std::string_view> FindString(std::string_view key, Locale lang) const;
    std::optional<std::string_view> FindSprite(std::string_view key, Locale lang) const;
    std::vector<std::string> GetKeys() const;  // of the texts

private:
    using Columns = std::vector<Locale>;
    struct Row {
        const Columns* columns = nullptr;
        std::string_view cells;  // each with its tab before it
    };
    using Rows = OrderedMap<std::string, Row>;

    static std::optional<std::string_view> Find(const Rows& rows, std::string_view key, Locale lang);

    std::list<Columns> columnsOfTables;
    Rows strings;
    Rows sprites;
};

}  // namespace Orvalib
