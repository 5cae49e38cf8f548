#pragma once

#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "game/data/formulas/DropFormula.h"

namespace Game {

// Knows what a combo earns: by the group of its chain, and by how far it came.
class MergeComboManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    MergeComboManager() {
        UseTables(App::AssetType::MergeComboGroupsConfigCSV, &MergeComboManager::AddGroups);
        UseTables(App::AssetType::MergeComboRewardConfigCSV, &MergeComboManager::AddRewards);
    }

    static constexpr std::string_view defaultGroup = "DEFAULT";

    // None for a single merge. Levels beyond the table get its last reward.
    const DropFormula* TryGetReward(int comboLevel, std::string_view chainGroup) const;

    // A later group replaces an earlier one; later rewards follow the earlier ones.
    void AddGroups(std::string_view csv, std::string_view asset);
    void AddRewards(std::string_view csv, std::string_view asset);

private:
    OrderedMap<std::string, std::string> mergeRewardGroups;     // by the group of chains
    OrderedMap<std::string, std::vector<DropFormula>> rewards;  // by reward group, from level 1 on
};

}  // namespace Game
