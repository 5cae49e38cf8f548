// A gift for each day: daily-gifts.yaml.

#include "app/assets/AssetType.h"
#include "economy/daily/DailyRewardCards.h"
#include "tools/packer/tables/Reach.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

// What a card has room for.
constexpr int guaranteedSlots = 2, possibleSlots = 9;

std::string PackRewards(const YamlFile& file, const YamlNode& node, int least, int most) {
    std::string text = PackGift(file.packer, {file.As<std::string>(node), file.PlaceOf(node)});
    const Game::Formula formula(text);
    const int options = std::max<int>(std::ssize(formula.Root().options), 1);
    if (!text.empty() && (options < least || std::ssize(formula.Leaves()) > most))
        file.Refuse(node, "from {} to {} things are expected", least, most);
    return text;
}

// The card shows all of them, and a draw gives one of each that it hits.
void CheckDrawn(const YamlFile& file, const YamlNode& node, const Game::Formula& formula) {
    for (const Game::Formula::Node& option : formula.Root().options)
        if (!option.options.empty() || option.percent || option.probability < 1 || option.count != 1)
            return file.Refuse(node, "single things with their weights are expected, without *, % and @");
}

void PackDailyGifts(Packer& packer) {
    if (!packer.Exists("tables/daily-gifts.yaml")) return;
    const YamlFile file(packer, "tables/daily-gifts.yaml");
    std::vector<CsvDailyRewardsParser> rows;
    for (const YamlNode& week : file.ItemsOf(file.root)) {
        const std::string possible =
            PackRewards(file, week["possibleReward"], RewardConfig::DRAWN_REWARDS, possibleSlots);
        CheckDrawn(file, week["possibleReward"], Game::Formula(possible));
        const YamlNode days = week["guaranteedReward"];
        const int usual = packer.Shared<DailyRewardsConfig>().minCards;
        if (usual > 0 && days.size() % usual != 0)
            file.Refuse(days, "a week has {} gifts, and here are {}", usual, days.size());
        for (const YamlNode& day : file.ItemsOf(days))
            rows.push_back({static_cast<int>(rows.size()), PackRewards(file, day, 1, guaranteedSlots), possible});
    }
    if (rows.empty()) packer.Refuse({file.file}, "the first day needs a gift");
    packer.Write(AssetType::DailyRewards, "daily-gifts", ToCsv(rows));
}

const Step step("catalogue", 42, PackDailyGifts);

}  // namespace
}  // namespace Pack
