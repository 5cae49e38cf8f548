#pragma once

#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "scenarios/GameScenarioConfig.h"

namespace App {

// A row of content/tables/dialogues.yaml. With messages it speaks, without it waits for its condition.
struct DialoguesWithKeepersConfig {
    std::string name, location, actionId;
    std::string action, filter;
    int count = 1;
    std::string messages;                   // text keys, parted by commas
    bool shouldSaveActionPosition = false;  // the speaker comes to where it happened
    std::string speakerEntityType;          // empty: one of the player's own keepers
    std::string speakerName;

    std::vector<Orvalib::LocalizationKey> Messages() const;

    FIELDS(DialoguesWithKeepersConfig, name, location, actionId, action, filter, count, messages,
           shouldSaveActionPosition, speakerEntityType, speakerName)
};

// Makes a scenario of each dialogue in the table: short scenes in which a keeper speaks to the player, once.
class NarrativeDialoguesManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser, public ITutorialsProvider {
public:
    NarrativeDialoguesManager() { UseTables(AssetType::DialoguesConfigCSV, &NarrativeDialoguesManager::AddTable); }

    static constexpr char SAVED_KEEPER_KEY[] = "narrativeDialogKeeper", SAVED_POSITION[] = "ActionSavedPosition";

    std::vector<GameScenarioConfig*> GetTutorialsList() override;

    // Rows with the name of a known dialogue are appended to it.
    void AddTable(std::string_view csv, std::string_view asset);

private:
    OrderedMap<std::string, GameScenarioConfig> gameScenarioMap;
};

}  // namespace App
