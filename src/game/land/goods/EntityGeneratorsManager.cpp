#include "game/land/goods/EntityGeneratorsManager.h"

#include <algorithm>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/data/Text.h"
#include "framework/tables/CsvReader.h"
#include "game/designs/GameStageConfig.h"
#include "game/designs/LevelFactory.h"

using namespace Orvalib;

namespace App {

APP_MODULE(EntityGeneratorsManager, entityGenerators)

EntityGeneratorConfig EntityGeneratorConfigCSVParser::Parse() const {
    EntityGeneratorConfig config{id, Game::DropFormula::Create(dropFormula), FloatRange::Parse(timeGap)};
    for (const std::string_view stage : Split(stages, ',')) config.stages.emplace_back(Trim(stage));
    return config;
}

std::vector<EntityGeneratorConfig> EntityGeneratorsManager::GetGeneratorConfigs(
    const Game::GameStageConfig& stage) const {
    const bool isNew = stage.GetStageType() == Game::StageType::original_level &&
                       !ResourcesProvider::LevelFactory->TryGetStage(stage.id);
    std::vector<EntityGeneratorConfig> found;
    for (const auto [id, config] : configs)
        if (std::ranges::count(config.stages, isNew ? newLevels : stage.id) > 0) found.push_back(config);
    return found;
}

void EntityGeneratorsManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<EntityGeneratorConfigCSVParser>(csv, asset)) configs[row.id] = row.Parse();
}

}  // namespace App
