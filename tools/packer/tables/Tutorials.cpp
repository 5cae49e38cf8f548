// tutorials.yaml and dialogues.yaml, and the check of everything that the scripts in src/scenarios/scripts name.
#include "app/assets/AssetType.h"
#include "game/actions/GameEvent.h"
#include "scenarios/NarrativeDialoguesManager.h"
#include "scenarios/TutorialManager.h"
#include "scenarios/actions/ContextActions.h"
#include "scenarios/scripts/TutorialSets.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Levels.h"
#include "tools/packer/tables/Market.h"
#include "tools/packer/tables/Mists.h"
#include "tools/packer/tables/Quests.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;
using namespace Game;

namespace Pack {
namespace {

using DialogueRow = DialoguesWithKeepersConfig;

// ---- The tables ----

void PackSetChoice(Packer& packer) {
    const YamlFile file(packer, "tables/tutorials.yaml");
    const YamlNode node = file.root[TutorialManager::mainRow];
    const auto row = file.As(node, TutorialSetsConfig{TutorialManager::mainRow});
    if (!std::ranges::count(TutorialSetNames(), row.setName))
        file.Refuse(node, "there is no set of tutorials '{}'", row.setName);
    packer.Write(AssetType::TutorialsCSV, "tutorials", ToCsv(std::vector{row}));
}

std::string NumberedTexts(const Packer& packer, const std::string& dialogue) {
    const auto key = [&](int number) { return fmt::format("{}_dialog_{}", dialogue, number); };
    std::string keys = key(1);
    for (int number = 2; packer.IsProvided(NameKind::text, key(number)); ++number) keys += "," + key(number);
    return keys;
}

void AddDialogue(const YamlFile& file, const YamlNode& group, const YamlFile::Entry& line,
                 std::vector<DialogueRow>& rows) {
    DialogueRow said{.name = line.first.Scalar()};
    for (const YamlNode& layer : {file.root["default"], group["default"], line.second}) file.Read(said, layer);
    if (said.messages.empty()) said.messages = NumberedTexts(file.packer, said.name);
    // The default name is that of the default speaker; any other goes by its type.
    if (line.second["speakerEntityType"] && !line.second["speakerName"]) said.speakerName.clear();

    int number = 0;
    const auto add = [&](DialogueRow row) {
        row.name = said.name;
        row.location = said.location;
        row.actionId = std::to_string(++number);
        rows.push_back(std::move(row));
    };
    if (group["before"]) add(file.As<DialogueRow>(group["before"]));
    add({.action = said.action,
         .filter = said.filter,
         .count = said.count,
         .shouldSaveActionPosition = said.shouldSaveActionPosition});
    add({.messages = said.messages, .speakerEntityType = said.speakerEntityType, .speakerName = said.speakerName});
}

// `places` gets the line of each dialogue.
std::string PackDialogues(Packer& packer, OrderedMap<std::string, Place>& places) {
    const YamlFile file(packer, "tables/dialogues.yaml");
    std::vector<DialogueRow> rows;
    for (const auto& [name, group] : file.MapsIn(file.root)) {
        if (name.Scalar() == "default") continue;
        for (const YamlFile::Entry& line : file.MapsIn(group)) {
            if (line.first.Scalar() == "default" || line.first.Scalar() == "before") continue;
            if (places.Contains(line.first.Scalar()))
                file.Refuse(line.first, "'{}' is written twice", line.first.Scalar());
            places[line.first.Scalar()] = file.PlaceOf(line.first);
            AddDialogue(file, group, line, rows);
        }
    }
    const std::string table = ToCsv(rows);
    packer.Write(AssetType::DialoguesConfigCSV, "dialogues", table);
    return table;
}

// ---- What scripts name ----

// Goes through the fields of the steps. A text says by the name of its field what kind of name it holds.
class ScriptCheck {
public:
    ScriptCheck(Packer& packer, const GameScenarioConfig& script, const OrderedSet<std::string>& scenarios, Place place)
        : packer(packer), scenarios(scenarios), place(std::move(place)), stage(script.location) {
        using namespace ScenarioLocation;
        if (stage == STATIC) stage = anyStage;
        else if (stage == GARDEN_GLOBAL) stage = garden;
        else if (stage != garden) Require(stageKind, stage);
        handStage = stage;
        for (const GameCondition& condition : script.startConditions) Check(condition);
        for (const GameCondition& condition : script.latestStart) Check(condition);
        Check(typeOf<GameScenarioState>, &script.initialState, "");
        Check(script.actions);
    }

private:
    void Check(const GameScenarioActions& steps) {
        for (const auto& action : steps) {
            const GameScenarioAction::Description step = action->Describe();
            if (step.record) Check(*step.record, step.fields);
            if (!step.children) continue;
            // Of several things to wait for, one is enough.
            const std::string_view usual = std::exchange(stage, step.name == "WaitForAnyAction" ? noStage : stage);
            Check(*step.children);
            stage = usual;
        }
    }

    void Check(const RecordInfo& record, const void* object) {
        for (const FieldInfo& field : record.fields) Check(*field.type, field.In(object), field.name);
        CheckTap<ShowArrowsAction>(record, object);
        CheckTap<LeadAction::Deed>(record, object);
    }

    template <class Arrows>
    void CheckTap(const RecordInfo& record, const void* object) {
        if (&record != &RecordOf<Arrows>()) return;
        const auto& arrows = *static_cast<const Arrows*>(object);
        if (arrows.arrowType == GameArrowType::tap)
            CheckCondition(packer, {GameEvent::tap, arrows.entityFilter}, place, handStage);
    }

    template <class T>
    static const T* As(const TypeInfo& type, const void* value) {
        return &type == &typeOf<T> ? static_cast<const T*>(value) : nullptr;
    }

    void Check(const TypeInfo& type, const void* value, std::string_view field) {
        if (const auto* entity = As<EntityType>(type, value)) {
            if (*entity) Ask(packer, place, ToMeet(packer, {GameEvent::collect, entity->ToString()}, anyStage));
            return Require(NameKind::entityType, entity->ToString());
        }
        if (const auto* key = As<Orvalib::LocalizationKey>(type, value)) return Require(NameKind::text, key->id);
        if (const auto* condition = As<GameCondition>(type, value)) return Check(*condition);
        if (const auto* text = As<std::string>(type, value)) return CheckName(*text, field);
        if (type.kind == Kind::Record) return Check(type.record(), value);
        if (!type.element) return;
        for (Elements all(type, value); all.Next();) {
            if (type.kind == Kind::Set || type.kind == Kind::Map) Check(*type.key, all.key, field);
            if (type.kind != Kind::Set) Check(*all.type, all.value, field);
        }
    }

    void CheckName(const std::string& name, std::string_view field) {
        if (field.ends_with("Filter") || field == "limitedEntities") CheckFilter(packer, {name, place});
        else if (field == "mistName") Require(mistKind, name);
        else if (field == "territory") Require(territoryKind, name);
        else if (field == "chain") Require(questChainKind, name);
        else if (field == "product") Require(productKind, name);
        else if (field == "generatorId" || field == "lockedGenerators") Require(generatorKind, name);
        else if (field == "flag") packer.Provide(flagKind, name);
        else if (field == "scenarioName") {
            RequireScenario(name);
            packer.Provide(flagKind, name);  // by which a script lets a dialogue begin
        }
    }

    void Check(const GameCondition& condition) {
        CheckCondition(packer, condition, place, stage);
        if (condition.action == GameEvent::tutorial_complete) RequireScenario(condition.filter);
    }

    void Require(std::string_view kind, std::string_view name) {
        if (!name.empty()) packer.Require(kind, name, place);
    }

    void RequireScenario(const std::string& name) {
        if (!scenarios.Contains(name))
            packer.Refuse(place, "it waits for '{}', which is no script and no dialogue", name);
    }

    Packer& packer;
    const OrderedSet<std::string>& scenarios;
    const Place place;
    std::string_view stage;      // on which the script plays
    std::string_view handStage;  // the same, also where one of several steps is enough
};

void PackTutorials(Packer& packer) {
    if (!packer.Exists("tables/tutorials.yaml")) return;
    PackSetChoice(packer);
    NarrativeDialoguesManager dialogues;
    OrderedMap<std::string, Place> places;
    dialogues.AddTable(PackDialogues(packer, places), "dialogues");

    OrderedSet<std::string> dialogueNames, everyName;
    for (const GameScenarioConfig* dialogue : dialogues.GetTutorialsList()) dialogueNames.Add(dialogue->name);
    for (const std::string_view set : TutorialSetNames()) {
        const std::vector<GameScenarioConfig> scripts = BuildTutorialSet(set);
        OrderedSet<std::string> names = dialogueNames;
        for (const GameScenarioConfig& script : scripts) names.Add(script.name);
        for (const std::string& name : names) everyName.Add(name);
        for (const GameScenarioConfig& script : scripts)
            ScriptCheck(packer, script, names, {"the script " + script.name});
    }
    for (const std::string& name : everyName) packer.Provide(scenarioKind, name);
    for (const GameScenarioConfig& script : BuildScriptsOutsideSets())
        ScriptCheck(packer, script, everyName, {"the script " + script.name});
    for (const GameScenarioConfig* dialogue : dialogues.GetTutorialsList())
        ScriptCheck(packer, *dialogue, everyName, places[dialogue->name]);
}

const Step step("catalogue", 46, PackTutorials);

}  // namespace
}  // namespace Pack
