#include "analytics/mapping/OrvaneAnalyticsConfig.h"
#include "framework/tables/CsvReader.h"

namespace Orvalib::OrvaneAnalyticsCsvParser {
namespace {

using Row = OrderedMap<std::string, CsvReader::Cell>;

std::string TextOf(const Row& row, const std::string& column) {
    const CsvReader::Cell* cell = row.Find(column);
    return cell ? std::visit([](const auto& value) { return fmt::to_string(value); }, *cell) : "";
}

// False where the cell is empty or a number: then the name above goes on.
bool TakeName(const Row& row, const std::string& column, std::string& name) {
    const std::string* text = std::get_if<std::string>(row.Find(column));
    if (!text || text->empty()) return false;
    name = *text;
    return true;
}

void AddField(const Row& row, const std::string& id, OrvaneAnalyticsEventConfig& event) {
    const std::string field = TextOf(row, id + "_fields");
    if (field.empty()) return;
    const std::string value(Trim(TextOf(row, id + "_values")));
    event.fields.push_back({OAFieldMapperParser::ParseOnlyFieldAccessExpression(field),
                            OAFieldMapperParser::ParseExtractionExpression(value.empty() ? field : value)});
}

}  // namespace

OrvaneAnalyticsConfig Parse(std::string_view csv, OrvaneAnalyticsConfig config, bool append) {
    if (!append) config.map.Clear();
    const std::vector<Row> rows = CsvReader::Read(csv, OrvaneAnalyticsConfig::assetType);
    if (rows.empty()) return config;
    for (const auto [column, cell] : rows[0])
        if (column.find("_name") != column.npos) config.map[ReplaceAll(column, "_name", "")];

    std::string category, eventName;
    for (const Row& row : rows) {
        TakeName(row, "eventType", category);
        const bool declares = TakeName(row, "eventName", eventName);
        for (auto [id, adapter] : config.map) {
            if (const std::string name = TextOf(row, id + "_name"); declares && !name.empty())
                adapter.eventConfigs[eventName] = {.name = Trim(name) == ">" ? eventName : name, .category = category};
            if (OrvaneAnalyticsEventConfig* event = adapter.eventConfigs.Find(eventName)) AddField(row, id, *event);
        }
    }
    return config;
}

}  // namespace Orvalib::OrvaneAnalyticsCsvParser
