/*
 * Turns values into bytes and back, guided by the TypeInfo of each. The writer's Value and the
 * reader's Value recurse through records and containers in the same order, so a change to one
 * needs its counterpart in the other. References travel as numbers into a list of things, which
 * both sides must hold in the same order.
 */
#include "engine/scene/PackedFields.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/data/Json.h"

// Seven bits go into each byte, the lowest first, and the high bit says that more follow. 300
// becomes 0xAC 0x02: its low seven bits are 0x2C, plus 0x80, and 300 >> 7 leaves 2.
void FieldWriter::Count(std::size_t count) {
    for (; count >= 0x80; count >>= 7) bytes += static_cast<char>(count | 0x80);
    bytes += static_cast<char>(count);
}

void FieldWriter::Text(std::string_view text) {
    Count(text.size());
    bytes += text;
}

void FieldWriter::Value(const TypeInfo& type, const void* value) {
    if (type.target) {
        // Places count from one, since zero stands for null and for a target that is not among the
        // things.
        const auto found = std::ranges::find(things, type.target(value));
        return Count(found == things.end() ? 0 : found - things.begin() + 1);
    }
    switch (type.kind) {
    case Kind::Bool:
    case Kind::Integer:
    case Kind::Float: bytes.append(static_cast<const char*>(value), type.size); return;
    case Kind::Text:
    case Kind::OwnText: return Text(WriteText(type, value));
    case Kind::OwnJson: return Text(WriteJson(type, value));
    case Kind::Record:
        Count(std::ranges::count(type.record().fields, true, &FieldInfo::saved));
        for (const FieldInfo& field : type.record().fields)
            if (field.saved) Text(field.name), Value(*field.type, field.In(value));
        return;
    default:
        std::size_t count = 0;
        // The count goes ahead of the elements, so they are walked twice.
        for (Elements all(type, value); all.Next();) ++count;
        Count(count);
        for (Elements all(type, value); all.Next();) {
            if (type.key) Value(*type.key, all.key);
            if (type.subtype) Text(all.subtype);
            if (type.kind != Kind::Set) Value(*all.type, all.value);
        }
    }
}

std::string_view FieldReader::Take(std::size_t count) {
    if (count > bytes.size()) throw DataError("the data is cut off");
    const std::string_view taken = bytes.substr(0, count);
    bytes.remove_prefix(count);
    return taken;
}

std::size_t FieldReader::Count() {
    std::size_t count = 0;
    // Five bytes at most, with shifts from 0 to 28; a fifth that still has its high bit set ends
    // in the error.
    for (int shift = 0; shift < 32; shift += 7) {
        const std::size_t byte = static_cast<unsigned char>(Take(1)[0]);
        count |= (byte & 0x7f) << shift;
        if (byte < 0x80) return count;
    }
    throw DataError("a count is out of range");
}

void FieldReader::Value(const TypeInfo& type, void* value) {
    if (type.bind) return Reference(type, value);
    switch (type.kind) {
    case Kind::Bool: *static_cast<bool*>(value) = Take(1)[0]; return;
    case Kind::Integer:
    case Kind::Float: Take(type.size).copy(static_cast<char*>(value), type.size); return;
    case Kind::Text:
    case Kind::OwnText: return ReadText(type, value, Text());
    case Kind::OwnJson: return ReadJson(type, value, Text(), "template");
    case Kind::Record:
        return Fields(type.record(), [&](const FieldInfo& field) { Value(*field.type, field.In(value)); });
    default:
        // What the value held before is dropped, so packed elements replace defaults instead of
        // joining them.
        type.clear(value);
        for (std::size_t left = Count(); left > 0; --left) {
            void* element = type.key ? TableOf(value).AddValue([&](void* key) { Value(*type.key, key); })
                                     : type.add(value, type.subtype ? Text() : "");
            if (type.kind != Kind::Set) Value(type.subtype ? *type.subtype(element).type : *type.element, element);
        }
    }
}

int FieldReader::NextField(const RecordInfo& record, int likely) {
    const std::string_view name = Text();
    const int place = record.Find(name, likely);
    if (place < 0) throw DataError(fmt::format("{} has no field '{}'", record.name, name));
    return place;
}

void FieldReader::Reference(const TypeInfo& type, void* reference) {
    const std::size_t number = Count();
    if (number > things.size() || !type.bind(reference, number ? things[number - 1] : nullptr))
        throw DataError("a reference does not fit");
}
