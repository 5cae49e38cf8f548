#include <span>

#include "services/analytics/PVAnalytics.h"

using namespace Orvalib;

namespace App {
namespace {

void RefuseNull(const AnalyticsValue& value) {
    if (value.IsNull()) throw std::invalid_argument("PVAnalytics: nested argument can't be null");
}

void Cast(std::string& text, const AnalyticsValue& value) {
    RefuseNull(value);
    text = value.ToString();
}

void Cast(double& number, const AnalyticsValue& value) {
    RefuseNull(value);
    if (const auto* text = value.As<std::string>()) return ReadText(number, *text);
    if (!value.AsNumber())
        throw std::invalid_argument(fmt::format("PVAnalytics: can't cast '{}' to double", value.TypeName()));
    number = *value.AsNumber();
}

void Cast(std::int64_t& whole, const AnalyticsValue& value) {
    RefuseNull(value);
    if (const auto* text = value.As<std::string>()) return ReadText(whole, *text);
    const std::optional<double> number = value.AsNumber();
    if (value.AsWhole()) whole = *value.AsWhole();
    else if (number && std::abs(*number) < 0x1p63) whole = static_cast<std::int64_t>(*number);
    else throw std::invalid_argument(fmt::format("PVAnalytics: can't cast '{}' to long", value.TypeName()));
}

void Cast(std::vector<int>& position, const AnalyticsValue& value) {
    if (value.IsNull()) throw std::invalid_argument("PVAnalytics: position can't be null");
    if (value.TypeName() != "Cell")
        throw std::invalid_argument(fmt::format("PVAnalytics: position can't be '{}'", value.TypeName()));
    const OAEventParameters& cell = value.As<AnalyticsValue::Record>()->fields;
    position = {*cell.Find("x")->As<int>(), *cell.Find("y")->As<int>(), 0};
}

template <class T>
void Fill(std::optional<T>& single, const AnalyticsValue& value) {
    Cast(single.emplace(), value);
}

// One value is a list of one.
template <class T>
void Fill(AnalyticsEventData::Column<T>& column, const AnalyticsValue& value) {
    const auto* list = value.As<AnalyticsValue::List>();
    column.emplace();
    for (const AnalyticsValue& element : list ? std::span(*list) : std::span(&value, 1))
        Cast(column->emplace_back(), element);
}

void FillCustomProps(AnalyticsEventData& record, const AnalyticsValue& value) {
    const auto* props = value.As<AnalyticsValue::Map>();
    if (!props) throw std::invalid_argument(fmt::format("PVAnalytics: custom_props can't be '{}'", value.TypeName()));
    record.custom_props__key.emplace();
    record.custom_props__value.emplace();
    for (const auto& [key, prop] : props->entries) {
        record.custom_props__key->push_back(key);
        record.custom_props__value->push_back(prop.IsNull() ? "" : prop.ToString());
    }
}

struct ColumnRow {
    std::string_view key;
    void (*fill)(AnalyticsEventData& record, const AnalyticsValue& value);
};

#define COLUMN(name) {#name, [](AnalyticsEventData& record, const AnalyticsValue& value) { Fill(record.name, value); }}
constexpr ColumnRow columns[] = {
    COLUMN(subject__type),       COLUMN(subject__class),
    COLUMN(subject__id),         COLUMN(subject__amountFloat),
    COLUMN(subject__amountInt),  COLUMN(subject__position),
    COLUMN(object__type),        COLUMN(object__class),
    COLUMN(object__id),          COLUMN(object__amountFloat),
    COLUMN(object__amountInt),   COLUMN(object__position),
    COLUMN(result__type),        COLUMN(result__class),
    COLUMN(result__amountFloat), COLUMN(result__amountInt),
    COLUMN(result__position),    COLUMN(event_method),
    COLUMN(event_duration),      {"custom_props", FillCustomProps},
};
#undef COLUMN

}  // namespace

bool IsColumn(std::string_view key) { return std::ranges::count(columns, key, &ColumnRow::key) > 0; }

void FillColumns(AnalyticsEventData& record, const OAEventParameters& parameters) {
    for (const ColumnRow& column : columns)
        if (const AnalyticsValue* value = parameters.Find(column.key); value && !value->IsNull())
            column.fill(record, *value);
}

}  // namespace App
