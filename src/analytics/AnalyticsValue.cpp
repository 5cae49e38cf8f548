#include "analytics/AnalyticsValue.h"

#include <algorithm>
#include <cmath>

#include "engine/data/Json.h"

namespace Orvalib {

OAEventParameters::OAEventParameters(std::initializer_list<Given> given) {
    entries.reserve(given.size());
    for (const Given& each : given) entries.push_back({std::string(each.key), std::move(each.value)});
}

AnalyticsValue& OAEventParameters::operator[](std::string_view key) {
    const auto found = std::ranges::find(entries, key, &Entry::key);
    return found != entries.end() ? found->value : entries.emplace_back(std::string(key)).value;
}

const AnalyticsValue* OAEventParameters::Find(std::string_view key) const {
    const auto found = std::ranges::find(entries, key, &Entry::key);
    return found != entries.end() ? &found->value : nullptr;
}

AnalyticsValue OAEventParameters::Extract(std::string_view key) {
    const auto found = std::ranges::find(entries, key, &Entry::key);
    if (found == entries.end()) return {};
    AnalyticsValue value = std::move(found->value);
    entries.erase(found);
    return value;
}

void OAEventParameters::Remove(const std::vector<std::string_view>& keys) {
    std::erase_if(entries, [&](const Entry& entry) { return std::ranges::count(keys, entry.key); });
}

std::string OAEventParameters::ToJson() const {
    std::string text = "{";
    for (const auto& [key, value] : entries) {
        if (text.size() > 1) text += ',';
        text.append(WriteJson(key)) += ':';
        value.WriteJson(text);
    }
    return text += '}';
}

AnalyticsValue::AnalyticsValue() = default;
AnalyticsValue::AnalyticsValue(const AnalyticsValue& other) = default;
AnalyticsValue::AnalyticsValue(AnalyticsValue&& other) noexcept = default;
AnalyticsValue::~AnalyticsValue() = default;

AnalyticsValue& AnalyticsValue::operator=(AnalyticsValue other) noexcept {
    held = std::move(other.held);
    return *this;
}

template <class T>
AnalyticsValue AnalyticsValue::Holding(T value) {
    AnalyticsValue result;
    result.held.emplace<T>(std::move(value));
    return result;
}

template <class T>
T* AnalyticsValue::As() {
    return std::get_if<T>(&held);
}

#define HELD(T)                                         \
    template AnalyticsValue AnalyticsValue::Holding(T); \
    template T* AnalyticsValue::As()
HELD(std::nullptr_t);
HELD(AnalyticsValue::Undefined);
HELD(bool);
HELD(int);
HELD(std::int64_t);
HELD(float);
HELD(double);
HELD(Decimal);
HELD(std::string);
HELD(AnalyticsValue::List);
HELD(AnalyticsValue::Map);
HELD(AnalyticsValue::Record);
#undef HELD

std::optional<std::int64_t> AnalyticsValue::AsWhole() const {
    if (const int* whole = As<int>()) return *whole;
    if (const auto* whole = As<std::int64_t>()) return *whole;
    return {};
}

std::optional<double> AnalyticsValue::AsNumber() const {
    if (const float* number = As<float>()) return *number;
    if (const double* number = As<double>()) return *number;
    if (const Decimal* number = As<Decimal>()) return number->ToDouble();
    return AsWhole();
}

std::string_view AnalyticsValue::TypeName() const {
    static constexpr std::string_view names[] = {"Null",   "Undefined", "Boolean", "Int32", "Int64",     "Single",
                                                 "Double", "Decimal",   "String",  "List",  "Dictionary"};
    return As<Record>() ? As<Record>()->type : names[held.index()];
}

std::string AnalyticsValue::ToJson() const {
    std::string text;
    WriteJson(text);
    return text;
}

std::string AnalyticsValue::ToString() const { return As<std::string>() ? *As<std::string>() : ToJson(); }

std::string AnalyticsValue::Stringify() const {
    if (IsNull()) return {};
    if (const auto number = AsNumber(); number && !std::isfinite(*number))
        return std::isnan(*number) ? "NaN" : *number > 0 ? "Infinity" : "-Infinity";
    return As<float>() ? (Decimal(*As<float>()) * Decimal::Parse("1.00")).Round(2).ToString() : ToString();
}

void AnalyticsValue::WriteJson(std::string& text) const {
    const auto write = [&]<class T>(const T& value) {
        if constexpr (OneOf<T, std::nullptr_t>) text += "null";
        else if constexpr (OneOf<T, Undefined>) text += "{}";
        else if constexpr (OneOf<T, Map>) text += value.ToJson();
        else if constexpr (OneOf<T, Record>) text += value.fields.ToJson();
        else if constexpr (OneOf<T, List>) {
            text += '[';
            for (const AnalyticsValue& element : value) {
                if (&element != value.data()) text += ',';
                element.WriteJson(text);
            }
            text += ']';
        } else text += ::WriteJson(value);
    };
    std::visit(write, held);
}

AnalyticsValue AnalyticsValue::FilterCell(Vector2Int cell) { return Record{"Cell", {{"x", cell.x}, {"y", cell.y}}}; }

AnalyticsValue AnalyticsValue::FilterDescribed(const TypeInfo& type, const void* value) {
    switch (type.kind) {
    case Kind::Bool: return *static_cast<const bool*>(value);
    case Kind::Integer:
        if (type.names) return WriteText(type, value);
        if (type.size == sizeof(int) && type.isSigned) return *static_cast<const int*>(value);
        return GetInteger(type, value);
    case Kind::Float:
        if (type.size == sizeof(float)) return *static_cast<const float*>(value);
        return *static_cast<const double*>(value);
    case Kind::Record: {
        Record record{type.record().name};
        for (const FieldInfo& field : type.record().fields)
            if (field.saved) record.fields[field.name] = FilterDescribed(*field.type, field.In(value));
        return record;
    }
    case Kind::Optional:
        if (Elements one(type, value); one.Next()) return FilterDescribed(*one.type, one.value);
        return nullptr;
    case Kind::Map: {
        Map map;
        for (Elements all(type, value); all.Next();)
            map[WriteText(*type.key, all.key)] = FilterDescribed(*all.type, all.value);
        return map;
    }
    case Kind::List:
    case Kind::Set:
    case Kind::Pairs: {
        List list;
        for (Elements all(type, value); all.Next();) list.push_back(FilterDescribed(*all.type, all.value));
        return list;
    }
    default:
        return &type == &typeOf<Decimal> ? AnalyticsValue(*static_cast<const Decimal*>(value)) : WriteText(type, value);
    }
}

}  // namespace Orvalib
