#include <msgpack.hpp>

#include "analytics/game/AEvent.h"
#include "analytics/game/PVAnalytics.h"
#include "engine/data/Text.h"
#include "framework/assets/Assets.h"
#include "tools/packer/Yaml.h"

using namespace Orvalib;

namespace Pack {
namespace {

// ---- From the file to a table for each adapter ----

class Table {
public:
    Table(const YamlFile& file, std::string_view adapter)
        : file(file), text(fmt::format("eventType,eventName,{0}_name,{0}_fields,{0}_values\n", adapter)) {}

    void Declare(const std::string& category, const YAML::Node& event, const std::string& name = ">") {
        AddRow({category, event.Scalar(), name, "", ""});
    }

    void Map(const YAML::Node& field, const YAML::Node& value) try {
        OAFieldMapperParser::ParseOnlyFieldAccessExpression(field.Scalar());
        OAFieldMapperParser::ParseExtractionExpression(value.Scalar());
        AddRow({"", "", "", field.Scalar(), value.Scalar()});
    } catch (const DataError& error) {
        file.Refuse(value, "{}", error.what());
    }

    void AddTo(OrvaneAnalyticsConfig& config) const {
        config = OrvaneAnalyticsCsvParser::Parse(text, std::move(config), true);
    }

private:
    void AddRow(const std::vector<std::string>& cells) {
        for (const std::string& cell : cells)
            text += '"' + ReplaceAll(cell, "\"", "\"\"") + (&cell == &cells.back() ? "\"\n" : "\",");
    }

    const YamlFile& file;
    std::string text;
};

// The columns go to the adapter that sends, the data to the one that only maps.
void AddBackend(const YamlFile& file, const YAML::Node& categories, OrvaneAnalyticsConfig& config) {
    Table columns(file, "pvv2"), data(file, "pv");
    for (const auto& category : categories) {
        for (const auto& event : category.second) {
            for (Table* table : {&columns, &data}) table->Declare(category.first.Scalar(), event.first);
            for (const YAML::Node& field : event.second["data"]) data.Map(field, field);
            for (const auto& line : event.second)
                if (App::IsColumn(Split(line.first.Scalar(), '.')[0])) columns.Map(line.first, line.second);
                else if (line.first.Scalar() != "data")
                    file.Refuse(line.first, "the backend has no column '{}'", line.first.Scalar());
        }
    }
    columns.AddTo(config);
    data.AddTo(config);
}

void AddOutsideService(const YamlFile& file, const std::string& id, const YAML::Node& events,
                       OrvaneAnalyticsConfig& config) {
    Table table(file, id);
    for (const auto& event : events) {
        table.Declare("", event.first, file.As<std::string>(event.second["name"], ">"));
        for (const auto& line : event.second)
            if (line.first.Scalar() != "name") table.Map(line.first, line.second);
    }
    table.AddTo(config);
}

// A misspelt event would never arrive, and neither would one that the file forgets.
void CheckEvents(const YamlFile& file) {
    std::set<std::string_view> known(std::begin(App::AEvent::ALL), std::end(App::AEvent::ALL));
    known.insert({SessionTracker::appInstall, SessionTracker::sessionStart, SessionTracker::sessionFinish});
    std::set<std::string_view> missing = known;
    const auto check = [&](const YAML::Node& events) {
        for (const auto& event : events)
            if (known.contains(event.first.Scalar())) missing.erase(event.first.Scalar());
            else file.Refuse(event.first, "the game has no event '{}'", event.first.Scalar());
    };
    for (const auto& section : file.root)
        if (section.first.Scalar() != "backend") check(section.second);
        else
            for (const auto& category : section.second) check(category.second);
    for (const std::string_view event : missing) file.Refuse(file.root, "the event '{}' is missing", event);
}

// ---- The stored form ----

using Writer = msgpack::packer<msgpack::sbuffer>;

void Write(Writer& out, const ASTExpression::Path& path) { out.pack_array(1).pack(path); }

void Write(Writer& out, const ASTExpression::Pointer& expression) {
    if (!expression) return void(out.pack_nil());
    out.pack_array(2).pack(static_cast<int>(expression->kind));
    if (expression->kind == ASTExpression::Kind::FieldAccess) return Write(out, expression->fieldNames);
    out.pack_array(2);
    Write(out, expression->argument);
    Write(out, expression->continuation);
}

void Write(Writer& out, const OrvaneAnalyticsEventConfig& event) {
    out.pack_array(4).pack(event.skip).pack(event.name).pack(event.category).pack_array(event.fields.size());
    for (const auto& [path, extractor] : event.fields) {
        out.pack_array(2);
        Write(out, path);
        Write(out, extractor);
    }
}

std::string ToStoredForm(const OrvaneAnalyticsConfig& config) {
    msgpack::sbuffer buffer;
    Writer out(buffer);
    out.pack_array(1).pack_map(config.map.Count());
    for (const auto [id, adapter] : config.map) {
        out.pack(id).pack_array(1).pack_map(adapter.eventConfigs.Count());
        for (const auto [name, event] : adapter.eventConfigs) Write(out.pack(name), event);
    }
    return {buffer.data(), buffer.size()};
}

void PackAnalytics(Packer& packer) {
    const std::string path = "tables/analytics.yaml";
    if (!packer.Exists(path)) return;
    const YamlFile file(packer, path);
    CheckEvents(file);
    OrvaneAnalyticsConfig config;
    for (const auto& section : file.root) {
        const std::string& name = section.first.Scalar();
        if (name == "backend") AddBackend(file, section.second, config);
        else if (name != "unsent") AddOutsideService(file, name, section.second, config);
    }
    packer.Write(AssetType::AnalyticsCSV, NameOf(path), ToStoredForm(config));
}

const Step step("analytics", 40, PackAnalytics);

}  // namespace
}  // namespace Pack
