#include <msgpack.hpp>

#include "analytics/game/AEvent.h"
#include "engine/data/Text.h"
#include "framework/assets/Assets.h"
#include "services/analytics/PVAnalytics.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/templates/Templates.h"

using namespace Orvalib;

namespace Pack {
namespace {

constexpr std::string_view serviceKind = "analytics service";

// ---- From the file to a table for each adapter ----

class Table {
public:
    Table(const YamlFile& file, std::string_view adapter)
        : file(file), text(fmt::format("eventType,eventName,{0}_name,{0}_fields,{0}_values\n", adapter)) {}

    void Declare(const std::string& category, const YamlNode& event, const std::string& name = ">") {
        AddRow({category, event.Scalar(), name, "", ""});
    }

    void Map(const YamlNode& field, const YamlNode& value) try {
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
void AddBackend(const YamlFile& file, const YamlNode& categories, OrvaneAnalyticsConfig& config) {
    Table columns(file, "pvv2"), data(file, "pv");
    for (const auto& [category, events] : file.MapsIn(categories)) {
        for (const auto& [event, lines] : file.MapsIn(events)) {
            for (Table* table : {&columns, &data}) table->Declare(category.Scalar(), event);
            for (const YamlNode& field : file.ItemsOf(lines["data"])) data.Map(field, field);
            for (const auto& [column, value] : file.EntriesOf(lines))
                if (App::IsColumn(Split(column.Scalar(), '.')[0])) columns.Map(column, value);
                else if (column.Scalar() != "data")
                    file.Refuse(column, "the backend has no column '{}'", column.Scalar());
        }
    }
    columns.AddTo(config);
    data.AddTo(config);
}

void AddOutsideService(const YamlFile& file, const std::string& id, const YamlNode& events,
                       OrvaneAnalyticsConfig& config) {
    Table table(file, id);
    for (const auto& [event, lines] : file.MapsIn(events)) {
        table.Declare("", event, file.As<std::string>(lines["name"], ">"));
        for (const auto& [field, value] : file.EntriesOf(lines))
            if (field.Scalar() != "name") table.Map(field, value);
    }
    table.AddTo(config);
}

// A misspelt event would never arrive, and neither would one that the file forgets.
void CheckEvents(const YamlFile& file) {
    std::set<std::string_view> known(App::AEvent::ALL.begin(), App::AEvent::ALL.end());
    known.insert({SessionTracker::appInstall, SessionTracker::sessionStart, SessionTracker::sessionFinish});
    std::set<std::string_view> missing = known;
    const auto check = [&](const YamlNode& events) {
        for (const auto& [event, lines] : file.EntriesOf(events))
            if (known.contains(event.Scalar())) missing.erase(event.Scalar());
            else file.Refuse(event, "the game has no event '{}'", event.Scalar());
    };
    for (const auto& [name, section] : file.EntriesOf(file.root))
        if (name.Scalar() != "backend") check(section);
        else
            for (const auto& [category, events] : file.EntriesOf(section)) check(events);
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
    for (const auto& [name, section] : file.EntriesOf(file.root))
        if (name.Scalar() == "backend") AddBackend(file, section, config);
        else if (name.Scalar() != "unsent") {
            packer.Require(serviceKind, name.Scalar(), file.PlaceOf(name));
            AddOutsideService(file, name.Scalar(), section, config);
        }
    packer.Write(AssetType::AnalyticsCSV, NameOf(path), ToStoredForm(config));
}

const Step step("analytics", 40, PackAnalytics);

const TemplateCheck services([](Packer& packer, SceneObject& root, const Place&) {
    for (const IAnalyticsListener* service : root.GetInTree<IAnalyticsListener>(SceneObject::Inactive::Include))
        packer.Provide(serviceKind, service->Id());
});

}  // namespace
}  // namespace Pack
