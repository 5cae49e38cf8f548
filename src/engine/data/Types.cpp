#include "engine/data/Types.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

#include "engine/data/Subtypes.h"
#include "engine/data/Text.h"
#include "engine/data/UnknownMembers.h"

namespace {

// Takes the next item off a list with commas; those inside of brackets belong to the item.
std::string_view TakeItem(std::string_view& list) {
    int depth = 0;
    std::size_t end = 0;
    for (; end < list.size() && (list[end] != ',' || depth > 0); ++end)
        depth += list[end] == '(' ? 1 : list[end] == ')' ? -1 : 0;
    const std::string_view item = list.substr(0, end);
    list.remove_prefix(std::min(end + 1, list.size()));
    return Trim(item);
}

// "UnlessDefault(zoom)" speaks of zoom.
std::string_view FieldName(std::string_view item) {
    item = item.substr(0, item.find_last_not_of(") ") + 1);
    return item.substr(item.find_last_of("( ") + 1);
}

template <class Number>
Number ParseNumber(std::string_view text, const char* expected) {
    text = Trim(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    Number number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw DataError("'" + std::string(text.substr(0, 40)) + "' is not " + expected);
    return number;
}

template <class Number>
std::string PrintNumber(Number number) {
    char buffer[32];
    return std::string(buffer, std::to_chars(buffer, std::end(buffer), number).ptr);
}

bool ParseBool(std::string_view text) {
    const std::string word = ToLower(Trim(text).substr(0, 40));
    if (word != "true" && word != "false") throw DataError("'" + word + "' is not true or false");
    return word == "true";
}

std::int64_t ParseInteger(const TypeInfo& type, std::string_view text) {
    if (type.names) {
        for (const auto& [name, number] : type.names())
            if (name == Trim(text)) return number;
    }
    return ParseNumber<std::int64_t>(text, type.names ? "one of the names" : "a whole number");
}

// With a size that the compiler knows, copying is one instruction instead of a call.
void CopyNumber(void* to, const void* from, std::size_t size) {
    if (size == 4) std::memcpy(to, from, 4);
    else if (size == 8) std::memcpy(to, from, 8);
    else if (size == 1) std::memcpy(to, from, 1);
    else std::memcpy(to, from, size);
}

// All of them, or none.
void AppendItems(const TypeInfo& type, void* list, std::string_view text) {
    const std::size_t before = type.count(list);
    try {
        while (!text.empty()) ReadText(*type.element, type.add(list, {}), TakeItem(text));
    } catch (const DataError&) {
        while (type.count(list) > before) type.removeLast(list);
        throw;
    }
}

}  // namespace

RecordInfo::RecordInfo(std::string_view name, const void* defaults, std::string_view names,
                       std::initializer_list<FieldEntry> entries)
    : name(name), defaults(defaults) {
    for (FieldEntry entry : entries) {
        const std::string_view item = TakeItem(names);
        entry.offset = static_cast<const char*>(entry.address) - static_cast<const char*>(defaults);
        if (entry.inherited) {
            for (FieldInfo field : entry.inherited(entry.address).fields) {
                field.offset += entry.offset;
                fields.push_back(field);
            }
            continue;
        }
        if (entry.name.empty()) entry.name = FieldName(item);
        if (entry.type == &typeOf<UnknownMembers>) {
            entry.saved = false;
            unknownMembers = static_cast<int>(fields.size());
        }
        fields.push_back(entry);
    }
}

FieldEntry::FieldEntry(const void* address, const TypeInfo* type) : FieldInfo{{}, type}, address(address) {}

int RecordInfo::Find(std::string_view fieldName, int likely) const {
    const int count = static_cast<int>(fields.size());
    for (int i = 0, place = likely; i < count; ++i, ++place) {
        if (place == count) place = 0;
        if (fields[place].name == fieldName && fields[place].saved && !fields[place].writeOnly) return place;
    }
    return -1;
}

UnknownMembers* RecordInfo::UnknownIn(const void* object) const {
    if (unknownMembers < 0) return nullptr;
    return static_cast<UnknownMembers*>(fields[unknownMembers].In(const_cast<void*>(object)));
}

EnumNames ReadEnumNames(std::string_view enumText) {
    EnumNames names;
    std::int64_t next = 0;
    while (!enumText.empty()) {
        const std::string_view item = TakeItem(enumText);
        const std::size_t sign = item.find('=');
        if (sign != item.npos) next = ParseNumber<std::int64_t>(item.substr(sign + 1), "a plain number");
        if (!item.empty()) names.emplace_back(Trim(item.substr(0, sign)), next++);
    }
    return names;
}

const Subtype& FindSubtype(const std::vector<Subtype>& subtypes, std::string_view name) {
    for (const Subtype& subtype : subtypes)
        if (subtype.name == name) return subtype;
    throw DataError("there is no type '" + std::string(name.substr(0, 40)) + "'");
}

const Subtype& FindSubtype(const std::vector<Subtype>& subtypes, const std::type_info& id) {
    for (const Subtype& subtype : subtypes)
        if (*subtype.id == id) return subtype;
    throw DataError(std::string(id.name()) + " is not among the subtypes");
}

bool Elements::Next() {
    type = container.element;
    if (container.key) {
        const EntryTable& table = TableOf(holder);
        place = table.Next(place);
        if (place == table.None) return false;
        key = table.KeyAt(place);
        value = table.ValueAt(place);
        return true;
    }
    if (++place == (container.count ? static_cast<int>(container.count(holder)) : 1)) return false;
    value = container.at(holder, place);
    if (value && container.subtype) {
        const Subtype& held = container.subtype(value);
        type = held.type;
        subtype = held.name;
    }
    return value;
}

DataError Expected(const TypeInfo& type) {
    switch (type.kind) {
    case Kind::Bool: return DataError("true or false is expected");
    case Kind::Integer: return DataError("a whole number is expected");
    case Kind::Float: return DataError("a number is expected");
    case Kind::Record: return DataError("a " + std::string(type.record().name) + " is expected");
    case Kind::List:
    case Kind::Set: return DataError("a list is expected");
    case Kind::Map:
    case Kind::Pairs:
    case Kind::Optional: return DataError("an object is expected");
    default: return DataError("a text is expected");
    }
}

// Both copy the low bytes of a number: all our devices are little-endian.
void SetInteger(const TypeInfo& type, void* value, std::int64_t number) {
    if (GetInteger(type, &number) != number) throw DataError(PrintNumber(number) + " is out of range");
    CopyNumber(value, &number, type.size);
}

std::int64_t GetInteger(const TypeInfo& type, const void* value) {
    std::int64_t number = 0;
    CopyNumber(&number, value, type.size);
    const int unused = 64 - 8 * static_cast<int>(type.size);
    return type.isSigned ? number << unused >> unused : number;
}

void SetFloat(const TypeInfo& type, void* value, double number) {
    const bool single = type.size == sizeof(float);
    if (!std::isfinite(single ? static_cast<float>(number) : number)) throw DataError("the number is out of range");
    if (single) *static_cast<float*>(value) = static_cast<float>(number);
    else *static_cast<double*>(value) = number;
}

void ReadText(const TypeInfo& type, void* value, std::string_view text) {
    switch (type.kind) {
    case Kind::Text: static_cast<std::string*>(value)->assign(text); return;
    case Kind::Bool: *static_cast<bool*>(value) = ParseBool(text); return;
    case Kind::Integer: SetInteger(type, value, ParseInteger(type, text)); return;
    case Kind::Float: SetFloat(type, value, ParseNumber<double>(text, "a number")); return;
    case Kind::Optional:
        type.clear(value);
        if (!text.empty()) ReadText(*type.element, type.add(value, {}), text);
        return;
    case Kind::List:
        if (type.count(value) > 0) AppendItems(type, value, text);  // a trial: a bad item leaves the list as it was
        type.clear(value);
        AppendItems(type, value, text);
        return;
    default:
        if (!type.read) throw Expected(type);
        type.read(value, text);
    }
}

std::string WriteText(const TypeInfo& type, const void* value) {
    switch (type.kind) {
    case Kind::Text: return *static_cast<const std::string*>(value);
    case Kind::Bool: return *static_cast<const bool*>(value) ? "true" : "false";
    case Kind::Integer: {
        const std::int64_t number = GetInteger(type, value);
        if (type.names) {
            for (const auto& [name, named] : type.names())
                if (named == number) return std::string(name);
        }
        return PrintNumber(number);
    }
    case Kind::Float:
        return type.size == sizeof(float) ? PrintNumber(*static_cast<const float*>(value))
                                          : PrintNumber(*static_cast<const double*>(value));
    case Kind::Optional:
        if (Elements held(type, value); held.Next()) return WriteText(*held.type, held.value);
        return "";
    case Kind::Record:
        // One that only wraps a value, as the key of a map does.
        if (const auto& fields = type.record().fields; !type.write && fields.size() == 1)
            return WriteText(*fields[0].type, fields[0].In(value));
        [[fallthrough]];
    default:
        if (!type.write) throw DataError("this has no text form");
        return type.write(value);
    }
}

void Copy(const TypeInfo& type, void* to, const void* from) {
    switch (type.kind) {
    case Kind::Bool:
    case Kind::Integer:
    case Kind::Float: CopyNumber(to, from, type.size); return;
    case Kind::Text: *static_cast<std::string*>(to) = *static_cast<const std::string*>(from); return;
    case Kind::OwnText:
    case Kind::OwnJson: type.assign(to, from); return;
    case Kind::Record:
        for (const FieldInfo& field : type.record().fields) Copy(*field.type, field.In(to), field.In(from));
        return;
    default:
        type.clear(to);
        for (Elements all(type, from); all.Next();) {
            void* copy;
            if (type.key) copy = TableOf(to).AddValue([&](void* key) { Copy(*type.key, key, all.key); });
            else copy = type.add(to, all.subtype);
            Copy(*all.type, copy, all.value);
        }
    }
}

bool Equal(const TypeInfo& type, const void* a, const void* b) {
    switch (type.kind) {
    case Kind::Bool:
    case Kind::Integer: return std::memcmp(a, b, type.size) == 0;
    case Kind::Float:
        return type.size == sizeof(float) ? *static_cast<const float*>(a) == *static_cast<const float*>(b)
                                          : *static_cast<const double*>(a) == *static_cast<const double*>(b);
    case Kind::Text: return *static_cast<const std::string*>(a) == *static_cast<const std::string*>(b);
    case Kind::OwnText:
    case Kind::OwnJson: return type.write(a) == type.write(b);
    case Kind::Record: {
        const auto same = [&](const FieldInfo& field) { return Equal(*field.type, field.In(a), field.In(b)); };
        const std::vector<FieldInfo>& fields = type.record().fields;
        return std::all_of(fields.begin(), fields.end(), same);
    }
    default: {
        Elements left(type, a), right(type, b);
        while (left.Next()) {
            if (!right.Next() || left.type != right.type) return false;
            if (type.key && !Equal(*type.key, left.key, right.key)) return false;
            if (!Equal(*left.type, left.value, right.value)) return false;
        }
        return !right.Next();
    }
    }
}
