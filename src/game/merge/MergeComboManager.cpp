#include "game/merge/MergeComboManager.h"

#include "app/AppManager.h"
#include "framework/tables/CsvReader.h"

using namespace Orvalib;

namespace Game {
namespace {

struct CsvToComboTranslator {
    std::string chainGroup;
    std::string rewardGroup;

    FIELDS(CsvToComboTranslator, chainGroup, rewardGroup)
};

}  // namespace

APP_MODULE(MergeComboManager, mergeComboManager)

const DropFormula* MergeComboManager::TryGetReward(int comboLevel, std::string_view chainGroup) const {
    if (comboLevel < 1) return nullptr;
    const std::string* group =
        mergeRewardGroups.Find(mergeRewardGroups.Contains(chainGroup) ? chainGroup : defaultGroup);
    const std::vector<DropFormula>* formulas = group ? rewards.Find(*group) : nullptr;
    if (!formulas) LogError("The combo tables have no rewards for {}", chainGroup);
    if (!formulas || formulas->empty()) return nullptr;
    return &(*formulas)[std::min<std::size_t>(formulas->size(), comboLevel) - 1];
}

void MergeComboManager::AddGroups(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<CsvToComboTranslator>(csv, asset))
        mergeRewardGroups[row.chainGroup] = row.rewardGroup;
}

void MergeComboManager::AddRewards(std::string_view csv, std::string_view asset) {
    const auto textOf = [asset](const CsvReader::Cell* cell) -> const std::string& {
        if (const std::string* text = std::get_if<std::string>(cell)) return *text;
        throw DataError(fmt::format("{}: a group and its rewards are texts", asset));
    };
    for (const auto& row : CsvReader::Read(csv, asset)) {
        std::vector<DropFormula>& formulas = rewards[textOf(row.Find("group"))];
        for (const auto [column, cell] : row) {
            if (column == "group") continue;
            if (textOf(&cell).empty()) break;
            formulas.push_back(DropFormula::Create(textOf(&cell)));
        }
    }
}

}  // namespace Game
