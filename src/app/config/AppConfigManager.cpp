#include "app/config/AppConfigManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/tables/ParseUtils.h"

using namespace Orvalib;

namespace App {

COMPONENT(AppConfigManager)
APP_MODULE(AppConfigManager, configManager, resourceProvider)

void AppConfigManager::Prepare() {
    for (const std::string_view name : variableNames) variables.Add(name, {});
}

void AppConfigManager::AddValues(std::string_view csv, std::string_view asset) {
    ParseUtils::FillObject(CsvModel(csv, asset), appConfig);
}

void AppConfigManager::AddVariables(std::string_view csv, std::string_view asset) {
    const std::string_view name = asset.substr(0, asset.find(' '));
    if (Variable* variable = variables.Find(name)) variable->unread.emplace_back(csv, asset);
    else LogWarning("Try to load unknown config: {}", name);
}

const void* AppConfigManager::Find(std::string_view name, const RecordInfo& type, std::shared_ptr<void> (*make)()) {
    Variable* variable = variables.Find(name);
    if (!variable || (variable->type && variable->type != &type)) return nullptr;
    if (!std::exchange(variable->type, &type)) variable->record = make();
    for (const CsvModel& table : std::exchange(variable->unread, {}))
        ParseUtils::FillObject(table, type, variable->record.get());
    return variable->record.get();
}

}  // namespace App
