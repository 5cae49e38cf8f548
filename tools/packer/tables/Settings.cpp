// The single values of settings.yaml and the switches of features.yaml.

#include <algorithm>

#include "app/assets/AssetType.h"
#include "app/config/AppConfig.h"
#include "app/config/Features.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/daily/DailyRewardCards.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "game/designs/LevelFactory.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/merge/twins/DoubleMergeContainerController.h"
#include "sales/SaleTables.h"
#include "scenarios/TutorialManager.h"
#include "scenarios/scripts/TutorialSets.h"
#include "scenarios/ui/IntroDialog.h"
#include "services/rating/AppRaterManager.h"
#include "tools/packer/Limits.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/tables/Quests.h"
#include "tools/packer/worlds/WorldText.h"
#include "wiki/WikiRewardsConfig.h"

using namespace App;
using namespace Game;

namespace Pack {
namespace {

std::string Cell(const YamlFile& file, const YamlNode& node) {
    const auto text = node.IsSequence() ? fmt::format("{}", fmt::join(file.As<std::vector<std::string>>(node), ","))
                                        : file.As<std::string>(node);
    if (text == "yes" || text == "no") return text == "yes" ? "True" : "False";
    return text.find_first_of(",\"\n") == text.npos ? text : '"' + ReplaceAll(text, "\"", "\"\"") + '"';
}

template <class T>
std::string NamesAndValues(const YamlFile& file, const YamlNode& record) {
    std::string table = "name,value";
    for (const auto& [field, value] : record.Fields(RecordOf<T>()))
        table += fmt::format("\n{},{}", field->name, Cell(file, value));
    return table;
}

// ---- The records of Variables ----

void Check(const YamlFile&, const YamlNode&, const auto&) {}

void Check(const YamlFile& file, const YamlNode& record, const DailyRewardsConfig& config) {
    for (const std::string& problem : config.Problems()) file.Refuse(record, "{}", problem);
    if (config.minCards > 0 && config.chainSize % config.minCards != 0)
        file.Refuse(record["chainSize"], "chainSize is no multiple of minCards, {}", config.minCards);
}

void Check(const YamlFile& file, const YamlNode& record, const TimeChestsConfig& config) {
    for (const auto& [name, text] :
         {std::pair("tierProgression", config.tierProgression), {"tutorialUnlockTime", config.tutorialUnlockTime}}) {
        std::vector<int> numbers;
        for (const std::string_view number : Split(text, ',')) numbers.push_back(TryParseInt(number).value_or(-1));
        if (!text.empty() && (numbers.front() < 0 || !std::ranges::is_sorted(numbers)))
            file.Refuse(record[name], "{}: rising numbers between commas are expected", name);
    }
    for (const std::string_view quests : Split(config.tierProgression, ','))
        CheckQuestsDone(file.packer, TryParseInt(quests).value_or(0), file.PlaceOf(record["tierProgression"]));
}

void Check(const YamlFile& file, const YamlNode& record, const WikiRewardsConfig& config) {
    if (!config.distribution.empty() && std::ranges::max(config.distribution) <= 0)
        file.Refuse(record["distribution"], "distribution: one part at least is above 0");
    if (config.minReward > config.maxReward) file.Refuse(record["minReward"], "minReward is above maxReward");
    else if (config.minReward < config.maxReward && config.distribution.size() < 2)
        file.Refuse(record["distribution"] ? record["distribution"] : record,
                    "distribution: at least two parts lead from minReward to maxReward");
}

// The album comes with a lesson: in a level before the garden, or else in the garden.
void Check(const YamlFile& file, const YamlNode& record, const AppConfig& config) {
    if (!file.packer.Exists("tables/tutorials.yaml")) return;
    const YamlFile tutorials(file.packer, "tables/tutorials.yaml");
    const auto set = tutorials.As<std::string>(tutorials.root[TutorialManager::mainRow]["setName"]);
    const std::vector<GameScenarioConfig> lessons = BuildTutorialSet(set);
    if (lessons.empty()) return;
    const std::string& first = lessons.front().location;
    if (first == ScenarioLocation::GARDEN ? config.startLevel.starts_with("before_garden") : config.startLevel != first)
        file.packer.Judge(file.PlaceOf(record["startLevel"] ? record["startLevel"] : record),
                          "startLevel: {} is needed for the lessons of '{}' in tutorials.yaml", first, set);
}

// Reads a record as the game will, so that what does not suit it is refused here. That holds for a number that is left
// out too: the game then goes by the record's own.
template <class T>
T ReadSound(const YamlFile& file, const YamlNode& record) {
    const T config = file.As<T>(record);
    for (const FieldInfo& field : RecordOf<T>().fields) {
        try {
            if (!record.IsScalar() && !record[field.name])
                CheckLimit(RecordOf<T>().name, field.name, WriteJson(*field.type, field.In(&config)));
        } catch (const DataError& error) {
            file.Refuse(record, "{} is missing: {}", field.name, error.what());
        }
    }
    Check(file, record, config);
    return config;
}

template <class T>
void PackVariables(const YamlFile& file) {
    const YamlNode record = file.root[RecordOf<T>().name];
    if (!record) return;
    file.packer.Shared<T>() = ReadSound<T>(file, record);
    file.packer.Write(AssetType::Variables, RecordOf<T>().name, NamesAndValues<T>(file, record));
}

void PackSettings(Packer& packer) {
    const YamlFile file(packer, "tables/settings.yaml");
    if (const YamlNode record = file.root["AppConfig"]) {
        const AppConfig& config = packer.Shared<AppConfig>() = ReadSound<AppConfig>(file, record);
        const std::string& garden = config.gardenName;
        packer.Require(worldKind, garden.empty() ? Game::LevelFactory::GardenAssetFallback : garden,
                       file.PlaceOf(garden.empty() ? record : record["gardenName"]));
        packer.Write(AssetType::Configs, "AppConfig", NamesAndValues<AppConfig>(file, record));
    }
    PackVariables<AppRaterConfig>(file);
    PackVariables<DailyRewardsConfig>(file);
    PackVariables<DoubleMergeConfig>(file);
    PackVariables<EventChestsSaleConfig>(file);
    PackVariables<HarvestFreeBehaviorConfig>(file);
    PackVariables<IntroDialogConfig>(file);
    PackVariables<TimeChestsConfig>(file);
    PackVariables<WikiRewardsConfig>(file);
}

void PackFeatures(Packer& packer) {
    const YamlFile file(packer, "tables/features.yaml");
    std::string table = "name,enabled,param";
    for (const std::string_view name : Features::all) {
        const YamlNode feature = file.root[name];
        if (!feature) packer.Refuse({file.file}, "{} is missing", name);
        const bool hasParam = feature.IsSequence();
        const std::string enabled = Cell(file, hasParam ? feature[0] : feature);
        if (feature && enabled != "True" && enabled != "False") file.Refuse(feature, "yes or no is expected");
        table += fmt::format("\n{},{},{}", name, enabled, hasParam ? Cell(file, feature[1]) : "");
    }
    packer.Write(AssetType::FeaturesConfig, "features", table);
}

const Step settings("settings", 40, PackSettings);
const Step features("settings", 40, PackFeatures);

}  // namespace
}  // namespace Pack
