#include "tools/packer/tables/Cells.h"

#include <algorithm>

#include "tools/packer/Limits.h"

namespace Pack {

void Cells::Set(const YamlFile& file, std::string_view column, const YamlNode& value) {
    if (value.IsScalar()) (*this)[column] = {value.Scalar(), file.PlaceOf(value)};
    else file.Refuse(value, "{}: one value is expected", column);
}

void Cells::SetAll(const YamlFile& file, const YamlNode& map, Keys otherKeys) {
    for (const auto& [column, value] : file.EntriesOf(map))
        if (!std::ranges::count(otherKeys, column.Scalar())) Set(file, column.Scalar(), value);
}

void Cells::Fill(Packer& packer, const RecordInfo& record, void* row) const {
    for (auto [column, cell] : *this) {
        try {
            const int place = record.Find(column);
            if (place < 0) throw DataError("there is no such column");
            const FieldInfo& field = record.fields[place];
            const bool yesOrNo = field.type->kind == Kind::Bool && (cell.text == "yes" || cell.text == "no");
            if (field.type->names && !cell.text.empty()) CheckEnumName(*field.type, cell.text);
            if (yesOrNo) *static_cast<bool*>(field.In(row)) = cell.text == "yes";
            else if (!cell.text.empty()) ReadText(*field.type, field.In(row), cell.text);
            CheckLimit(record.name, column, cell.text);
        } catch (const DataError& error) {
            packer.Refuse(cell.place, "{}: {}", column, error.what());
        }
    }
}

}  // namespace Pack
