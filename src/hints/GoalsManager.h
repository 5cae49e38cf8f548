#pragma once

#include "app/assets/AssetType.h"
#include "framework/localization/LocalizationKey.h"
#include "framework/modules/BaseAppModule.h"
#include "game/data/ArrowTask.h"

namespace App {

// A thing of the garden that the story points at.
struct GoalConfig {
    std::string id;
    std::string interactiveId;  // the name that the world's design has given the thing
    Orvalib::LocalizationKey arrowLoc;
    std::vector<Orvalib::LocalizationKey> narrativeLoc;        // told when it has woken
    Game::GameArrowType arrowType = Game::GameArrowType::tap;  // what to do with it then
};

// A row as it is written.
struct GoalConfigParser {
    GoalConfig ToConfig() const;

    std::string id, interactive_id, arrow_loc, narrative_loc, arrow_type;
    FIELDS(GoalConfigParser, id, interactive_id, arrow_loc, narrative_loc, arrow_type)
};

// Reads the table of goals. Each world's GoalsController runs those that it has a thing for.
class GoalsManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    GoalsManager() { UseTables(AssetType::GoalsCSV, &GoalsManager::AddTable); }

    const GoalConfig* TryGetGoal(std::string_view interactiveId) const {
        return mapByInteractiveId.Find(interactiveId);
    }

private:
    void AddTable(std::string_view csv, std::string_view asset);

    OrderedMap<std::string, GoalConfig> mapByInteractiveId;
};

}  // namespace App
