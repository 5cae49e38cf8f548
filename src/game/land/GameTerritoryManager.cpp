#include "game/land/GameTerritoryManager.h"

#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "framework/tables/CsvReader.h"

using namespace Orvalib;

namespace App {

APP_MODULE(GameTerritoryManager, territories)

void GameTerritoryManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const GameTerritoryConfig& row : CsvReader::Read<GameTerritoryConfig>(csv, asset)) map[row.name] = row;
}

std::vector<std::string_view> GameTerritoryManager::AssetTypes() const { return {AssetType::TerritoriesCSV}; }

void GameTerritoryManager::AddPackage(IAssetSource& package) {
    for (const Asset& table : package.ReadAll(AssetType::TerritoriesCSV)) AddTable(table.bytes, table.name);
}

}  // namespace App
