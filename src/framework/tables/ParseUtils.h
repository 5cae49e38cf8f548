#pragma once

#include "engine/data/Text.h"
#include "engine/data/Types.h"
#include "framework/tables/CsvModel.h"

// Turns the cells of tables into values, and fills records from them by the names of their fields.
namespace Orvalib::ParseUtils {

// An empty cell is 0, false or an empty list; enumerations go by name or number; lists are parted by commas. A cell
// that does not suit is logged, with its place if that is known, and leaves the value as it was. In a list,
// such a part costs only itself: its place holds the default value.
bool TryConvert(std::string_view text, const TypeInfo& type, void* value, std::string_view place = {});

template <class T>
bool TryConvert(std::string_view text, T& value, std::string_view place = {}) {
    return TryConvert(text, typeOf<T>, &value, place);
}

// One value for each part between commas: a bad part is logged and gives the default value, an empty one 0.
template <class T>
std::vector<T> ToValueArray(std::string_view text) {
    std::vector<T> values;
    for (const std::string_view part : Split(text, ',')) TryConvert(Trim(part), values.emplace_back());
    return values;
}

// The same, but the first bad or empty number throws DataError.
template <class T>
std::vector<T> ToValueList(std::string_view text) {
    std::vector<T> values;
    for (const std::string_view part : Split(text, ',')) ReadText(values.emplace_back(), Trim(part));
    return values;
}

inline std::vector<int> ToIntList(std::string_view text) { return ToValueList<int>(text); }
inline std::vector<std::int64_t> ToLongArray(std::string_view text) { return ToValueList<std::int64_t>(text); }
inline std::vector<float> ToFloatArray(std::string_view text) { return ToValueList<float>(text); }

// Sets the field of this name, if the record has one.
void FillField(const RecordInfo& record, void* object, std::string_view name, std::string_view text,
               std::string_view place);

// From a table with a name and a value in each line.
void FillObject(const CsvModel& model, const RecordInfo& record, void* object);

template <class T>
void FillObject(const CsvModel& model, T& config) {
    FillObject(model, RecordOf<T>(), &config);
}

template <class T>
T ToObject(const CsvModel& model) {
    T config;
    FillObject(model, config);
    return config;
}

// A record for every line, also an empty one, with the cells as they stand. Most tables want CsvReader::Read.
template <class T>
std::vector<T> ToList(const CsvModel& model) {
    std::vector<T> records;
    for (const CsvModel::Line& line : model.lines) {
        T& record = records.emplace_back();
        const std::string place = model.PlaceOf(line);
        for (std::size_t i = 0; i < std::min(line.size(), model.header.size()); ++i)
            FillField(RecordOf<T>(), &record, model.header[i], line[i], place);
    }
    return records;
}

}  // namespace Orvalib::ParseUtils
