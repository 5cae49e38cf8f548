#include "scenarios/Steps.h"

#include <fmt/format.h>

#include "engine/data/Json.h"

namespace App {
namespace {

std::string TextOf(const TypeInfo& type, const void* value);

std::string ChangedFields(const RecordInfo& record, const void* object) {
    std::vector<std::string> parts;
    for (const FieldInfo& field : record.fields)
        if (!Equal(*field.type, field.In(object), field.In(record.defaults)))
            parts.push_back(fmt::format("{}: {}", field.name, TextOf(*field.type, field.In(object))));
    return fmt::to_string(fmt::join(parts, ", "));
}

std::string TextOf(const TypeInfo& type, const void* value) {
    if (&type == &typeOf<Game::EntityType>) return static_cast<const Game::EntityType*>(value)->ToString();
    if (type.kind == Kind::Record) return "{" + ChangedFields(type.record(), value) + "}";
    if (type.kind != Kind::List) return type.element ? WriteJson(type, value) : WriteText(type, value);
    std::vector<std::string> items;
    for (Elements all(type, value); all.Next();) items.push_back(TextOf(*all.type, all.value));
    return fmt::format("[{}]", fmt::join(items, ", "));
}

void DescribeSteps(const GameScenarioActions& steps, int indent, std::vector<std::string>& lines) {
    int number = 0;
    for (const auto& action : steps) {
        const GameScenarioAction::Description step = action->Describe();
        std::string& line = lines.emplace_back(fmt::format("{:{}}. {}", ++number, indent, step.name));
        if (step.record) line += " " + ChangedFields(*step.record, step.fields);
        if (!action->Label.empty()) line += " #" + action->Label;
        if (step.children) DescribeSteps(*step.children, indent + 4, lines);
    }
}

}  // namespace

void Steps::Add(std::unique_ptr<GameScenarioAction> action) { push_back(std::move(action)); }

Steps::Steps(std::initializer_list<Steps> blocks) {
    for (const Steps& block : blocks) insert(end(), block.begin(), block.end());
}

Steps Labelled(std::string label, Steps step) {
    step.front()->Label = std::move(label);
    return step;
}

std::vector<std::string> DescribeScript(const GameScenarioConfig& script) {
    std::vector<std::string> lines{
        fmt::format("{} in {}, {} steps", script.name, script.location, script.actions.size())};
    if (!script.startConditions.empty())
        lines.push_back("  starts on " + TextOf(typeOf<std::vector<Game::GameCondition>>, &script.startConditions));
    if (!script.latestStart.empty())
        lines.push_back("  or on " + TextOf(typeOf<std::vector<Game::GameCondition>>, &script.latestStart));
    if (const std::string state = ChangedFields(RecordOf<GameScenarioState>(), &script.initialState); !state.empty())
        lines.push_back("  holds " + state);
    DescribeSteps(script.actions, 4, lines);
    return lines;
}

}  // namespace App
