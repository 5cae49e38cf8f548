// What merges bring besides their drops: the rewards of combos, twins under glass domes, and the names of new keepers.
#include <fmt/ranges.h>

#include "app/assets/AssetType.h"
#include "engine/data/Text.h"
#include "game/merge/twins/DoubleMergeManager.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

void PackCombos(Packer& packer) {
    const YamlFile file(packer, "tables/drops.yaml");
    const YAML::Node groups = file.root["combos"]["groups"], rewards = file.root["combos"]["rewards"];

    std::string groupTable = "chainGroup,rewardGroup";
    if (!groups["DEFAULT"]) file.Refuse(groups, "DEFAULT is missing");
    for (const auto& group : groups) {
        const std::string &chains = group.first.Scalar(), &reward = group.second.Scalar();
        if (chains != "DEFAULT") packer.Require(chainGroupKind, chains, file.PlaceOf(group.first));
        if (!rewards[reward]) file.Refuse(group.second, "there are no rewards {}", reward);
        groupTable += fmt::format("\n{},{}", chains, reward);
    }
    packer.Write(AssetType::MergeComboGroupsConfigCSV, "comboGroups", groupTable);

    std::size_t levels = 0;
    for (const auto& group : rewards) levels = std::max(levels, group.second.size());
    std::string rewardTable = "group";
    for (std::size_t level = 1; level <= levels; ++level) rewardTable += fmt::format(",level_{}", level);
    for (const auto& group : rewards) {
        rewardTable += '\n' + group.first.Scalar();
        for (const YAML::Node& formula : group.second)
            rewardTable +=
                fmt::format(",\"{}\"", PackFormula(packer, {file.As<std::string>(formula), file.PlaceOf(formula)}));
        rewardTable.append(levels - group.second.size(), ',');
    }
    packer.Write(AssetType::MergeComboRewardConfigCSV, "comboRewards", rewardTable);
}

void PackTwins(Packer& packer) {
    if (!packer.Exists("tables/twins.yaml")) return;
    const YamlFile file(packer, "tables/twins.yaml");
    const auto defaults = file.As<DoubleMergeConfigCsvParser>(file.root["all"]);
    std::vector<DoubleMergeConfigCsvParser> rows;
    for (const auto& [types, cells] : file.MapsIn(file.root)) {
        if (types.Scalar() == "all") continue;
        for (const std::string_view type : Split(types.Scalar(), ',')) {
            packer.Require(NameKind::entityType, type, file.PlaceOf(types));
            if (std::ranges::count(rows, type, &DoubleMergeConfigCsvParser::id) > 0)
                file.Refuse(types, "'{}' is written twice", type);
            rows.emplace_back(file.As(cells, defaults)).id = type;
        }
    }
    packer.Write(AssetType::DoubleMergeConfigsCSV, "twins", ToCsv(rows));
}

void PackNames(Packer& packer) {
    const YamlFile file(packer, "tables/names.yaml");
    std::vector<std::vector<std::string>> lines;
    for (const auto& language : file.root) {
        auto column = file.As<std::vector<std::string>>(language.second);
        column.insert(column.begin(), language.first.Scalar());
        if (lines.empty()) lines.resize(column.size());
        if (column.size() != lines.size()) return file.Refuse(language.first, "the lists must be equally long");
        for (std::size_t i = 0; i < lines.size(); ++i) lines[i].push_back(column[i]);
    }
    std::string table;
    for (const auto& line : lines) table += fmt::format("{}\n", fmt::join(line, ","));
    packer.Write(AssetType::EntitiesNamesCSV, "names", table);
}

const Step combos("catalogue", 42, PackCombos);
const Step twins("catalogue", 42, PackTwins);
const Step names("catalogue", 42, PackNames);

}  // namespace
}  // namespace Pack
