#pragma once

#include <functional>

#include "engine/data/Types.h"

namespace Game {

// A cell whose text makes no sense in its column.
struct CellError : DataError {
    CellError(std::string_view column, std::string_view problem)
        : DataError(std::string(column) + ": " + std::string(problem)), column(column) {}

    std::string_view column;
};

// What `parse` makes of one of the row's cells. When that fails, the CellError says which column it was.
template <class Row, class Parse>
auto ParseCell(const Row& row, const std::string& cell, const Parse& parse) try {
    return parse(cell);
} catch (const DataError& error) {
    for (const FieldInfo& field : RecordOf<Row>().fields)
        if (field.In(&row) == &cell) throw CellError(field.name, error.what());
    throw;
}

// Hears of a row that is left out, by its place in the table.
using RowFailure = std::function<void(std::size_t row, const CellError& error)>;

// Logs it with table, row and column.
RowFailure LogRowFailure(std::string_view asset);

}  // namespace Game
