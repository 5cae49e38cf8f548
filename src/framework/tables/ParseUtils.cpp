/*
 * Turns the text of table cells into typed values, guided by the runtime description of the target
 * type, and fills records with them. FillObject passes each name and value to FillField, which
 * looks up the field and calls TryConvert; that one splits lists and leaves single values to
 * Convert. A failed conversion ends in a log line, for which TypeName words the type.
 */
#include "framework/tables/ParseUtils.h"

#include <cstring>

#include "engine/core/Log.h"

namespace Orvalib::ParseUtils {
namespace {

std::string TypeName(const TypeInfo& type) {
    switch (type.kind) {
    case Kind::Bool: return "bool";
    case Kind::Integer: return type.names ? "enum" : type.size == sizeof(std::int64_t) ? "long" : "int";
    case Kind::Float: return type.size == sizeof(float) ? "float" : "double";
    case Kind::Record: return std::string(type.record().name);
    case Kind::List: return TypeName(*type.element) + "[]";
    case Kind::Optional: return TypeName(*type.element);
    default: return "value";
    }
}

void Convert(std::string_view text, const TypeInfo& type, void* value) {
    const bool isPlain = type.kind == Kind::Bool || type.kind == Kind::Integer || type.kind == Kind::Float;
    const bool hasFraction = type.kind == Kind::Float || type.kind == Kind::OwnJson;
    // All bytes zero mean 0, 0.0 and false, and number 0 for an enumeration, whether or not a name
    // has it.
    if (isPlain && text.empty()) std::memset(value, 0, type.size);
    else if (hasFraction) ReadText(type, value, text.empty() ? "0" : ReplaceAll(text, ",", ""));
    else ReadText(type, value, text);
}

}  // namespace

bool TryConvert(std::string_view text, const TypeInfo& type, void* value, std::string_view place) try {
    if (type.kind != Kind::List) {
        Convert(text, type, value);
        return true;
    }
    // Cleared first, so that a cell replaces the list instead of adding to it.
    type.clear(value);
    if (text.empty()) return true;
    // Each part gets its element before it is read, so later parts keep their index: "1,x,3" as
    // integers gives 1, 0, 3, one log line and still true.
    for (const std::string_view part : Split(text, ','))
        TryConvert(Trim(part), *type.element, type.add(value, {}), place);
    return true;
} catch (const std::exception& error) {
    const std::string where = place.empty() ? "" : fmt::format(" ({}: {})", place, error.what());
    // Logs at most 200 characters of the cell.
    LogError("Convert Error: {:.200} => type {}{}", text, TypeName(type), where);
    return false;
}

void FillField(const RecordInfo& record, void* object, std::string_view name, std::string_view text,
               std::string_view place) {
    const int found = record.Find(name);
    if (found < 0) return;
    const FieldInfo& field = record.fields[found];
    TryConvert(text, *field.type, field.In(object), fmt::format("{}, {}", place, name));
}

void FillObject(const CsvModel& model, const RecordInfo& record, void* object) {
    if (model.FieldsCount() < 2) return;
    // A name that comes twice is set twice, so the later line wins if it can be read.
    for (const CsvModel::Line& line : model.lines)
        if (line.size() >= 2) FillField(record, object, line[0], line[1], model.PlaceOf(line));
}

}  // namespace Orvalib::ParseUtils
