// The single values of settings.yaml and the switches of features.yaml.

#include <algorithm>

#include "app/assets/AssetType.h"
#include "app/config/AppConfig.h"
#include "app/config/Features.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/daily/DailyRewardCards.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "game/data/stages/LevelFactory.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/merge/twins/DoubleMergeContainerController.h"
#include "sales/SaleTables.h"
#include "scenarios/ui/IntroDialog.h"
#include "services/rating/AppRaterManager.h"
#include "tools/packer/Limits.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/worlds/WorldText.h"
#include "wiki/WikiRewardsConfig.h"

using namespace App;
using namespace Game;

namespace Pack {
namespace {

std::string Cell(const YamlFile& file, const YAML::Node& node) {
    const auto text = node.IsSequence() ? fmt::format("{}", fmt::join(file.As<std::vector<std::string>>(node), ","))
                                        : file.As<std::string>(node);
    if (text == "yes" || text == "no") return text == "yes" ? "True" : "False";
    return text.find_first_of(",\"\n") == text.npos ? text : '"' + ReplaceAll(text, "\"", "\"\"") + '"';
}

std::string NamesAndValues(const YamlFile& file, const YAML::Node& record) {
    std::string table = "name,value";
    for (const auto& field : record) table += fmt::format("\n{},{}", field.first.Scalar(), Cell(file, field.second));
    return table;
}

// ---- The records of Variables ----

void Check(const YamlFile&, const YAML::Node&, const auto&) {}

void Check(const YamlFile& file, const YAML::Node& record, const DailyRewardsConfig& config) {
    for (const std::string& problem : config.Problems()) file.Refuse(record, "{}", problem);
    if (config.minCards > 0 && config.chainSize % config.minCards != 0)
        file.Refuse(record["chainSize"], "chainSize is no multiple of minCards, {}", config.minCards);
}

void Check(const YamlFile& file, const YAML::Node& record, const TimeChestsConfig& config) {
    for (const auto& [name, text] :
         {std::pair("tierProgression", config.tierProgression), {"tutorialUnlockTime", config.tutorialUnlockTime}}) {
        std::vector<int> numbers;
        for (const std::string_view number : Split(text, ',')) numbers.push_back(TryParseInt(number).value_or(-1));
        if (!text.empty() && (numbers.front() < 0 || !std::ranges::is_sorted(numbers)))
            file.Refuse(record[name], "{}: rising numbers between commas are expected", name);
    }
}

void Check(const YamlFile& file, const YAML::Node& record, const WikiRewardsConfig& config) {
    if (config.minReward > config.maxReward) file.Refuse(record["minReward"], "minReward is above maxReward");
    else if (config.minReward < config.maxReward && config.distribution.size() < 2)
        file.Refuse(record["distribution"] ? record["distribution"] : record,
                    "distribution: at least two parts lead from minReward to maxReward");
}

// Reads a record as the game will, so that what does not suit it is refused here. That holds for a number that is left
// out too: the game then goes by the record's own.
template <class T>
T ReadSound(const YamlFile& file, const YAML::Node& record) {
    const T config = file.As<T>(record);
    for (const FieldInfo& field : RecordOf<T>().fields) {
        try {
            if (!record.IsScalar() && !record[std::string(field.name)])
                CheckLimit(RecordOf<T>(), field.name, WriteJson(*field.type, field.In(&config)));
        } catch (const DataError& error) {
            file.Refuse(record, "{} is missing: {}", field.name, error.what());
        }
    }
    Check(file, record, config);
    return config;
}

// False when the name is that of no type.
template <class... Types>
bool CheckOneOf(const YamlFile& file, std::string_view name, const YAML::Node& record) {
    return ((name == RecordOf<Types>().name && (ReadSound<Types>(file, record), true)) || ...);
}

void PackSettings(Packer& packer) {
    const YamlFile file(packer, "tables/settings.yaml");
    for (const auto& record : file.root) {
        const std::string& name = record.first.Scalar();
        if (name == "AppConfig") {
            const std::string garden = ReadSound<AppConfig>(file, record.second).gardenName;
            packer.Require(worldKind, garden.empty() ? Game::LevelFactory::GardenAssetFallback : garden,
                           file.PlaceOf(garden.empty() ? record.first : record.second["gardenName"]));
            packer.Write(AssetType::Configs, name, NamesAndValues(file, record.second));
        } else if (CheckOneOf<AppRaterConfig, DailyRewardsConfig, DoubleMergeConfig, EventChestsSaleConfig,
                              HarvestFreeBehaviorConfig, IntroDialogConfig, TimeChestsConfig, WikiRewardsConfig>(
                       file, name, record.second)) {
            packer.Write(AssetType::Variables, name, NamesAndValues(file, record.second));
        } else {
            file.Refuse(record.first, "the game has no record {}", name);
        }
    }
}

void PackFeatures(Packer& packer) {
    const YamlFile file(packer, "tables/features.yaml");
    std::string table = "name,enabled,param";
    for (const std::string_view name : Features::all)
        if (!file.root[std::string(name)]) packer.Refuse({file.file}, "{} is missing", name);
    for (const auto& feature : file.root) {
        const std::string& name = feature.first.Scalar();
        if (!std::ranges::count(Features::all, name)) file.Refuse(feature.first, "the game has no feature {}", name);
        const bool hasParam = feature.second.IsSequence();
        const std::string enabled = Cell(file, hasParam ? feature.second[0] : feature.second);
        if (enabled != "True" && enabled != "False") file.Refuse(feature.second, "yes or no is expected");
        table += fmt::format("\n{},{},{}", name, enabled, hasParam ? Cell(file, feature.second[1]) : "");
    }
    packer.Write(AssetType::FeaturesConfig, "features", table);
}

const Step settings("settings", 40, PackSettings);
const Step features("settings", 40, PackFeatures);

}  // namespace
}  // namespace Pack
