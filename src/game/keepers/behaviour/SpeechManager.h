#pragma once

#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/utils/RandomList.h"

namespace App {

// A row of content/tables/speeches.yaml.
struct SelectionTalkConfig {
    std::string groupName;
    int groupProbability = 0;
    std::string groupKeys;  // parted by commas

    FIELDS(SelectionTalkConfig, Named("group_name", groupName), Named("group_probability", groupProbability),
           Named("group_localization_keys", groupKeys))
};

// The table of what keepers say when they are tapped.
class SpeechManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    SpeechManager() { UseTables(AssetType::KeepersSelectionSpeeches, &SpeechManager::AddTable); }

    // A list that draws a group by its weight, and then the key of one of its lines.
    Orvalib::WeightedRandomNestedList<std::string> GetRandomList() const;

    // The groups of all tables add up.
    void AddTable(std::string_view csv, std::string_view asset);

private:
    std::vector<SelectionTalkConfig> parsedGroups;
};

}  // namespace App
