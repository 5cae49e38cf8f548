#include "hints/TooltipManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "framework/tables/CsvReader.h"

using namespace Orvalib;

namespace App {
namespace {

std::vector<TooltipConfig> ReadConfigs(const CsvModel& table) try {
    std::vector<TooltipConfig> configs;
    for (const auto& row : CsvReader::Read<CsvTooltipParser>(table)) configs.push_back(row.ToConfig(table.header));
    return configs;
} catch (const DataError& error) {
    LogError("{}: {}", table.asset, error.what());
    return {};
}

}  // namespace

APP_MODULE(TooltipManager, tooltipManager, resourceProvider)

void TooltipManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const TooltipConfig& config : ReadConfigs(CsvModel(csv, asset))) {
        try {
            if (config.turnedOn && !config.id.empty()) tooltips.emplace_back(config);
        } catch (const DataError& error) {
            LogError("{}: {}", asset, error.what());
        }
    }
}

}  // namespace App
