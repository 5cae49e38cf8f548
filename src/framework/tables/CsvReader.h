#pragma once

#include <memory>
#include <variant>

#include "engine/core/Log.h"
#include "engine/core/Ref.h"
#include "engine/data/Subtypes.h"
#include "framework/tables/ParseUtils.h"

// Reads the designers' tables: the first line names the columns, and each fills the field of its name. Quotes around a
// cell are dropped, a column without a field is ignored, and a cell that does not suit is logged and costs only itself.
// Text that is no table is logged and reads as an empty one.
//
//     const auto mists = CsvReader::Read<MistRow>(text, "FogOFWarCSV");
namespace Orvalib::CsvReader {

// Each cell as what it looks like, by the name of its column.
using Cell = std::variant<int, float, std::string>;
std::vector<OrderedMap<std::string, Cell>> Read(std::string_view text, std::string_view asset);
// The same for a text of the content, by "TYPE/NAME". One that is missing is an empty table.
std::vector<OrderedMap<std::string, Cell>> ReadFromFile(std::string_view path);
template <class T>
std::vector<T> ReadFromFile(std::string_view path);

// ---- What the readers below are made of ----

std::string_view TextOfFile(std::string_view path);
std::string_view Unquoted(std::string_view cell);
// The lines that are not empty. None, and an error in the log, if their records would take far too much memory.
std::vector<const CsvModel::Line*> LinesOfRecords(const CsvModel& model, std::size_t recordSize);
void FillRecord(const CsvModel& model, const CsvModel::Line& line, const RecordInfo& record, void* object);

// ---- Readers ----

template <class T>
std::vector<T> Read(const CsvModel& model) {
    std::vector<T> records;
    for (const CsvModel::Line* line : LinesOfRecords(model, sizeof(T)))
        FillRecord(model, *line, RecordOf<T>(), &records.emplace_back());
    return records;
}

template <class T>
std::vector<T> Read(std::string_view text, std::string_view asset) {
    return Read<T>(CsvModel(text, asset));
}

template <class T>
std::vector<T> ReadFromFile(std::string_view path) {
    return Read<T>(TextOfFile(path), path);
}

template <class T>
Task<std::vector<T>> ReadAsync(std::string text, std::string asset) {
    static_assert(!std::is_base_of_v<Referable, T>, "Things of the scene are made on the main thread");
    return RunOnWorker([text = std::move(text), asset = std::move(asset)] { return Read<T>(text, asset); });
}

// Records of several classes. A column names the subtype of each; where it is empty, the one above goes on. A name
// that is no subtype is logged and fails the whole table.
template <class Base>
std::optional<std::vector<std::unique_ptr<Base>>> Read(const CsvModel& model, std::string_view typeField) {
    const TypeInfo& pointer = typeOf<std::unique_ptr<Base>>;
    const std::size_t column = model.GetFieldIdx(typeField);
    std::vector<std::unique_ptr<Base>> records;
    std::string_view subtype;
    for (const CsvModel::Line* line : LinesOfRecords(model, sizeof(Base))) {
        if (column < line->size() && !(*line)[column].empty()) subtype = (*line)[column];
        try {
            void* record = pointer.add(&records.emplace_back(), subtype);
            FillRecord(model, *line, pointer.subtype(record).type->record(), record);
        } catch (const DataError& error) {
            Log(LogType::Exception, fmt::format("{}: {}", model.PlaceOf(*line), error.what()));
            return {};
        }
    }
    return records;
}

// By the cell in one column. A record without a key is dropped; a key that repeats throws DataError.
template <class T>
OrderedMap<std::string, T> ReadAsMap(std::string_view text, std::string_view asset, std::string_view keyField) {
    const CsvModel model(text, asset);
    const std::size_t column = model.GetFieldIdx(keyField);
    OrderedMap<std::string, T> records;
    for (const CsvModel::Line* line : LinesOfRecords(model, sizeof(T))) {
        const std::string_view key = column < line->size() ? Unquoted((*line)[column]) : "";
        if (Trim(key).empty()) continue;
        if (records.Contains(key))
            throw DataError(fmt::format("{}: there is a '{}' already", model.PlaceOf(*line), key));
        FillRecord(model, *line, RecordOf<T>(), &records[key]);
    }
    return records;
}

template <class T>
struct CsvReadTableParams {
    bool excludeFirstColumn = false;
    std::function<T(std::string_view)> converter;  // instead of ParseUtils::TryConvert
};

// Every line as a row of values; those that do not suit are missing in it.
template <class T>
std::vector<std::vector<T>> ReadAsTable(std::string_view text, std::string_view asset,
                                        const CsvReadTableParams<T>& parameters = {}) {
    const CsvModel model(text, asset);
    std::vector<std::vector<T>> rows;
    for (const CsvModel::Line& line : model.lines) {
        std::vector<T>& row = rows.emplace_back();
        for (std::size_t i = parameters.excludeFirstColumn; i < std::min(line.size(), model.header.size()); ++i) {
            const std::string_view cell = Unquoted(line[i]);
            if (parameters.converter) row.push_back(parameters.converter(cell));
            else if (T value{}; ParseUtils::TryConvert(cell, value, model.PlaceOf(line)))
                row.push_back(std::move(value));
        }
    }
    return rows;
}

}  // namespace Orvalib::CsvReader
