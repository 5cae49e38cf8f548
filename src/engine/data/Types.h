#pragma once

#include "engine/data/TypeTable.h"

// One line in the public part of a record is all it needs to be read, written, copied and compared:
//
//     struct CameraState {
//         Vector3 position;
//         float zoom = 8;
//         float maxZoom = 0;
//
//         FIELDS(CameraState, position, zoom, maxZoom)
//     };
//
// A field is a number, bool, text, enumeration or record, or a std::vector, std::optional, OrderedMap or OrderedSet of
// these; Subtypes.h adds std::unique_ptr. Members that a file lacks keep their value, those it has beyond the fields
// are dropped.
//
// DescribeFields is a template only so that files that never ask for the fields compile faster.
#define FIELDS(Type, ...)                                            \
    template <class = void>                                          \
    RecordInfo DescribeFields() const {                              \
        using namespace ::fields;                                    \
        return RecordInfo(#Type, this, #__VA_ARGS__, {__VA_ARGS__}); \
    }

// What a field may say about itself in that line.
namespace fields {

// Named("timeRemaining", remaining): files call it otherwise.
inline FieldEntry Named(std::string_view name, FieldEntry entry) { return entry.name = name, entry; }

// UnlessDefault(pausable): written only when it differs from what the constructor gives.
inline FieldEntry UnlessDefault(FieldEntry entry) { return entry.unlessDefault = true, entry; }

// Optional(badge): a Ref that a template may leave unset. The packer refuses any other unset Ref.
inline FieldEntry Optional(FieldEntry entry) { return entry.optional = true, entry; }

// WriteOnly(timeLeft): written for whoever looks into the file, and ignored when it is read.
inline FieldEntry WriteOnly(FieldEntry entry) { return entry.writeOnly = true, entry; }

// NullIfEmpty(name): an empty text is written to JSON as null.
inline FieldEntry NullIfEmpty(const std::string& text) {
    FieldEntry entry(text);
    return entry.nullIfEmpty = true, entry;
}

// Unsaved(progress): copied and compared, but no part of files.
inline FieldEntry Unsaved(FieldEntry entry) { return entry.saved = false, entry; }

// AsPairs(prices): a map as {"keys":[3,5],"values":[10,20]}, so that its keys may be anything. Without it a map is an
// object, with the text of the keys as names.
template <class Key, class Value>
FieldEntry AsPairs(const OrderedMap<Key, Value>& map) {
    return FieldEntry(&map, &pairsTypeOf<Key, Value>);
}

// Inherited<EntityComponent>(*this): the fields of a base class, at the place where it stands.
template <class Base>
FieldEntry Inherited(const Base& base) {
    FieldEntry entry(&base, nullptr);
    entry.inherited = [](const void* self) { return static_cast<const Base*>(self)->Base::DescribeFields(); };
    return entry;
}

}  // namespace fields

// An enumeration with names:  ENUM(EntityRarity, Common, Uncommon = 10, Rare = 20)
// Tables and keys have the names, other JSON the numbers. It stands outside of classes; a class that wants it inside
// says `using`.
#define ENUM(Type, ...)              \
    enum class Type { __VA_ARGS__ }; \
    constexpr const char* EnumText(Type) { return #__VA_ARGS__; }

// A type with a form of its own has instead of FIELDS
//
//     std::string ToText() const;             // or ToJson, for a form that is no text in JSON
//     void FromText(std::string_view text);   // throws DataError when it cannot be read
//
// A record with FIELDS and FromText is also read from a text.

// Reads any value from the text form that keys and the cells of tables have: names for enumerations, commas in lists.
template <class T>
void ReadText(T& value, std::string_view text) {
    ReadText(typeOf<T>, &value, text);
}

// Copies all fields, with what pointers hold; what is no field of `to` stays. Where a record has no pointers, the
// assignment of C++ does the same and is faster.
template <class T>
void Copy(T& to, const T& from) {
    Copy(typeOf<T>, &to, &from);
}

// Compares all fields, and maps also in their order.
template <class T>
bool Equal(const T& a, const T& b) {
    return Equal(typeOf<T>, &a, &b);
}
