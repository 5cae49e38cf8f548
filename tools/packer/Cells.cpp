#include "tools/packer/Cells.h"

#include <algorithm>

namespace Pack {

void Cells::Set(const YamlFile& file, std::string_view column, const YAML::Node& value) {
    if (value.IsScalar()) (*this)[column] = {value.Scalar(), file.PlaceOf(value)};
    else file.Refuse(value, "{}: one value is expected", column);
}

void Cells::SetAll(const YamlFile& file, const YAML::Node& map, YamlFile::Keys otherKeys) {
    if (!map) return;
    if (!map.IsMap()) return file.Refuse(map, "columns and their values are expected");
    for (const auto& entry : map)
        if (!std::ranges::count(otherKeys, entry.first.Scalar())) Set(file, entry.first.Scalar(), entry.second);
}

void Cells::Fill(Packer& packer, const RecordInfo& record, void* row) const {
    for (auto [column, cell] : *this) {
        try {
            const int place = record.Find(column);
            if (place < 0) throw DataError("there is no such column");
            const FieldInfo& field = record.fields[place];
            const bool yesOrNo = field.type->kind == Kind::Bool && (cell.text == "yes" || cell.text == "no");
            if (yesOrNo) *static_cast<bool*>(field.In(row)) = cell.text == "yes";
            else if (!cell.text.empty()) ReadText(*field.type, field.In(row), cell.text);
        } catch (const DataError& error) {
            packer.Refuse(cell.place, "{}: {}", column, error.what());
        }
    }
}

}  // namespace Pack
