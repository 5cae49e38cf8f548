#include "hints/GoalsManager.h"

#include "app/AppManager.h"
#include "engine/data/Text.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/EnumTools.h"

using namespace Orvalib;
using Game::GameArrowType;

namespace App {

APP_MODULE(GoalsManager, goals)

GoalConfig GoalConfigParser::ToConfig() const {
    GoalConfig goal{id, interactive_id, arrow_loc};
    for (const std::string_view key : Split(narrative_loc, ','))
        if (!Trim(key).empty()) goal.narrativeLoc.emplace_back(std::string(Trim(key)));
    goal.arrowType = EnumTools::Named<GameArrowType>(arrow_type).value_or(GameArrowType::tap);
    return goal;
}

void GoalsManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<GoalConfigParser>(csv, asset))
        if (!row.interactive_id.empty()) mapByInteractiveId[row.interactive_id] = row.ToConfig();
}

}  // namespace App
