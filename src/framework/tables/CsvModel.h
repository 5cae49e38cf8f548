#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Task.h"
#include "engine/data/OrderedMap.h"

namespace Orvalib {

// A table of comma-separated text, cut into cells. Lines keep their own length, and a text that ends with a line break
// has a last line of one empty cell.
struct CsvModel {
    using Line = std::vector<std::string>;

    CsvModel() = default;
    // Text that is no table is logged with its place, and gives an invalid model without lines.
    CsvModel(std::string_view text, std::string_view asset);
    static Task<CsvModel> CreateAsync(std::string text, std::string asset);

    int FieldsCount() const { return static_cast<int>(header.size()); }
    int GetFieldIdx(std::string_view field) const;  // -1 for no column
    Line GetColumn(int index) const;                // empty where a line is too short

    // "Features: row 3", for messages; the header is row 1.
    std::string PlaceOf(const Line& line) const;

    std::string asset;
    Line header;
    std::vector<Line> lines;
    bool isInvalid = false;
};

// Makes lines as variants of one.
struct CsvTemplateModel : CsvModel {
    // Takes the first line that fits in this column as the pattern.
    static std::optional<CsvTemplateModel> TryCreateByField(const CsvModel& source, std::string_view fieldName,
                                                            const std::function<bool(const std::string&)>& fits);

    // The pattern with these cells, by the names of their columns.
    void AddVariant(const OrderedMap<std::string, std::string>& overrides);

    Line templateValues;
};

}  // namespace Orvalib
