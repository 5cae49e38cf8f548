// The single values of settings.yaml and the switches of features.yaml.

#include <algorithm>

#include "app/assets/AssetType.h"
#include "app/config/AppConfigManager.h"
#include "app/config/Features.h"
#include "engine/data/Text.h"
#include "game/data/stages/LevelFactory.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/worlds/WorldText.h"

using namespace App;

namespace Pack {
namespace {

std::string Cell(const YamlFile& file, const YAML::Node& node) {
    const auto text = file.As<std::string>(node);
    if (text == "yes" || text == "no") return text == "yes" ? "True" : "False";
    return text.find_first_of(",\"\n") == text.npos ? text : '"' + ReplaceAll(text, "\"", "\"\"") + '"';
}

std::string NamesAndValues(const YamlFile& file, const YAML::Node& record) {
    std::string table = "name,value";
    for (const auto& field : record) table += fmt::format("\n{},{}", field.first.Scalar(), Cell(file, field.second));
    return table;
}

void PackSettings(Packer& packer) {
    const YamlFile file(packer, "tables/settings.yaml");
    for (const auto& record : file.root) {
        const std::string& name = record.first.Scalar();
        if (name == "AppConfig") {
            const std::string garden = file.As<AppConfig>(record.second).gardenName;
            packer.Require(worldKind, garden.empty() ? Game::LevelFactory::GardenAssetFallback : garden,
                           file.PlaceOf(garden.empty() ? record.first : record.second["gardenName"]));
            packer.Write(AssetType::Configs, name, NamesAndValues(file, record.second));
        } else if (std::ranges::count(AppConfigManager::variableNames, name)) {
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
