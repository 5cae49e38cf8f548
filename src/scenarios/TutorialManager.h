#pragma once

#include "app/IFirstLaunchObserver.h"
#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "scenarios/GameScenarioConfig.h"

namespace App {

// A row of content/tables/tutorials.yaml.
struct TutorialSetsConfig {
    std::string id, setName;

    FIELDS(TutorialSetsConfig, id, setName)
};

// Chooses one of the sets of tutorial scripts, once in a run, by the table's row "mainTutorials".
class TutorialManager : public Orvalib::BaseAppModule,
                        public Orvalib::TablesUser,
                        public ITutorialsProvider,
                        public IFirstLaunchObserver {
public:
    TutorialManager() { UseTables(AssetType::TutorialsCSV, &TutorialManager::AddTable); }

    static constexpr char mainRow[] = "mainTutorials", fallbackSet[] = "regularBalance";

    std::vector<GameScenarioConfig*> GetTutorialsList() override;
    // Whether the table names this set, even if no such set exists.
    bool IsIndicatedBalance(std::string_view balance) const { return !balance.empty() && IndicatedSet() == balance; }

    // Whether the set hides the button of the levels until its lesson on it.
    bool HidesLevelsAtFirst() const;

    std::string overriddenSet;  // for tools: set before Init, it holds over the table

    // A later row replaces an earlier one of its id.
    void AddTable(std::string_view csv, std::string_view asset);

    Routine Init() override;
    void OnFirstLaunch() override;

private:
    std::string_view IndicatedSet() const;
    static std::vector<GameScenarioConfig> GetAdditionalScenarios();
    void GenerateSetInUse();

    OrderedMap<std::string, TutorialSetsConfig> configs;
    std::vector<GameScenarioConfig> setInUse;
};

}  // namespace App
