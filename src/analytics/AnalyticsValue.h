#pragma once

#include <cstdint>
#include <optional>
#include <ranges>
#include <string>
#include <variant>
#include <vector>

#include "engine/core/Math.h"
#include "engine/data/Decimal.h"
#include "engine/data/Symbol.h"
#include "engine/data/Types.h"

namespace Orvalib {

class AnalyticsValue;

template <class T, class... Types>
concept OneOf = (std::is_same_v<T, Types> || ...);

// Values by name, in the order in which the names came.
class OAEventParameters {
public:
    struct Entry;
    struct Given;

    OAEventParameters() = default;
    OAEventParameters(std::initializer_list<Given> given);

    AnalyticsValue& operator[](std::string_view key);  // adds a missing key with null
    const AnalyticsValue* Find(std::string_view key) const;
    // Removes the value and returns it; null if the key is missing.
    AnalyticsValue Extract(std::string_view key);
    // Removes the value and returns it as a T; the default T if it is missing or of another type.
    template <class T>
    T Extract(std::string_view key);

    void Remove(const std::vector<std::string_view>& keys);

    std::string ToJson() const;

    std::vector<Entry> entries;
};

// What an event can hold. A thing of the game becomes such a plain value at the moment it is set, so an event is a
// snapshot that any thread may write down:
// - a type with a function  AnalyticsValue ToAnalytics(const Type&)  in its own namespace becomes what that gives;
// - an enumeration its name, an empty pointer or optional null, a cell the record {x, y};
// - lists and maps hold their elements converted, records their FIELDS.
class AnalyticsValue {
public:
    struct Undefined {};  // what a mapping gives that finds nothing; null is a value like any other
    using List = std::vector<AnalyticsValue>;
    using Map = OAEventParameters;
    // A record as a value. Mappings can read its fields by name, but cannot iterate over it as over a map.
    struct Record {
        std::string_view type;
        OAEventParameters fields;
    };

    template <class T>
    AnalyticsValue(const T& value) : AnalyticsValue(Filter(value)) {}
    // What holds others is moved in if it can be, for a copy goes through all of it.
    template <class T>
        requires OneOf<T, List, Map, Record>
    AnalyticsValue(T&& value) : AnalyticsValue(Holding(std::move(value))) {}

    // Nearly every rule of the game sends events, so all that touches the variant is compiled once, in the source file.
    AnalyticsValue();
    AnalyticsValue(const AnalyticsValue& other);
    AnalyticsValue(AnalyticsValue&& other) noexcept;
    AnalyticsValue& operator=(AnalyticsValue other) noexcept;
    ~AnalyticsValue();

    // The value if it is a T, else null.
    template <class T>
    T* As();
    template <class T>
    const T* As() const {
        return const_cast<AnalyticsValue*>(this)->As<T>();
    }
    bool IsNull() const { return As<std::nullptr_t>(); }
    bool IsUndefined() const { return As<Undefined>(); }
    std::optional<std::int64_t> AsWhole() const;
    std::optional<double> AsNumber() const;  // whole or not

    std::string_view TypeName() const;
    std::string ToJson() const;
    // Texts as they stand, all else as JSON.
    std::string ToString() const;
    // For services that take text only: floats get two decimals, and null is the empty text.
    std::string Stringify() const;

private:
    using Held = std::variant<std::nullptr_t, Undefined, bool, int, std::int64_t, float, double, Decimal, std::string,
                              List, Map, Record>;

    template <class T>
    static AnalyticsValue Holding(T value);
    template <class T>
    static AnalyticsValue Filter(const T& value);
    template <class Key, class Value>
    static AnalyticsValue FilterMap(const OrderedMap<Key, Value>& map);
    static AnalyticsValue FilterDescribed(const TypeInfo& type, const void* value);
    static AnalyticsValue FilterCell(Vector2Int cell);
    void WriteJson(std::string& text) const;

    friend OAEventParameters;
    Held held;
};

struct OAEventParameters::Entry {
    std::string key;
    AnalyticsValue value;
};

// An entry in the braces of an event. What they hold is constant, and could else only be copied.
struct OAEventParameters::Given {
    std::string_view key;
    mutable AnalyticsValue value;
};

template <class T>
T OAEventParameters::Extract(std::string_view key) {
    AnalyticsValue value = Extract(key);
    return value.As<T>() ? std::move(*value.As<T>()) : T();
}

template <class T>
AnalyticsValue AnalyticsValue::Filter(const T& value) {
    if constexpr (OneOf<T, std::nullptr_t, Undefined, bool, float, double, Decimal, List, Map, Record>)
        return Holding<T>(value);
    else if constexpr (OneOf<T, int, short, unsigned short, signed char, unsigned char>) return Holding<int>(value);
    else if constexpr (std::is_integral_v<T>) return Holding<std::int64_t>(value);
    else if constexpr (requires { ToAnalytics(value); }) return ToAnalytics(value);
    else if constexpr (std::is_convertible_v<T, std::string_view>) return Holding(std::string(value));
    else if constexpr (std::is_base_of_v<Symbol, T>) return Holding(value.Text());
    else if constexpr (OneOf<T, Vector2Int, Vector3Int>) return FilterCell(value);
    else if constexpr (requires { *value, bool(value); }) return value ? AnalyticsValue(*value) : AnalyticsValue();
    else if constexpr (requires { FilterMap(value); }) return FilterMap(value);
    else if constexpr (requires { value.begin() != value.end(); }) {
        List list;
        for (const auto& element : value) list.push_back(AnalyticsValue(element));
        return Holding(std::move(list));
    } else return FilterDescribed(typeOf<T>, &value);
}

// Where the keys are no texts, it is the list of its entries.
template <class Key, class Value>
AnalyticsValue AnalyticsValue::FilterMap(const OrderedMap<Key, Value>& map) {
    if constexpr (OneOf<Key, std::string, Symbol>) {
        Map entries;
        for (const auto [key, value] : map) entries[fmt::to_string(key)] = value;
        return Holding(std::move(entries));
    } else {
        List entries;
        for (const auto [key, value] : map)
            entries.emplace_back(Record{"KeyValuePair", {{"Key", key}, {"Value", value}}});
        return Holding(std::move(entries));
    }
}

}  // namespace Orvalib
