#include "engine/data/Tables.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/MemoryBudget.h"
#include "engine/data/MessagePackCursor.h"
#include "engine/data/Text.h"

namespace {

class MessagePackReader {
public:
    // With the name of a table, bad rows are logged and left out.
    explicit MessagePackReader(std::string_view bytes, std::optional<std::string_view> table = {})
        : cursor(bytes), table(table), budget(bytes.size()) {}

    void Read(const TypeInfo& type, void* value) { Read(type, value, cursor.Next()); }

private:
    using enum MessagePackCursor::Sort;
    using Token = MessagePackCursor::Token;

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
        for (; i < count; ++i) cursor.Skip();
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
            const MessagePackCursor atRow = cursor;
            try {
                budget.Spend(type.element->size);
                Read(*type.element, type.add(list, {}));
            } catch (const DataError& error) {
                const std::string problem = "row " + std::to_string(row) + ", " + error.what();
                cursor = atRow;
                depth = rowDepth;
                if (budget.IsSpent() || !TrySkip()) throw DataError(problem);
                type.removeLast(list);
                if (type.element->kind == Kind::Optional) type.add(list, {});
                LogError("{}: {}", name, problem);
            }
        }
    }

    bool TrySkip() try {
        cursor.Skip();
        return true;
    } catch (const DataError&) {
        return false;
    }

    MessagePackCursor cursor;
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
    finished = !Take('\n');
    if (finished && carriageReturn) throw DataError(Place() + ": a line ends without a line feed");
    if (finished && at != end) LogWarning("{}: something follows a closing quote; the table ends there", Place());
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
