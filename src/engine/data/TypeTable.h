#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <stdexcept>
#include <typeinfo>

#include "engine/core/Clock.h"
#include "engine/core/Ref.h"
#include "engine/data/OrderedMap.h"

// What readers and writers know of a type. They are plain functions that go by this table; a record fills its part of
// it with the words of Types.h.

struct RecordInfo;
struct Subtype;
struct UnknownMembers;

// Data that cannot be read. Readers add the asset and the place in it.
struct DataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Pairs is a map in the form {"keys":[...],"values":[...]}, Optional also a pointer.
enum class Kind { Bool, Integer, Float, Text, Record, List, Set, Map, Pairs, Optional, OwnText, OwnJson };

using EnumNames = std::vector<std::pair<std::string_view, std::int64_t>>;

struct TypeInfo {
    Kind kind;
    std::size_t size;

    // Integers and enumerations.
    bool isSigned = false;
    const EnumNames& (*names)() = nullptr;

    const RecordInfo& (*record)() = nullptr;

    // For containers. Maps and sets have a key and are EntryTables; `at` gives null where nothing is held.
    const TypeInfo* element = nullptr;
    const TypeInfo* key = nullptr;
    std::size_t (*count)(const void* list) = nullptr;
    void* (*at)(void* container, std::size_t place) = nullptr;
    void* (*add)(void* container, std::string_view subtype) = nullptr;
    void (*clear)(void* container) = nullptr;
    void (*removeLast)(void* list) = nullptr;
    const Subtype& (*subtype)(const void* object) = nullptr;  // for a pointer to one of several classes

    // For types that read and write their own text form.
    std::string (*write)(const void* value) = nullptr;
    void (*read)(void* value, std::string_view text) = nullptr;
    void (*assign)(void* to, const void* from) = nullptr;

    // The kind of asset that the text names, for the packer to check: "picture", "sound". See AssetName.h.
    const char* nameKind = nullptr;

    // For a Ref. Binding fails for a thing of another class; binding null always succeeds.
    bool (*bind)(void* reference, Referable* thing) = nullptr;
    Referable* (*target)(const void* reference) = nullptr;
};

// A class that a pointer may hold, by its name in files.
struct Subtype {
    std::string_view name;
    const TypeInfo* type;
    const std::type_info* id;
    void* (*create)();
};

struct FieldInfo {
    std::string_view name;
    const TypeInfo* type;
    std::size_t offset = 0;
    bool saved = true;
    bool unlessDefault = false;
    bool writeOnly = false;
    bool nullIfEmpty = false;
    bool optional = false;  // a template may leave this reference unset

    void* In(void* object) const { return static_cast<char*>(object) + offset; }
    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

// One item of a FIELDS line.
struct FieldEntry : FieldInfo {
    template <class T>
    FieldEntry(const T& field);
    FieldEntry(const void* address, const TypeInfo* type);  // inline, wide records would compile 0.2 s longer

    const void* address;
    RecordInfo (*inherited)(const void* base) = nullptr;
};

struct RecordInfo {
    RecordInfo(std::string_view name, const void* defaults, std::string_view names,
               std::initializer_list<FieldEntry> entries);

    // The index of a saved field, or -1. The search begins at `likely`.
    int Find(std::string_view fieldName, int likely = 0) const;

    // The unknown members that the object has kept, or none if its record keeps none.
    UnknownMembers* UnknownIn(const void* object) const;

    std::string_view name;  // of the class
    std::vector<FieldInfo> fields;
    const void* defaults;     // an object as its constructor makes it
    int unknownMembers = -1;  // the field that keeps them
};

// Goes through what a value holds:  for (Elements all(type, list); all.Next();) ... all.value
struct Elements {
    Elements(const TypeInfo& container, const void* holder) : container(container), holder(const_cast<void*>(holder)) {}
    bool Next();

    const void* value = nullptr;
    const TypeInfo* type = nullptr;
    const void* key = nullptr;  // in maps and sets
    std::string_view subtype;   // behind pointers

private:
    const TypeInfo& container;
    void* holder;
    int place = -1;
};

inline EntryTable& TableOf(void* mapOrSet) { return *static_cast<EntryTable*>(mapOrSet); }

DataError Expected(const TypeInfo& type);  // the error for a value of another kind

// Both throw when the number does not fit.
void SetInteger(const TypeInfo& type, void* value, std::int64_t number);
void SetFloat(const TypeInfo& type, void* value, double number);
std::int64_t GetInteger(const TypeInfo& type, const void* value);

void ReadText(const TypeInfo& type, void* value, std::string_view text);
std::string WriteText(const TypeInfo& type, const void* value);

void Copy(const TypeInfo& type, void* to, const void* from);
bool Equal(const TypeInfo& type, const void* a, const void* b);

// ---- How C++ types get into the table ----

// Specialise it for the records of a library, which cannot say FIELDS.
template <class T>
RecordInfo DescribeFields(const T& object) {
    return object.DescribeFields();
}

// Never destroyed, for others may still write at the very end.
template <class T>
const RecordInfo& RecordOf() {
    static const RecordInfo& record = *new RecordInfo(DescribeFields(*new T()));
    return record;
}

EnumNames ReadEnumNames(std::string_view enumText);

template <class T>
const EnumNames& NamesOf() {
    static const EnumNames names = ReadEnumNames(EnumText(T()));
    return names;
}

template <class T>
constexpr TypeInfo DescribeNumber() {
    if constexpr (std::is_enum_v<T>) {
        TypeInfo type = DescribeNumber<std::underlying_type_t<T>>();
        if constexpr (requires { EnumText(T()); }) type.names = &NamesOf<T>;
        return type;
    } else if constexpr (std::is_integral_v<T>) {
        static_assert(!std::is_same_v<T, std::uint64_t>, "Files hold signed 64-bit numbers");
        return {Kind::Integer, sizeof(T), std::is_signed_v<T>};
    } else {
        static_assert(std::is_floating_point_v<T>, "Who owns what this points to? See Subtypes.h");
        return {Kind::Float, sizeof(T)};
    }
}

template <class T>
constexpr TypeInfo DescribeClass() {
    constexpr bool asText = requires(const T& value) { value.ToText(); };
    constexpr bool asJson = requires(const T& value) { value.ToJson(); };
    TypeInfo type{asText ? Kind::OwnText : asJson ? Kind::OwnJson : Kind::Record, sizeof(T)};
    if constexpr (asText || asJson) {
        type.write = [](const void* value) {
            if constexpr (asText) return static_cast<const T*>(value)->ToText();
            else return static_cast<const T*>(value)->ToJson();
        };
        type.assign = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    } else if constexpr (!std::is_abstract_v<T>) {
        type.record = &RecordOf<T>;
    }
    if constexpr (requires(T& value) { value.FromText(std::string_view()); })
        type.read = [](void* value, std::string_view text) { static_cast<T*>(value)->FromText(text); };
    if constexpr (requires { T::nameKind; }) type.nameKind = T::nameKind;
    return type;
}

template <class T>
inline constexpr TypeInfo typeOf = [] {
    if constexpr (std::is_class_v<T>) return DescribeClass<T>();
    else return DescribeNumber<T>();
}();

template <>
inline constexpr TypeInfo typeOf<bool>{Kind::Bool, sizeof(bool)};
template <>
inline constexpr TypeInfo typeOf<std::string>{Kind::Text, sizeof(std::string)};

template <class Clock, class Number>
inline constexpr TypeInfo typeOf<Moment<Clock, Number>> = DescribeNumber<Number>();

template <class T>
inline constexpr TypeInfo typeOf<std::vector<T>>{
    .kind = Kind::List,
    .size = sizeof(std::vector<T>),
    .element = &typeOf<T>,
    .count = [](const void* list) { return static_cast<const std::vector<T>*>(list)->size(); },
    .at = [](void* list, std::size_t place) -> void* { return static_cast<std::vector<T>*>(list)->data() + place; },
    .add = [](void* list, std::string_view) -> void* { return &static_cast<std::vector<T>*>(list)->emplace_back(); },
    .clear = [](void* list) { static_cast<std::vector<T>*>(list)->clear(); },
    .removeLast = [](void* list) { static_cast<std::vector<T>*>(list)->pop_back(); },
};

template <class T>
inline constexpr TypeInfo typeOf<std::optional<T>>{
    .kind = Kind::Optional,
    .size = sizeof(std::optional<T>),
    .element = &typeOf<T>,
    .at = [](void* held, std::size_t) -> void* {
        std::optional<T>& value = *static_cast<std::optional<T>*>(held);
        return value ? &*value : nullptr;
    },
    .add = [](void* held, std::string_view) -> void* { return &static_cast<std::optional<T>*>(held)->emplace(); },
    .clear = [](void* held) { static_cast<std::optional<T>*>(held)->reset(); },
};

// Only templates hold these: as the path of an object in their tree.
template <class T>
inline constexpr TypeInfo typeOf<Ref<T>>{
    .kind = Kind::OwnText,
    .size = sizeof(Ref<T>),
    .write = [](const void* held) { return std::to_string(static_cast<const Ref<T>*>(held)->Hash()); },
    .assign = [](void* to, const void* from) { *static_cast<Ref<T>*>(to) = *static_cast<const Ref<T>*>(from); },
    .bind = [](void* held,
               Referable* thing) { return (*static_cast<Ref<T>*>(held) = dynamic_cast<T*>(thing)) || !thing; },
    .target = [](const void* held) -> Referable* { return static_cast<const Ref<T>*>(held)->Get(); },
};

template <class Key, class Value>
constexpr TypeInfo DescribeTable(Kind kind) {
    return {.kind = kind,
            .size = sizeof(EntryTable),
            .element = &typeOf<Value>,
            .key = &typeOf<Key>,
            .clear = [](void* table) { TableOf(table).Clear(); }};
}

template <class Key>
inline constexpr TypeInfo typeOf<OrderedSet<Key>> = DescribeTable<Key, Key>(Kind::Set);
template <class Key, class Value>
inline constexpr TypeInfo typeOf<OrderedMap<Key, Value>> = DescribeTable<Key, Value>(Kind::Map);
template <class Key, class Value>
inline constexpr TypeInfo pairsTypeOf = DescribeTable<Key, Value>(Kind::Pairs);

template <class T>
FieldEntry::FieldEntry(const T& field) : FieldEntry(&field, &typeOf<T>) {}
