#pragma once

#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "game/data/formulas/DropFormula.h"

namespace App {

// A row of content/tables/territories.yaml.
struct GameTerritoryConfig {
    std::string name;           // also of its scenery, and in its mists, its key and the save
    Game::DropFormula rewards;  // for its revival

    FIELDS(GameTerritoryConfig, name, rewards)
};

// The table of territories.
class GameTerritoryManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    GameTerritoryManager() { UseTables(AssetType::TerritoriesCSV, &GameTerritoryManager::AddTable); }

    const OrderedMap<std::string, GameTerritoryConfig>& GetTerritories() const { return map; }

    // A later row of the same name replaces the earlier one.
    void AddTable(std::string_view csv, std::string_view asset);

private:
    OrderedMap<std::string, GameTerritoryConfig> map;
};

}  // namespace App
