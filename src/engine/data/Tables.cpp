#include "engine/data/Tables.h"

#include <algorithm>
#include <bit>

#include "engine/core/Log.h"
#include "engine/data/MemoryBudget.h"
#include "engine/data/Text.h"

namespace {

class MessagePackReader {
public:
    // With the name of a table, bad rows are logged and left out.
    explicit MessagePackReader(std::string_view bytes, std::optional<std::string_view> table = {})
        : bytes(bytes), table(table), budget(bytes.size()) {}

    void Read(const TypeInfo& type, void* value) { Read(type, value, Next()); }

private:
    enum Sort { Nil, Bool, Integer, Number, Text, Array, Map };
    struct Token {
        Sort sort;
        std::int64_t integer = 0;  // or the number of values in an array or map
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
            if (type.kind == Kind::OwnJson) return type.read(value, std::to_string(token.integer));
            break;
        case Number:
            if (type.kind == Kind::Float) return SetFloat(type, value, token.number);
            break;
        case Array:
            if (type.kind != Kind::Record && type.kind != Kind::List && type.kind != Kind::Set) break;
            return ReadNested(type, value, token.integer);
        case Map:
            if (type.kind != Kind::Map && type.kind != Kind::Pairs) break;
            return ReadNested(type, value, token.integer / 2);
        }
        throw Expected(type);
    }

    void ReadNested(const TypeInfo& type, void* value, std::int64_t count) {
        if (++depth > 100) throw DataError("nested too deeply");
        if (type.kind == Kind::Record) ReadRecord(type.record(), value, count);
        else if (table && type.kind == Kind::List && IsRow(*type.element)) ReadRows(type, value, count);
        else ReadElements(type, value, count);
        --depth;
    }

    static bool IsRow(const TypeInfo& type) {
        return (type.kind == Kind::Optional ? *type.element : type).kind == Kind::Record;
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

    void ReadElements(const TypeInfo& type, void* container, std::int64_t count) {
        type.clear(container);
        std::int64_t i = 0;
        try {
            for (; i < count; ++i) {
                budget.Spend(type.element->size);
                void* element = type.key ? TableOf(container).AddValue([&](void* key) { Read(*type.key, key); })
                                         : type.add(container, {});
                if (type.kind != Kind::Set) Read(*type.element, element);
            }
        } catch (const DataError& error) {
            throw DataError('[' + std::to_string(i) + "] " + error.what());
        }
    }

    void ReadRows(const TypeInfo& type, void* list, std::int64_t count) {
        const std::string_view name = *std::exchange(table, {});
        const int rowDepth = depth;
        type.clear(list);
        for (std::int64_t row = 1; row <= count; ++row) {
            const std::string_view atRow = bytes;
            try {
                budget.Spend(type.element->size);
                Read(*type.element, type.add(list, {}));
            } catch (const DataError& error) {
                const std::string problem = "row " + std::to_string(row) + ", " + error.what();
                bytes = atRow;
                depth = rowDepth;
                if (budget.IsSpent() || !TrySkip()) throw DataError(problem);
                type.removeLast(list);
                if (type.element->kind == Kind::Optional) type.add(list, {});
                LogError("{}: {}", name, problem);
            }
        }
    }

    bool TrySkip() try {
        Skip();
        return true;
    } catch (const DataError&) {
        return false;
    }

    // Drops a value with all that is in it.
    void Skip() {
        for (std::int64_t left = 1; left > 0; --left)
            if (const Token token = Next(); token.sort == Array || token.sort == Map) left += token.integer;
    }

    Token Next() {
        const int head = static_cast<std::uint8_t>(Take(1)[0]);
        if (head < 0x80) return {Integer, head};
        if (head < 0x90) return {Map, 2 * (head & 0x0f)};
        if (head < 0xa0) return {Array, head & 0x0f};
        if (head < 0xc0) return {Text, 0, 0, Take(head & 0x1f)};
        if (head >= 0xe0) return {Integer, head - 0x100};

        switch (head) {
        case 0xc0: return {Nil};
        case 0xc2:
        case 0xc3: return {Bool, head == 0xc3};
        case 0xc4:
        case 0xc5:
        case 0xc6: return {Text, 0, 0, Take(TakeNumber(1 << (head - 0xc4)))};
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
        case 0xde:
        case 0xdf: return {Map, 2 * static_cast<std::int64_t>(TakeNumber(2 << (head - 0xde)))};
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

    std::string_view bytes;                 // what is left of them
    std::optional<std::string_view> table;  // until its rows are reached
    MemoryBudget budget;
    int depth = 0;
};

void Read(MessagePackReader reader, const TypeInfo& type, void* value, std::string_view asset) {
    try {
        reader.Read(type, value);
    } catch (const DataError& error) {
        throw DataError(std::string(asset) + ": " + error.what());
    }
}

}  // namespace

void ReadMessagePack(const TypeInfo& type, void* value, std::string_view bytes, std::string_view asset) {
    Read(MessagePackReader(bytes), type, value, asset);
}

void ReadMessagePackTable(const TypeInfo& type, void* value, std::string_view bytes, std::string_view asset) {
    Read(MessagePackReader(bytes, asset), type, value, asset);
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
