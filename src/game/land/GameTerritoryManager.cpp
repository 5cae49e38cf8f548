#include "game/land/GameTerritoryManager.h"

#include "app/AppManager.h"
#include "framework/tables/CsvReader.h"

using namespace Orvalib;

namespace App {

APP_MODULE(GameTerritoryManager, territories)

void GameTerritoryManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const GameTerritoryConfig& row : CsvReader::Read<GameTerritoryConfig>(csv, asset)) map[row.name] = row;
}

}  // namespace App
