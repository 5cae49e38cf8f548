// How long time chests take to unlock.

#include "app/assets/AssetType.h"
#include "app/localization/TimeFormat.h"
#include "economy/chests/TimeChestManager.h"
#include "engine/data/Text.h"
#include "tools/packer/tables/Reach.h"

using namespace App;

namespace Pack {
namespace {

void PackTimeChests(Packer& packer) {
    if (!packer.Exists("tables/time-chests.yaml")) return;
    const YamlFile file(packer, "tables/time-chests.yaml");
    std::string rows;
    int tier = 0;
    std::size_t levels = 0;
    for (const YamlNode& row : file.ItemsOf(file.root)) {
        rows += fmt::format("\n{}", tier);
        int level = 0;
        const auto times = file.As<std::vector<std::string>>(row);
        if (tier == 0) levels = times.size();
        if (times.size() != levels) file.Refuse(row, "{} times are expected, as in the first row", levels);
        for (const std::string& time : times) {
            // The game takes a bare number for milliseconds.
            if (TryParseInt(time) || TimeFormat::ParseTime(time) <= 0)
                file.Refuse(row, "'{}' is no time, such as 2h30m", time);
            const std::string chest = TimeChestManager::GetTimeChestType(tier, level++).ToString();
            packer.Require(NameKind::entityType, chest, file.PlaceOf(row));
            Give(packer, garden, chest);
            rows += "," + time;
        }
        ++tier;
    }
    std::string header = "tier";
    for (std::size_t level = 0; level < levels; ++level) header += fmt::format(",level_{}", level);
    packer.Write(AssetType::TimeChestsValuesCSV, "time-chests", header + rows + "\n");
}

const Step step("catalogue", 42, PackTimeChests);

}  // namespace
}  // namespace Pack
