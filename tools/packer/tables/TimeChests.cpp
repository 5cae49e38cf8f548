// How long time chests take to unlock.

#include "app/assets/AssetType.h"
#include "app/localization/TimeFormat.h"
#include "economy/chests/TimeChestManager.h"
#include "tools/packer/Yaml.h"

using namespace App;

namespace Pack {
namespace {

void PackTimeChests(Packer& packer) {
    if (!packer.Exists("tables/time-chests.yaml")) return;
    const YamlFile file(packer, "tables/time-chests.yaml");
    std::string rows;
    int tier = 0, levels = 0;
    for (const YAML::Node& row : file.ItemsOf(file.root)) {
        rows += fmt::format("\n{}", tier);
        int level = 0;
        for (const std::string& time : file.As<std::vector<std::string>>(row)) {
            if (TimeFormat::ParseTime(time) <= 0) file.Refuse(row, "'{}' is no time, such as 2h30m", time);
            packer.Require(NameKind::entityType, TimeChestManager::GetTimeChestType(tier, level++).ToString(),
                           file.PlaceOf(row));
            rows += "," + time;
        }
        levels = std::max(levels, level);
        ++tier;
    }
    std::string header = "tier";
    for (int level = 0; level < levels; ++level) header += fmt::format(",level_{}", level);
    packer.Write(AssetType::TimeChestsValuesCSV, "time-chests", header + rows + "\n");
}

const Step step("catalogue", 42, PackTimeChests);

}  // namespace
}  // namespace Pack
