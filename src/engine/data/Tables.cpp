#include "engine/data/Tables.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

class MessagePackReader {
public:
    explicit MessagePackReader(std::string_view bytes) : bytes(bytes) {}

    void Read(const TypeInfo& type, void* value) { Read(type, value, Next()); }

private:
    enum Sort { Nil, Bool, Integer, Number, Text, Array };
    struct Token {
        Sort sort;
        std::int64_t integer = 0;  // or the length of an array
        double number = 0;
        std::string_view text = {};
    };

    void Read(const TypeInfo& type, void* value, const Token& token) {
        if (type.kind == Kind::Optional) {
            if (token.sort == Nil) type.clear(value);
            else Read(*type.element, type.add(value, {}), token);
            return;
        }
        switch (token.sort) {
        case Nil: return;
        case Text: return ReadText(type, value, token.text);
        case Bool:
            if (type.kind != Kind::Bool) break;
            *static_cast<bool*>(value) = token.integer;
            return;
        case Integer:
            if (type.kind == Kind::Integer) return SetInteger(type, value, token.integer);
            if (type.kind == Kind::Float) return SetFloat(type, value, static_cast<double>(token.integer));
            break;
        case Number:
            if (type.kind == Kind::Float) return SetFloat(type, value, token.number);
            break;
        case Array:
            if (type.kind != Kind::Record && type.kind != Kind::List) break;
            if (++depth > 100) throw DataError("nested too deeply");
            if (type.kind == Kind::Record) ReadRecord(type.record(), value, token.integer);
            else ReadList(type, value, token.integer);
            --depth;
            return;
        }
        throw Expected(type);
    }

    void ReadRecord(const RecordInfo& record, void* object, std::int64_t count) {
        const std::int64_t known = std::min<std::int64_t>(count, record.fields.size());
        std::int64_t i = 0;
        try {
            for (; i < known; ++i) Read(*record.fields[i].type, record.fields[i].In(object));
        } catch (const DataError& error) {
            throw DataError(std::string(record.fields[i].name) + ": " + error.what());
        }
        for (; i < count; ++i) Skip();
    }

    void ReadList(const TypeInfo& type, void* list, std::int64_t count) {
        type.clear(list);
        std::int64_t i = 0;
        try {
            for (; i < count; ++i) Read(*type.element, type.add(list, {}));
        } catch (const DataError& error) {
            throw DataError('[' + std::to_string(i) + "] " + error.what());
        }
    }

    // Drops a value with all that is in it.
    void Skip() {
        for (std::int64_t left = 1; left > 0; --left)
            if (const Token token = Next(); token.sort == Array) left += token.integer;
    }

    Token Next() {
        const int head = static_cast<std::uint8_t>(Take(1)[0]);
        if (head < 0x80) return {Integer, head};
        if (head >= 0x90 && head < 0xa0) return {Array, head & 0x0f};
        if (head >= 0xa0 && head < 0xc0) return {Text, 0, 0, Take(head & 0x1f)};
        if (head >= 0xe0) return {Integer, head - 0x100};

        switch (head) {
        case 0xc0: return {Nil};
        case 0xc2:
        case 0xc3: return {Bool, head == 0xc3};
        case 0xca: return {Number, 0, std::bit_cast<float>(static_cast<std::uint32_t>(TakeNumber(4)))};
        case 0xcb: return {Number, 0, std::bit_cast<double>(TakeNumber(8))};
        case 0xcc:
        case 0xcd:
        case 0xce: return {Integer, static_cast<std::int64_t>(TakeNumber(1 << (head - 0xcc)))};
        case 0xcf: {
            const std::uint64_t number = TakeNumber(8);
            if (number >> 63) throw DataError("the number is out of range");
            return {Integer, static_cast<std::int64_t>(number)};
        }
        case 0xd0: return {Integer, static_cast<std::int8_t>(TakeNumber(1))};
        case 0xd1: return {Integer, static_cast<std::int16_t>(TakeNumber(2))};
        case 0xd2: return {Integer, static_cast<std::int32_t>(TakeNumber(4))};
        case 0xd3: return {Integer, static_cast<std::int64_t>(TakeNumber(8))};
        case 0xd9:
        case 0xda:
        case 0xdb: return {Text, 0, 0, Take(TakeNumber(1 << (head - 0xd9)))};
        case 0xdc:
        case 0xdd: return {Array, static_cast<std::int64_t>(TakeNumber(2 << (head - 0xdc)))};
        default: throw DataError("this is no table");
        }
    }

    std::uint64_t TakeNumber(int size) {
        std::uint64_t number = 0;
        for (const char byte : Take(size)) number = number << 8 | static_cast<std::uint8_t>(byte);
        return number;
    }

    std::string_view Take(std::uint64_t count) {
        if (count > bytes.size()) throw DataError("the data is cut off");
        const std::string_view taken = bytes.substr(0, count);
        bytes.remove_prefix(count);
        return taken;
    }

    std::string_view bytes;  // what is left of them
    int depth = 0;
};

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    std::string result;
    for (std::size_t next; (next = text.find(from)) != text.npos; text.remove_prefix(next + from.size()))
        result.append(text.substr(0, next)).append(to);
    return result.append(text);
}

// The quotes around a cell are dropped, and an empty one is 0 or false.
void ReadCell(const TypeInfo& type, void* value, std::string_view cell) {
    while (cell.starts_with('"')) cell.remove_prefix(1);
    while (cell.ends_with('"')) cell.remove_suffix(1);
    const bool isNumber = type.kind == Kind::Bool || type.kind == Kind::Integer || type.kind == Kind::Float;
    if (isNumber && cell.empty()) std::memset(value, 0, type.size);
    else ReadText(type, value, cell);
}

}  // namespace

void ReadMessagePack(const TypeInfo& type, void* value, std::string_view bytes, std::string_view asset) {
    try {
        MessagePackReader(bytes).Read(type, value);
    } catch (const DataError& error) {
        throw DataError(std::string(asset) + ": " + error.what());
    }
}

void ReadCsv(const TypeInfo& listType, void* list, std::string_view text, std::string_view asset,
             const Complain& complain) {
    const RecordInfo& record = listType.element->record();
    CsvText csv(text, asset);
    std::vector<std::string_view> names, cells;
    csv.NextRow(names);
    std::vector<int> columns;
    for (const std::string_view name : names) columns.push_back(record.Find(name));

    while (csv.NextRow(cells)) {
        if (std::all_of(cells.begin(), cells.end(), [](std::string_view cell) { return cell.empty(); })) continue;
        void* row = listType.add(list, {});
        for (std::size_t i = 0; i < std::min(cells.size(), columns.size()); ++i) {
            if (columns[i] < 0) continue;
            const FieldInfo& field = record.fields[columns[i]];
            try {
                ReadCell(*field.type, field.In(row), cells[i]);
            } catch (const DataError& error) {
                complain(csv.Place() + ", " + std::string(field.name) + ": " + error.what());
            }
        }
    }
}

bool CsvText::NextRow(std::vector<std::string_view>& cells) {
    cells.clear();
    rewritten.clear();
    if (finished) return false;
    ++row;
    do cells.push_back(NextCell());
    while (Take(','));

    const bool carriageReturn = Take('\r');
    finished = !Take('\n');  // also when something follows a closing quote: the table ends there
    if (finished && carriageReturn) throw DataError(Place() + ": a line ends without a line feed");
    return true;
}

std::string_view CsvText::NextCell() {
    std::string_view cell;
    bool doubledQuotes = false;
    if (Take('"')) {
        const char* start = at;
        for (at = std::find(at, end, '"'); end - at > 1 && at[1] == '"'; at = std::find(at + 2, end, '"'))
            doubledQuotes = true;
        if (at == end) throw DataError(Place() + ": a quote is not closed");
        cell = {start, at++};
    } else {
        const char* start = at;
        while (at != end && *at != ',' && *at != '\n' && *at != '\r') ++at;
        cell = {start, at};
    }
    if (doubledQuotes) cell = rewritten.emplace_back(ReplaceAll(cell, "\"\"", "\""));
    if (cell.find("\\44") != cell.npos) cell = rewritten.emplace_back(ReplaceAll(cell, "\\44", ","));
    return cell;
}
