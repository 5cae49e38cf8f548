#include "game/keepers/behaviour/SpeechManager.h"

#include "app/AppManager.h"
#include "engine/data/Text.h"
#include "framework/tables/CsvReader.h"

using namespace Orvalib;

namespace App {

APP_MODULE(SpeechManager, speechManager)

WeightedRandomNestedList<std::string> SpeechManager::GetRandomList() const {
    WeightedRandomNestedList<std::string>::Weights groups;
    for (const SelectionTalkConfig& group : parsedGroups) {
        RandomList<std::string> keys;
        for (const std::string_view key : Split(group.groupKeys, ','))
            if (!Trim(key).empty()) keys.list.emplace_back(Trim(key));
        groups.emplace_back(std::move(keys), group.groupProbability);
    }
    return WeightedRandomNestedList<std::string>(std::move(groups));
}

void SpeechManager::AddTable(std::string_view csv, std::string_view asset) {
    std::ranges::copy(CsvReader::Read<SelectionTalkConfig>(csv, asset), std::back_inserter(parsedGroups));
}

}  // namespace App
