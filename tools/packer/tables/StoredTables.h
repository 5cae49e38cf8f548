#pragma once

#include "engine/data/Types.h"

// The forms in which the game reads its tables.
namespace Pack {

// A record is the array of its fields.
std::string ToMessagePack(const TypeInfo& type, const void* value);

template <class T>
std::string ToMessagePack(const T& value) {
    return ToMessagePack(typeOf<T>, &value);
}

// A line with the names of the fields, then one for each row. A list is one cell, parted by commas.
std::string ToCsv(const TypeInfo& listType, const void* rows);

template <class Row>
std::string ToCsv(const std::vector<Row>& rows) {
    return ToCsv(typeOf<std::vector<Row>>, &rows);
}

}  // namespace Pack
