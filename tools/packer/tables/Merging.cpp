// What merges bring besides their drops: the rewards of combos, twins under glass domes, and the names of new keepers.
#include <fmt/ranges.h>

#include "app/assets/AssetType.h"
#include "engine/data/Text.h"
#include "framework/localization/Locale.h"
#include "game/merge/twins/DoubleMergeManager.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Reach.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

void PackCombos(Packer& packer) {
    const YamlFile file(packer, "tables/drops.yaml");
    const YamlNode groups = file.root["combos"]["groups"], rewards = file.root["combos"]["rewards"];

    std::string groupTable = "chainGroup,rewardGroup";
    if (!groups["DEFAULT"]) file.Refuse(groups, "DEFAULT is missing");
    for (const auto& [chains, reward] : file.EntriesOf(groups)) {
        if (chains.Scalar() != "DEFAULT") packer.Require(chainGroupKind, chains.Scalar(), file.PlaceOf(chains));
        if (!rewards[reward.Scalar()]) file.Refuse(reward, "there are no rewards {}", reward.Scalar());
        groupTable += fmt::format("\n{},{}", chains.Scalar(), reward.Scalar());
    }
    packer.Write(AssetType::MergeComboGroupsConfigCSV, "comboGroups", groupTable);

    std::size_t levels = 0;
    for (const auto& [name, formulas] : file.EntriesOf(rewards)) levels = std::max(levels, formulas.size());
    std::string rewardTable = "group";
    for (std::size_t level = 1; level <= levels; ++level) rewardTable += fmt::format(",level_{}", level);
    for (const auto& [name, formulas] : file.EntriesOf(rewards)) {
        rewardTable += '\n' + name.Scalar();
        for (const YamlNode& formula : file.ItemsOf(formulas))
            rewardTable +=
                fmt::format(",\"{}\"", PackGift(packer, {file.As<std::string>(formula), file.PlaceOf(formula)}));
        rewardTable.append(levels - formulas.size(), ',');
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
            if (rows.back().double_merge && rows.back().double_merge_buy_price < 1)
                file.Refuse(types, "{} needs a double_merge_buy_price", type);
        }
    }
    packer.Write(AssetType::DoubleMergeConfigsCSV, "twins", ToCsv(rows));
}

void PackNames(Packer& packer) {
    const YamlFile file(packer, "tables/names.yaml");
    std::vector<std::pair<YamlNode, std::vector<std::string>>> columns;
    std::vector<std::size_t> lengths;
    for (const std::string& language : Orvalib::LanguageNames()) {
        const YamlNode names = file.root["lang_" + language];
        if (!names) continue;
        auto& column = columns.emplace_back(names, file.As<std::vector<std::string>>(names)).second;
        column.insert(column.begin(), "lang_" + language);
        lengths.push_back(column.size());
    }
    std::ranges::sort(lengths);
    const std::size_t usual = lengths.empty() ? 0 : lengths[lengths.size() / 2];
    std::vector<std::vector<std::string>> lines(usual);
    for (auto& [names, column] : columns) {
        if (column.size() != usual)
            file.Refuse(names, "{} has {} names, and the others have {}", column[0], column.size() - 1, usual - 1);
        column.resize(usual);
        for (std::size_t i = 0; i < usual; ++i) lines[i].push_back(column[i]);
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
