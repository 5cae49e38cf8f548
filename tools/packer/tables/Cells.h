#pragma once

#include "tools/packer/Yaml.h"

// Tables whose rows are put together from several places of their file: defaults, kinds, the row's own line.
namespace Pack {

using Keys = std::initializer_list<std::string_view>;

struct WrittenCell {
    std::string text;
    Place place;
};

// By the names of their columns.
struct Cells : OrderedMap<std::string, WrittenCell> {
    // One value, which replaces what the column held.
    void Set(const YamlFile& file, std::string_view column, const YamlNode& value);
    // All that a map says, except what the caller reads itself.
    void SetAll(const YamlFile& file, const YamlNode& map, Keys otherKeys = {});

    std::string Text(std::string_view column) const { return Contains(column) ? Find(column)->text : ""; }

    // Refuses columns that the row lacks, and cells that do not suit theirs.
    void Fill(Packer& packer, const RecordInfo& record, void* row) const;
    template <class Row>
    Row As(Packer& packer) const {
        Row row;
        Fill(packer, RecordOf<Row>(), &row);
        return row;
    }
};

}  // namespace Pack
