#pragma once

#include <deque>

#include "engine/data/Types.h"

// Tables of the game: lists of records with a field for every column. The large ones are stored as MessagePack, the
// others are the comma-separated text that the designers write.

// A record is an array, its fields in the order of FIELDS: missing ones keep their value, surplus ones are dropped.
// Throws DataError, which names the asset, row and column.
void ReadMessagePack(const TypeInfo& type, void* value, std::string_view bytes, std::string_view asset);

template <class T>
void ReadMessagePack(T& value, std::string_view bytes, std::string_view asset) {
    ReadMessagePack(typeOf<T>, &value, bytes, asset);
}

// The same for a table, the outermost list of records in the value: a cell that cannot be read costs its row and no
// more, and is logged with asset, row and column. In a list of optional records it leaves a gap. Only bytes that are no
// MessagePack still throw.
void ReadMessagePackTable(const TypeInfo& type, void* value, std::string_view bytes, std::string_view asset);

template <class T>
void ReadMessagePackTable(T& value, std::string_view bytes, std::string_view asset) {
    ReadMessagePackTable(typeOf<T>, &value, bytes, asset);
}

// Cuts comma-separated text into rows of cells. A cell in quotes may hold commas, line ends and doubled quotes; \44 is
// a comma anywhere. Throws DataError for text that is no table.
class CsvText {
public:
    CsvText(std::string_view text, std::string_view asset) : at(text.data()), end(at + text.size()), asset(asset) {}

    // False after the last row. The cells live until the next call.
    bool NextRow(std::vector<std::string_view>& cells);

    // The place of the last row that was read, for error messages.
    std::string Place() const { return std::string(asset) + ": row " + std::to_string(row); }

private:
    std::string_view NextCell();
    bool Take(char expected) { return at != end && *at == expected ? ++at, true : false; }

    const char* at;
    const char* end;
    std::string_view asset;
    int row = 0;
    bool finished = false;
    std::deque<std::string> rewritten;  // the cells that do not stand in the text as they read
};
