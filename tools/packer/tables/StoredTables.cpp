#include "tools/packer/tables/StoredTables.h"

#include <fmt/format.h>

#include <msgpack/pack.hpp>
#include <msgpack/sbuffer.hpp>

#include "engine/data/Text.h"

namespace Pack {
namespace {

using Out = msgpack::packer<msgpack::sbuffer>;

void Put(Out& out, const TypeInfo& type, const void* value) {
    switch (type.kind) {
    case Kind::Bool: *static_cast<const bool*>(value) ? out.pack_true() : out.pack_false(); return;
    case Kind::Integer: out.pack_int64(GetInteger(type, value)); return;
    case Kind::Float:
        if (type.size == sizeof(float)) out.pack_float(*static_cast<const float*>(value));
        else out.pack_double(*static_cast<const double*>(value));
        return;
    case Kind::Record:
        out.pack_array(type.record().fields.size());
        for (const FieldInfo& field : type.record().fields) Put(out, *field.type, field.In(value));
        return;
    case Kind::Optional:
        if (Elements held(type, value); held.Next()) Put(out, *held.type, held.value);
        else out.pack_nil();
        return;
    case Kind::List:
    case Kind::Set:
        out.pack_array(type.key ? TableOf(const_cast<void*>(value)).Count() : type.count(value));
        for (Elements all(type, value); all.Next();) Put(out, *all.type, all.value);
        return;
    case Kind::Map:
    case Kind::Pairs:
        out.pack_map(TableOf(const_cast<void*>(value)).Count());
        for (Elements all(type, value); all.Next();) {
            Put(out, *type.key, all.key);
            Put(out, *all.type, all.value);
        }
        return;
    default:
        const std::string text = WriteText(type, value);
        out.pack_str(text.size()).pack_str_body(text.data(), text.size());
    }
}

std::string CellText(const TypeInfo& type, const void* value) {
    if (type.kind == Kind::Bool) return *static_cast<const bool*>(value) ? "True" : "False";
    if (!type.element) return WriteText(type, value);
    std::vector<std::string> items;
    for (Elements all(type, value); all.Next();) items.push_back(CellText(*all.type, all.value));
    return fmt::to_string(fmt::join(items, ","));
}

std::string Quoted(const std::string& cell) {
    return cell.find_first_of(",\"\r\n") == cell.npos ? cell : '"' + ReplaceAll(cell, "\"", "\"\"") + '"';
}

}  // namespace

std::string ToMessagePack(const TypeInfo& type, const void* value) {
    msgpack::sbuffer bytes;
    Out out(bytes);
    Put(out, type, value);
    return {bytes.data(), bytes.size()};
}

std::string ToCsv(const TypeInfo& listType, const void* rows) {
    std::vector<FieldInfo> columns = listType.element->record().fields;
    std::erase_if(columns, [](const FieldInfo& column) { return !column.saved; });
    std::string text;
    for (const FieldInfo& column : columns) (text += column.name) += ',';
    text.back() = '\n';
    for (Elements row(listType, rows); row.Next();) {
        for (const FieldInfo& column : columns) text += Quoted(CellText(*column.type, column.In(row.value))) + ',';
        text.back() = '\n';
    }
    return text;
}

}  // namespace Pack
