#pragma once

#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/utils/Ranges.h"
#include "game/data/formulas/DropFormula.h"

namespace Game {
struct GameStageConfig;
}

namespace App {

// What the wind brings into some stages: a row of `generators` in content/tables/drops.yaml or levels.yaml.
struct EntityGeneratorConfig {
    std::string id;
    Game::DropFormula dropFormula;
    Orvalib::FloatRange timeGap;  // seconds of game time before each roll
    std::vector<std::string> stages;
};

// The same as the table writes it.
struct EntityGeneratorConfigCSVParser {
    EntityGeneratorConfig Parse() const;

    std::string id, dropFormula, timeGap, stages;

    FIELDS(EntityGeneratorConfigCSVParser, id, dropFormula, timeGap, stages)
};

// The table of generators.
class EntityGeneratorsManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    EntityGeneratorsManager() { UseTables(AssetType::EntityGeneratorVSV, &EntityGeneratorsManager::AddTable); }

    static constexpr std::string_view GardenFlyingPlants = "GardenFlyingPlants";
    // Among `stages`: all levels that the table of levels lacks, as the editor plays them.
    static constexpr std::string_view newLevels = "new-levels";

    std::vector<EntityGeneratorConfig> GetGeneratorConfigs(const Game::GameStageConfig& stage) const;

    // A later row of the same id replaces the earlier one.
    void AddTable(std::string_view csv, std::string_view asset);

private:
    OrderedMap<std::string, EntityGeneratorConfig> configs;
};

}  // namespace App
